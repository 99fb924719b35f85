/*
 * Checks address search and the splitting of a resource against a test server. The second test is
 * one long chain: it writes two scenes with the same character, accepts the tags suggested for
 * them, publishes the script to a schedule, splits the character off one scene and reads both
 * documents back. Tags have to be accepted before publishing, since the strips get their cast from
 * them. The small closures fetch their documents anew on each call, so what was read before the
 * split can be compared with what stands there after it.
 */
import { expect, test } from 'vitest'
import { acceptSuggestionsOps, breakdownOf } from '#domain/breakdown'
import { newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { entitiesOf, scheduleIndex } from '#domain/schedule'
import type { Draft, Id, Project, Script, Topic } from '#protocol'
import { invite } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test('towns are found at the end of an address, with their time zone', async () => {
  const mara = await server.signUp('mara@example.com')
  // A query without a match yields undefined here, because index 0 of an empty list is undefined.
  const find = async (query: string) => (await mara.request('address-search', { query })).results[0]
  expect(await find('12 Quay Street, Lisbon')).toMatchObject({
    description: '12 Quay Street, Lisbon, Portugal',
    place: { timeZone: 'Europe/Lisbon' },
  })
  // Lower case and an incomplete last word still find the city.
  expect(await find('são pau')).toMatchObject({ description: 'São Paulo, Brazil' })
  // The country decides between cities of the same name, so the time zone has to be the Spanish
  // one.
  expect(await find('Rua 3, Córdoba, Spain')).toMatchObject({ place: { timeZone: 'Europe/Madrid' } })
  expect(await find('qqq')).toBeUndefined()
})

test('who splits a resource changes the words of the script, under the hands of whoever has it open', async () => {
  const mara = await server.signUp('mara@example.com')
  const ben = await server.signUp('ben@example.com')
  const { draftId, scriptId } = await mara.newScript()
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary', scriptId })
  await invite(mara, { projectId }, ben, 'author')
  for (const each of [mara, ben]) await each.connect()
  const open = async (id: Id) => (await mara.query<Draft>('drafts', id)).document
  // The base version is fetched right before each write, so a second write builds on the result of
  // the first.
  const write = async (id: Id, ...ops: ParagraphOp[]) => {
    const topic: Topic = ['drafts', id]
    await mara.send('apply-ops', { topic, baseId: (await mara.query<Draft>('drafts', id)).versionId, ops })
  }
  const scene = (place: string) => [
    newParagraph('scene', { content: { text: `INT. ${place} - DAY` } }),
    newParagraph('character', { content: { text: 'INES' } }),
  ]
  const paragraphs = [...scene('TOLL HOUSE'), ...scene('FERRY')]
  await write(draftId, ['insert-paragraphs-after', { after: (await open(draftId)).order.at(-1), paragraphs }])
  const { tags } = (await mara.query<Project>('projects', projectId)).settings.production
  const cast = Object.values(tags).find(({ kind }) => kind === 'tag/cast')!.id
  // The four paragraphs are heading, cue, heading, cue. The gap skips the cue of the first scene,
  // which no later step needs.
  const [{ id: tollId }, , { id: ferryId }, ferryCue] = paragraphs as [{ id: Id }, unknown, { id: Id }, { id: Id }]
  const script = await open(draftId)
  const { suggestions } = breakdownOf(script, { cast }).scenes.get(tollId)!
  // Suggestions are accepted for the first scene alone, yet both strips list Ines later on.
  await write(draftId, ...acceptSuggestionsOps(script, tollId, suggestions))

  const publish = async () => {
    const { snapshotId } = await mara.request('save-snapshot', { draftId })
    const when = { today: '2026-05-04', archivedSuffix: ' - old', description: '' }
    await mara.request('publish-script-version', { draftId, snapshotId, ...when, board: { kind: 'update' } })
  }
  await publish()
  const { scheduleId } = await mara.query<Project>('projects', projectId)
  // The schedule is a script of its own with a main draft, which is why open() reads it like any
  // other draft.
  const { mainDraftId: schedule } = await mara.query<Script>('scripts', scheduleId!)
  const resources = async () => {
    const document = await open(schedule)
    return entitiesOf(document, 'production/resource', document.production!['resources'])
  }
  const castOf = async () => {
    const document = await open(schedule)
    const { boards, scenes } = scheduleIndex(document)
    const board = entitiesOf(document, 'schedule/board', document.production!['boards']).at(-1)!
    return Object.values(boards[board.id]!.strips).map(({ resourceIds }) =>
      resourceIds.map((id) => scenes.resources.byId.get(id)!.content.text),
    )
  }
  const document = await open(schedule)
  const board = entitiesOf(document, 'schedule/board', document.production!['boards']).at(-1)!
  const strips = entitiesOf(document, 'schedule/strip', board.inbox)
  // A strip leads to its scene through its sheet: sheetId names a paragraph, and that paragraph's
  // sceneId is the heading's id in the script.
  const ofFerry = strips.find(({ sheetId }) => document.paragraphs[sheetId]!['sceneId'] === ferryId)!
  const [ines] = await resources()
  const split = {
    topic: ['drafts', schedule] as Topic,
    resourceId: ines!.id,
    boardId: board.id,
    stripIds: [ofFerry.id],
    name: 'Young Ines',
    requestId: newId(),
  }
  // This attempt and Cleo's carry the same requestId as the good one below. A refused split
  // publishes nothing, so the id is still free.
  await expect(ben.send('resource-split-request', { ...split, stripIds: [] })).rejects.toMatchObject(refusal('invalid'))
  const cleo = await server.signUp('cleo@example.com')
  // Cleo may write in the schedule but has no part in the script behind it, and a split has to
  // change both.
  await invite(mara, { scriptId: scheduleId! }, cleo, 'author')
  await cleo.connect()
  const refused = { body: { message: 'The original script is unavailable.' } }
  await expect(cleo.send('resource-split-request', split)).rejects.toMatchObject(refused)
  const before = await castOf()
  // The second send repeats the requestId and must be answered without a second split.
  for (const _try of [1, 2]) await ben.send('resource-split-request', split)

  expect(before.flat()).toEqual(['Ines', 'Ines'])
  const { content } = (await open(draftId)).paragraphs[ferryCue.id]!
  // One range over the four letters of INES: the cue carries one tagging, not the old and the new
  // side by side.
  expect(content!.ranges).toMatchObject([{ start: 0, end: 4, attrs: { 'production-tagging': expect.anything() } }])
  expect(await castOf()).toEqual([...before.slice(0, -1), ['Young Ines']])
  await publish()
  // Publishing again reads the cast from the script. Had the split changed the schedule alone,
  // Ines would return to the ferry scene here.
  expect(await castOf()).toEqual([...before.slice(0, -1), ['Young Ines']])
  expect((await resources()).map(({ content: name }) => name.text)).toEqual(['Ines', 'Young Ines'])
})
