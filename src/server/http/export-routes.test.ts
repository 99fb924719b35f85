/*
 * Exports drafts through a running test server and reads the files back, as text of PDF pages, as
 * Final Draft documents or as bytes. An export is a POST that answers with a URL, from which the
 * file is then fetched. Tests that edit a draft first connect, query its versionId and send
 * operations based on it. The later ones turn to permissions: who may export, copy or move a
 * script, and for whom a link works.
 */
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { readFinalDraft } from '#domain/exchange/final-draft'
import { type Id, newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { defaultLayout, insertPiece, layoutText, rootId, widget } from '#domain/reports/call-sheet'
import { readPdf } from '#print/testing/read-pdf'
import type { CreateScriptAnswer, Draft, ExportAnswer, ExportRequest, Invitation, Topic } from '#protocol'
import { TestClient } from '../testing/client'
import { invite, membershipOf } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

/**
 * The ids come from the place, so tests can name a line, such as ferry-3 for what Tomas says. The
 * speaker stands in the cue and in the dialogue, so a missing name shows that both were left out.
 */
const scene = (place: string, speaker: string) => [
  { id: `${place}-1`, kind: 'scene', content: { text: `int. ${place}` } },
  { id: `${place}-2`, kind: 'character', content: { text: speaker } },
  { id: `${place}-3`, kind: 'dialogue', content: { text: `A word from ${speaker}.` } },
]
const paragraphs = [...scene('office', 'Ines'), ...scene('ferry', 'Tomas')]
const document = {
  paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
  order: paragraphs.map(({ id }) => id),
}

/**
 * The options are spread last and can replace any default, even the kind and the format. The
 * draft's id goes into the path as it is, which lets a test pass a longer path that compares two
 * snapshots. The file itself is fetched without the client's session.
 */
const exportedFile = async (client: TestClient, draftId: string, options: Partial<ExportRequest>) => {
  const request = { exportKind: 'document', format: 'pdf', name: 'Slack Water', edition: 'velmorapro', ...options }
  const { url } = await client.post<ExportAnswer>(`/drafts/${draftId}/export`, request)
  return new Uint8Array(await (await fetch(url)).arrayBuffer())
}

const exportedPages = async (...asked: Parameters<typeof exportedFile>) => readPdf(await exportedFile(...asked))

const exported = async (client: TestClient, draftId: string, options: Partial<ExportRequest>) =>
  (await exportedPages(client, draftId, options)).map(({ text }) => text).join('\n')

const dot = new File(
  [
    Buffer.from(
      'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
      'base64',
    ),
  ],
  'dot.png',
)

const newScript = (client: TestClient) =>
  client.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', meta: { title: 'Slack Water' }, document })
const newDraft = async (client: TestClient) => (await newScript(client)).draftId

test('only what was asked for is printed', async () => {
  const mara = await server.signUp('mara@example.com')
  const draftId = await newDraft(mara)
  const sides = await exported(mara, draftId, { area: 'sides', character: 'Ines' })
  expect(sides).toContain('A word from Ines.')
  expect(sides).not.toContain('Tomas')
  // One id selects one paragraph: the dialogue is printed without the rest of its scene.
  const selection = await exported(mara, draftId, { area: 'selection', paragraphIds: ['ferry-3'] })
  expect(selection).toContain('A word from Tomas.')
  expect(selection).not.toContain('Ines')
  // No snapshot has been saved yet, so there is no revision whose pages could be printed.
  await expect(exported(mara, draftId, { area: 'revisions' })).rejects.toThrow('No page has changed.')
})

test("a project's watermark stands on every page, whatever was asked for", async () => {
  const mara = await server.signUp('mara@example.com')
  const { draftId, scriptId } = await newScript(mara)
  const projectId = crypto.randomUUID()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  // The placeholder is filled in at export with the address of whoever exports.
  const settings = { watermark: 'For {{ exporter.email }}' }
  await mara.request('change-project-export-settings', { projectId, settings })
  const pages = await exportedPages(mara, draftId, { titlePage: true, watermark: 'Nobody' })
  // The title page and one page of script make two. Both bear the project's text, and the "Nobody"
  // that the export asked for gives way to it.
  expect(pages.map(({ across }) => across)).toEqual(Array(2).fill('For mara@example.com'))
})

test('changes since a revision have their marks, and pages are named after the next one', async () => {
  const mara = await server.signUp('mara@example.com')
  const draftId = await newDraft(mara)
  await mara.connect()
  const topic: Topic = ['drafts', draftId]
  const { versionId } = await mara.query<Draft>('drafts', draftId)
  // The header prints the name of the revision, so that the tests below can look for it in the
  // text of the page.
  const page = { firstPageSkip: 0, header: { left: { text: '{{ collated-revision }}' } } }
  await mara.request('update-draft-settings', { draftId, changes: [[['page'], page]] })
  // With markChanges this snapshot becomes the base: what is changed after it gets marks, and what
  // was there before has none, as the next export shows.
  const white = await mara.request('save-snapshot', {
    draftId,
    description: 'White',
    revisionColor: 'white',
    markChanges: true,
  })
  const marks = { showStars: true, star: '*' }
  expect(await exported(mara, draftId, marks)).not.toContain('*')
  const op: ParagraphOp = ['change-content', { id: 'ferry-3', textOps: [{ pos: 0, insert: 'Not ' }] }]
  await mara.send('apply-ops', { topic, baseId: versionId, ops: [op] })
  const changed = await exported(mara, draftId, marks)
  // The pattern takes every line up to its last star. A single match means that the other lines of
  // the script have no mark.
  expect(changed.match(/.*\*/g)).toEqual(['Not A word from Tomas. *'])
  // White has been issued, so the changes since then go by the next colour, although no blue
  // snapshot exists yet.
  expect(changed).toContain('Blue Rev.')
  // The revision in work goes by the draft's id.
  expect(await exported(mara, draftId, { ...marks, revisionIds: [draftId] })).toContain('Tomas. *')
  // The change came after white, so asking for white's marks alone shows none.
  expect(await exported(mara, draftId, { ...marks, revisionIds: [white.snapshotId] })).not.toContain('*')
  expect(await exported(mara, draftId, { hideChanges: true })).not.toContain('*')
  // A snapshot without a colour begins no new revision: the change made before it still counts as
  // one since white.
  const later = await mara.request('save-snapshot', { draftId, description: 'Later' })
  expect(await exported(mara, draftId, { titlePage: true, area: 'revisions' })).toContain('Not A word from Tomas.')
  const blue = { draftId, description: 'Blue', revisionColor: 'blue', markChanges: true }
  const { snapshotId } = await mara.request('save-snapshot', blue)
  // Saving blue records page 1 as issued with that snapshot.
  expect(await mara.query('issued-pages', draftId, snapshotId)).toMatchObject({ 1: { versionId: snapshotId } })
  // Nothing has changed since blue was saved, yet its page can still be printed as a revision,
  // with marks or without.
  for (const options of [marks, { hideChanges: true }]) {
    const filed = await exported(mara, draftId, { titlePage: true, area: 'revisions', ...options })
    expect(filed).toContain('Not A word from Tomas.')
    expect(filed).toContain('Blue Rev.')
  }
  // Here the two versions are named in the path. White lacks the inserted word and the later
  // snapshot has it, so the comparison marks that line.
  const compared = await exported(mara, `${draftId}/snapshots/${white.snapshotId}/compare/${later.snapshotId}`, marks)
  expect(compared).toContain('Not A word from Tomas. *')
})

test('a Final Draft file names the revision of each change, and has the beats', async () => {
  const mara = await server.signUp('mara@example.com')
  const beat = { id: newId(), kind: 'outline/beat', title: { text: 'The gauge' }, content: { text: 'It falls.' } }
  // A beat lies in the same map as the paragraphs of the script, but outline.beats lists it and
  // the order doesn't.
  const planned = {
    ...document,
    paragraphs: { ...document.paragraphs, [beat.id]: beat },
    outline: { beats: [beat.id] },
  }
  const { draftId } = await mara.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document: planned })
  await mara.connect()
  const { versionId } = await mara.query<Draft>('drafts', draftId)
  await mara.request('save-snapshot', { draftId, description: 'White', revisionColor: 'white', markChanges: true })
  const op: ParagraphOp = ['change-content', { id: 'ferry-3', textOps: [{ pos: 0, insert: 'Not ' }] }]
  await mara.send('apply-ops', { topic: ['drafts', draftId], baseId: versionId, ops: [op] })
  const read = async (options: Partial<ExportRequest>) => {
    const request = { exportKind: 'document', format: 'fdx', name: 'x', edition: 'velmorapro', ...options }
    const { url } = await mara.post<ExportAnswer>(`/drafts/${draftId}/export`, request)
    return (await fetch(url)).text()
  }
  const text = await read({ showStars: true, star: '*' })
  const marked = readFinalDraft(text).document
  const last = marked.paragraphs[marked.order.at(-1)!]!
  expect(last.content!.text).toBe('Not A word from Tomas.')
  // The inserted "Not " is four characters long, hence the range from 0 to 4; blue is the colour
  // that follows white.
  expect(last.content!.ranges).toMatchObject([{ start: 0, end: 4, attrs: { 'revised-mark': 'blue' } }])
  // Whoever goes on there writes in the same revision.
  const [, active] = /ActiveSet="(\d+)"/.exec(text)!
  // The number itself doesn't matter, only that the changed run and the active set share it. The
  // run must end right after "Not ", so the unchanged words stay outside the revision.
  expect(text).toMatch(new RegExp(`RevisionID="${active}"[^>]*>Not <`))
  expect(marked.outline!.beats!.map((id) => marked.paragraphs[id]!.title?.text)).toEqual(['The gauge'])

  // What comes back is held against the version that left.
  const sent = await mara.query<Draft>('drafts', draftId)
  // This edit comes after the export, so the draft no longer matches the file. The version found
  // must be the one from before it.
  const later: ParagraphOp = ['change-content', { id: 'ferry-3', textOps: [{ pos: 0, insert: 'Now ' }] }]
  await mara.send('apply-ops', { topic: ['drafts', draftId], baseId: sent.versionId, ops: [later] })
  const found = await mara.request('find-exported-version', { draftId, text })
  expect(found.document).toEqual(sent.document)
})

test('options of another kind, and versions of other drafts, are refused', async () => {
  const mara = await server.signUp('mara@example.com')
  const draftId = await newDraft(mara)
  // The cast gets a wrong type past the compiler, so that the server has to refuse it. The next
  // line sends a well-formed id that the draft doesn't know, which is a different refusal.
  await expect(exported(mara, draftId, { showStars: 'yes' as never })).rejects.toMatchObject(refusal('bad-request'))
  await expect(exported(mara, draftId, { compareBase: 'elsewhere' })).rejects.toMatchObject(refusal('not-found'))
})

test('what a project keeps in the house leaves it neither as a file nor as a copy', async () => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  const { draftId, scriptId } = await newScript(mara)
  const projectId = crypto.randomUUID()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  // This link gives a copy away and is made while the project has no limits yet. Its token is kept
  // for the end of the test, when the limits are in place.
  const link = { scriptId, role: 'readonly', copy: true, link: {} } as const
  const { queryResults = [] } = await mara.request('send-invitations', link)
  // The setting names those who are kept from exporting: "non-admin" stops Jonas, an author, and
  // "all" further down stops even Mara, who made the project.
  await mara.request('change-project-export-settings', { projectId, settings: { exportPermission: 'non-admin' } })
  await invite(mara, { scriptId }, jonas, 'author')
  await expect(exported(jonas, draftId, {})).rejects.toMatchObject(refusal('forbidden'))
  // A copy of his own would be his to export, so copying is refused like the export itself.
  const copy = jonas.post('/scripts', { edition: 'velmorapro', scriptId, meta: {} })
  await expect(copy).rejects.toMatchObject(refusal('forbidden'))
  // Neither can the script be carried out first, not even one's own.
  await invite(mara, { projectId }, jonas, 'author')
  // Jonas creates this script himself, but inside the project. Neither moving it out nor founding
  // a new project around it gets it past the setting.
  const own = await jonas.post<{ scriptId: string }>('/scripts', { edition: 'velmorapro', projectId, meta: {} })
  const carried = jonas.request('move-script', { scriptId: own.scriptId })
  await expect(carried).rejects.toMatchObject(refusal('forbidden'))
  const taken = jonas.request('create-project', { name: 'Mine', scriptId: own.scriptId })
  await expect(taken).rejects.toMatchObject(refusal('forbidden'))

  // Nobody at all: neither by the owner's own hand nor by a link that gives a copy away, old or new.
  await mara.request('change-project-export-settings', { projectId, settings: { exportPermission: 'all' } })
  await invite(mara, { projectId }, jonas, 'admin')
  const deleted = jonas.request('delete-project', { projectId })
  await expect(deleted).rejects.toMatchObject(refusal('forbidden'))
  const ownCopy = mara.post('/scripts', { edition: 'velmorapro', scriptId, meta: {} })
  await expect(ownCopy).rejects.toMatchObject(refusal('forbidden'))
  await expect(mara.request('send-invitations', link)).rejects.toMatchObject(refusal('forbidden'))
  // Each result pairs a topic with its value, and the topic's first part tells the kind. The
  // invitation found here is older than the setting, and its token must fail all the same.
  const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
  const accepted = jonas.request('accept-invitation', { token: (invitation as Invitation).token })
  await expect(accepted).rejects.toMatchObject(refusal('forbidden'))
})

test('a link leads to a file only for whoever asked for it, while they have the right', async () => {
  const [mara, jonas, ben] = await Promise.all(
    ['mara@example.com', 'jonas@example.com', 'ben@example.com'].map(server.signUp),
  )
  const { draftId, scriptId } = await newScript(mara!)
  for (const reader of [jonas!, ben!]) await invite(mara!, { scriptId }, reader, 'author')
  const link = async (client: TestClient) => {
    const request = { exportKind: 'document', format: 'text', name: 'x', edition: 'velmorapro' }
    const { url } = await client.post<ExportAnswer>(`/drafts/${draftId}/export`, request)
    return new URL(url).pathname
  }
  const visitor = new TestClient(server.running.url)
  // The requests go one after another because an earlier fetch can change the answer to a later
  // one.
  const statuses = async (path: string, ...people: TestClient[]) => {
    const found: number[] = []
    for (const person of people) found.push((await person.fetch(path)).status)
    return found
  }
  // The desktop program fetches it without a session.
  const path = await link(jonas!)
  // Ben is signed in as somebody else and gets nothing, without using the link up. The visitor
  // without a session gets the file once and then no more, while Jonas, who asked for it, can
  // fetch it again and again.
  expect(await statuses(path, ben!, visitor, visitor, jonas!, jonas!)).toEqual([404, 200, 404, 200, 200])

  // Ben's link is made before he signs out and nobody has used it. That it fails afterwards is
  // therefore due to the sign-out and not to an earlier fetch.
  const left = await link(ben!)
  // Jonas keeps his session and loses only his membership, which is enough to close his own link
  // to him.
  await mara!.request('revoke-membership', { membershipId: await membershipOf(mara!, { scriptId }, jonas!) })
  await ben!.post('/logout', {})
  expect(await statuses(path, jonas!, visitor)).toEqual([404, 404])
  expect(await statuses(left, visitor)).toEqual([404])
})

test('whoever helps with one script neither takes it from its project nor locks it up in theirs', async () => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  const { draftId, scriptId } = await newScript(mara)
  const [season, theirs] = [newId(), newId()]
  await mara.request('create-project', { id: season, name: 'Season', scriptId })
  await jonas.request('create-project', { id: theirs, name: 'Theirs' })
  // Jonas is an admin of the script alone and has no part in the project Season; that doesn't let
  // him take the script out of it.
  await invite(mara, { scriptId }, jonas, 'admin')
  await invite(jonas, { projectId: theirs }, mara, 'author')
  const taken = () => jonas.request('move-script', { scriptId, projectId: theirs })
  await expect(taken()).rejects.toMatchObject(refusal('forbidden'))
  await expect(jonas.request('create-project', { name: 'New', scriptId })).rejects.toMatchObject(refusal('forbidden'))

  // Once Mara has taken the script out of Season herself, the same move by Jonas succeeds.
  await mara.request('move-script', { scriptId })
  await taken()
  await jonas.request('change-project-export-settings', { projectId: theirs, settings: { exportPermission: 'all' } })
  await expect(exported(mara, draftId, {})).rejects.toMatchObject(refusal('forbidden'))
  // Jonas brought the script into his project, so Mara can take it out again although she may not
  // export it there. At the end of the test she moves it in herself, and then the way out is
  // closed to her.
  await mara.request('move-script', { scriptId })
  expect(await exported(mara, draftId, {})).toContain('A word from Ines.')

  // What she brings herself is under the rules of the house.
  await mara.request('move-script', { scriptId, projectId: theirs })
  await expect(mara.request('move-script', { scriptId })).rejects.toMatchObject(refusal('forbidden'))
})

test('a paper of a schedule comes with the name of its project, and only from a schedule', async () => {
  const mara = await server.signUp('mara@example.com')
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary Plays' })
  const { draftId, scheduleId } = await mara.request('create-schedule', { projectId })
  await mara.connect()
  const topic: Topic = ['drafts', draftId]
  const [board, day] = [newId(), newId()]
  const paragraph = newParagraph('schedule/board', { withId: board, title: { text: 'Winter' }, days: [], inbox: [] })
  const { versionId } = await mara.query<Draft>('drafts', draftId)
  // Both insertions travel together and their order matters: the day goes into the days of the
  // board that the first one creates.
  await mara.send('apply-ops', {
    topic,
    ops: [
      ['insert-paragraphs-after', { orderPath: ['document', 'production', 'boards'], paragraphs: [paragraph] }],
      [
        'insert-paragraphs-after',
        { id: board, field: 'days', paragraphs: [newParagraph('schedule/day', { withId: day })] },
      ],
    ],
    baseId: versionId,
  })
  const report = { kind: 'board', boardId: board } as const
  const [page] = await exportedPages(mara, draftId, { exportKind: 'schedule-report', report })
  // A board is printed in landscape.
  expect(page!.width).toBeGreaterThan(page!.height)
  // The day holds no scenes and so adds up to 0:00. Other lines may stand on the page beside these
  // three.
  expect(page!.text.split('\n')).toEqual(
    expect.arrayContaining(['Estuary Plays Generated', 'Winter', 'Day 1 of 1 0:00']),
  )

  // This draft belongs to a script, so the id of the board leads to nothing in it.
  const ownDraftId = await newDraft(mara)
  const refused = exportedPages(mara, ownDraftId, { exportKind: 'schedule-report', report })
  await expect(refused).rejects.toThrow('There is nothing to print.')

  // A page that somebody composes can name any picture. It shows only those that lie beside the schedule.
  const ben = await server.signUp('ben@example.com')
  const { scriptId: foreign } = await ben.newScript()
  // The client uploads the picture to its own script or schedule, but Mara is the one who exports
  // the call sheet. The layout carries both the key and the owner's id, so a picture from
  // elsewhere is named correctly and still has to be left out.
  const pictured = async (client: TestClient, owner: Id) => {
    const { imageKey } = await client.request('upload-image', { scriptId: owner, purpose: 'paragraph' }, dot)
    const image = widget('Image', { 'image-key': imageKey, 'script-id': owner, 'image-size': [1, 1] })
    const page = { parent: defaultLayout[rootId]!.nodes[0]!, index: 0 }
    const layout = layoutText(insertPiece(defaultLayout, image, page))
    const paper = { kind: 'call-sheet', boardId: board, dayId: day, layout } as const
    const file = await exportedFile(mara, draftId, { exportKind: 'schedule-report', report: paper })
    // Latin-1 turns each byte into one character, so the raw PDF can be searched as text; an
    // embedded picture announces itself with this entry.
    return Buffer.from(file).toString('latin1').includes('/Subtype /Image')
  }
  expect(await pictured(mara, scheduleId)).toBe(true)
  // The export still succeeds: the foreign picture is missing from the page and no error is
  // thrown.
  expect(await pictured(ben, foreign)).toBe(false)
})
