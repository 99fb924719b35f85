/*
 * Follows a script from writing through publishing to a shooting day, and reads the printed sides
 * and storyboard back as text. The script is changed after it was published, so that the text
 * shows which version was printed. The steps build on each other: the schedule's strips are looked
 * up only after publishing, and days can be filled only once a strip is found.
 */
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { Sheet } from '#domain/layout'
import type { ParagraphOp } from '#domain/operations'
import { paperLanguages, sidesOfDay } from '#domain/reports/papers'
import { entitiesOf, entityById } from '#domain/schedule'
import { addShot } from '#domain/shots'
import { readPdf } from '#print/testing/read-pdf'
import type { Draft, ExportAnswer, ExportRequest, Id, Project, Script, Topic } from '#protocol'
import { testServer } from '../testing/server'

const server = testServer()

test('a day has the pages of its scenes, as they were published, and the shots of them', async () => {
  const mara = await server.signUp('mara@example.com')
  const { draftId, scriptId } = await mara.newScript()
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary', scriptId })
  await mara.connect()
  const open = (id: Id) => mara.query<Draft>('drafts', id)
  const write = async (id: Id, ops: readonly ParagraphOp[]) => {
    const topic: Topic = ['drafts', id]
    await mara.send('apply-ops', { topic, baseId: (await open(id)).versionId, ops })
  }
  const line = (kind: string, text: string) => newParagraph(kind, { content: { text } })
  // Two scenes of one action line each: only the ferry will be put on a day, so the kettle line
  // tells whether a scene too many was printed.
  const [toll, kettle, ferry, tide] = [
    line('scene', 'INT. TOLL HOUSE - DAY'),
    line('action', 'A kettle, nearly.'),
    line('scene', 'EXT. FERRY - DAY'),
    line('action', 'The tide goes out.'),
  ]
  const after = (await open(draftId)).document.order.at(-1)!
  const paragraphs = [toll!, kettle!, ferry!, tide!]
  await write(draftId, [['insert-paragraphs-after', { after, paragraphs }]])
  await write(
    draftId,
    addShot((await open(draftId)).document, {
      id: newId(),
      sceneId: toll!.id,
      paragraphIds: [kettle!.id],
      quotes: true,
    }),
  )

  const { snapshotId } = await mara.request('save-snapshot', { draftId })
  const when = { today: '2026-05-04', archivedSuffix: ' - old', description: '' }
  await mara.request('publish-script-version', { draftId, snapshotId, ...when, board: { kind: 'update' } })
  // The line leaves the draft but not the published snapshot, so finding it in the sides proves
  // that they come from the snapshot.
  await write(draftId, [['remove-paragraphs-after', { after: ferry!.id, paragraphs: [tide!] }]])

  const { scheduleId } = await mara.query<Project>('projects', projectId)
  const { mainDraftId: schedule } = await mara.query<Script>('scripts', scheduleId!)
  const { document } = await open(schedule)
  // The last board is taken, and its inbox is where the strip of the ferry scene is found.
  const board = entitiesOf(document, 'schedule/board', document.production!['boards']).at(-1)!
  const strip = entitiesOf(document, 'schedule/strip', board.inbox).find(
    ({ sheetId }) => entityById(document, 'schedule/sheet', sheetId)?.sceneId === ferry!.id,
  )!
  // Two days make the label 'Day 1 of 2', and the second stays empty for the refusal below.
  const [day, empty] = [newParagraph('schedule/day'), newParagraph('schedule/day')]
  const days = ['document', 'paragraphs', board.id, 'days']
  // The strip goes right after the first day and so before the second, which is what makes it the
  // first day's. The days have to be inserted first, since the move names one of them.
  await write(schedule, [
    ['insert-paragraphs-after', { orderPath: days, paragraphs: [day, empty] }],
    [
      'paragraphs/move',
      { ids: [strip.id], fromPath: ['document', 'paragraphs', board.id, 'inbox'], toPath: days, toAfter: day.id },
    ],
  ])

  const printed = async (id: Id, report: ExportRequest['report']) => {
    const request = { exportKind: 'schedule-report', format: 'pdf', name: 'Paper', edition: 'velmorapro', report }
    const { url } = await mara.post<ExportAnswer>(`/drafts/${id}/export`, request)
    const pages = await readPdf(new Uint8Array(await (await fetch(url)).arrayBuffer()))
    return pages.map(({ text }) => text).join('\n')
  }
  const sides = await printed(schedule, { kind: 'sides', boardId: board.id, dayId: day.id })
  expect(sides).toContain('The tide goes out.')
  expect(sides).not.toContain('kettle')
  expect(sides).toContain('Day 1 of 2')
  const parts = sidesOfDay((await open(schedule)).document, day.id, paperLanguages.en)
  // None of these ids exist, so its scenes can only be named. It comes first because the day on
  // the sheet of missing scenes is that of the first part asked for.
  const gone = { scriptId: newId(), versionId: newId(), sceneIds: [newId()], scenes: ['Ep. 2 · 7'], day: 'Day 2 of 9' }
  const { sheets } = await mara.query<{ sheets: Sheet[] }>('scene-pages', [gone, ...parts], 'en')
  const [missing, ...others] = sheets.map(({ texts }) =>
    texts.flatMap(({ runs }) => runs.map(({ text }) => text)).join(),
  )
  expect(missing).toContain('Scenes without pages here: Ep. 2 · 7')
  expect(missing).toContain(gone.day)
  expect(others.join()).toContain('The tide goes out.')
  // With nothing else to print beside it, the same part is refused outright instead of giving a
  // sheet of missing scenes.
  await expect(mara.query('scene-pages', [gone], 'en')).rejects.toThrow()
  const none = printed(schedule, { kind: 'sides', boardId: board.id, dayId: empty.id })
  await expect(none).rejects.toThrow('No scenes to export for this day.')
  // The storyboard is made from the script's own draft, where the shot quotes the kettle line.
  expect(await printed(draftId, { kind: 'storyboard', boardId: scriptId })).toContain('A kettle, nearly.')
})
