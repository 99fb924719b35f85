/*
 * Tests scripts, projects and folders through a running server, with clients that sign up, post
 * requests and wait for pushes as a page would. They follow one change from the person who makes
 * it to the people who see it, and check the refusals for those who lack the right. `share` brings
 * a second person into a script by an invitation link. Other tests cover import, copy and export,
 * outlines, and reading a project from outside with a key.
 */
import { expect, test } from 'vitest'
import { type Document, newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type {
  CreateScriptAnswer,
  DeskData,
  Draft,
  ExportAnswer,
  Id,
  Invitation,
  Project,
  Script,
  StateValues,
  StoryOutline,
} from '#protocol'
import { classroomOf } from '../testing/classrooms'
import type { TestClient } from '../testing/client'
import { refusal, testServer } from '../testing/server'

const server = testServer()

/**
 * Works for an owner called Mara and a script that is still called Lighthouse, because it checks
 * both in the invitation. Callers therefore have to share before they rename the script.
 */
async function share(owner: TestClient, scriptId: Id, role: 'admin' | 'author' | 'readonly', email: string) {
  const guest = await server.signUp(email)
  const { queryResults = [] } = await owner.request('send-invitations', { scriptId, role, link: {} })
  // `queryResults` holds pairs of a path and its value. The first part of the path names the
  // branch, and the skipped element is the path itself.
  const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
  const { token } = invitation as Invitation
  expect(await guest.query<Invitation>('invitations-by-token', token)).toMatchObject({
    data: { inviterName: 'Mara', title: 'Lighthouse' },
  })
  await guest.request('accept-invitation', { token })
  return guest
}

test('a script made twice under one id is one script, and on the desk at once', async () => {
  const mara = await server.signUp('mara@example.com')
  // The client chooses the id, which lets the server recognize a repeated request. The second post
  // below answers with the same id, and `scriptCount` stays 1.
  const request = { id: newId(), edition: 'velmorapro', meta: { title: 'Lighthouse' } }
  const first = await mara.post<{ scriptId: Id; queryResults: [string[], unknown][] }>('/scripts', request)
  expect(await mara.post('/scripts', request)).toMatchObject({ scriptId: request.id })
  const desk = first.queryResults.find(([[branch]]) => branch === 'deskData')![1]
  expect(desk).toMatchObject({ scriptIds: [request.id] })
  expect(await mara.query<DeskData>('desk')).toMatchObject({ scriptCount: 1, recentDrafts: [{ scriptId: request.id }] })
})

test('whoever was put into a class meanwhile hears of it with the desk', async () => {
  const people = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  // Goes to the data folder and not through a client's request. Jonas learns of the class because
  // the `desk` query includes `currentAccount` in its answer.
  const teamId = classroomOf(server.dataFolder, people)
  const { queryResults } = await people[1]!.post<{ queryResults: StateValues }>('/data', { query: ['desk'] })
  const account = queryResults.find(([[branch]]) => branch === 'currentAccount')?.[1]
  expect(account).toMatchObject({ teams: [{ teamId, classroom: true }] })
})

test('what one person changes, the others see; what they may not, is refused', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript('Lighthouse')
  const jonas = await share(mara, scriptId, 'author', 'jonas@example.com')
  const reader = await share(mara, scriptId, 'readonly', 'reader@example.com')
  const ada = await share(mara, scriptId, 'admin', 'ada@example.com')
  const stranger = await server.signUp('stranger@example.com')

  await jonas.connect()
  // A change is a path with its new value, and may carry a third element: the text that the writer
  // started from.
  await mara.request('update-script', { scriptId, changes: [[['title'], 'Lamp']] })
  const { queryResults } = await jonas.nextPush('records-changed')
  expect(queryResults[0]).toMatchObject([['scripts', scriptId], { title: 'Lamp' }, expect.any(Number)])

  const both = ['Old Lamp', 'Lamp.']
  // Both changes start from 'Lamp', so the second doesn't know of the first. They are merged, not
  // overwritten: 'Old Lamp' adds a word in front, 'Lamp.' adds a full stop, and the title becomes
  // 'Old Lamp.'
  for (const title of both) await mara.request('update-script', { scriptId, changes: [[['title'], title, 'Lamp']] })
  const place = ['settings', 'distribution']
  const first = { enabled: true, pdfSettings: {} }
  // Has to exist before the loop below, which writes to a place inside `pdfSettings`.
  await mara.request('update-script', { scriptId, changes: [[place, first]] })
  // Two insertions at the same place are both kept, and the later one lands in front: 'Blue'
  // before 'Private copy' gives 'BluePrivate copy'.
  for (const words of ['Private copy', 'Blue'])
    await mara.request('update-script', { scriptId, changes: [[[...place, 'pdfSettings', 'watermark'], words, '']] })
  expect(await mara.query('scripts', scriptId)).toMatchObject({
    title: 'Old Lamp.',
    settings: { distribution: { pdfSettings: { watermark: 'BluePrivate copy' } } },
  })

  const rename = (client: TestClient) => client.request('update-script', { scriptId, changes: [[['genre'], 'x']] })
  // Three answers to the same change: an author may make it, a reader is told that it is
  // forbidden, and a stranger is told that there is no such script, which doesn't give away that
  // it exists.
  await rename(jonas)
  await expect(rename(reader)).rejects.toMatchObject(refusal('forbidden'))
  await expect(rename(stranger)).rejects.toMatchObject(refusal('not-found'))
  await expect(stranger.query('scripts', scriptId)).rejects.toMatchObject(refusal('not-found'))
  await expect(jonas.request('delete-script', { scriptId })).rejects.toMatchObject(refusal('forbidden'))
  // Jonas may edit the script, so these fail because of the path and not of his role: the owner,
  // the settings as a whole, one part of them, and a place beneath a plain text.
  for (const path of [['ownerId'], ['settings'], ['settings', 'schedule'], ['title', 'x']]) {
    const changes = [[path, jonas.accountId]] as const
    const change = jonas.request('update-script', { scriptId, changes })
    // The joined path is the message of a failed expectation and tells which round of the loop it
    // was.
    await expect(change, path.join()).rejects.toMatchObject(refusal('bad-request'))
  }

  // Who helps to manage it can't take it from whoever wrote it.
  await expect(ada.request('delete-script', { scriptId })).rejects.toMatchObject(refusal('forbidden'))
  await ada.request('set-script-archived', { scriptId, archived: true })
  await mara.request('delete-script', { scriptId })
  expect(await jonas.query<DeskData>('desk')).toMatchObject({ scriptIds: [] })
  await expect(jonas.query('scripts', scriptId)).rejects.toMatchObject(refusal('not-found'))
})

test('a copy of a script has its text and a life of its own', async () => {
  const mara = await server.signUp('mara@example.com')
  const file = new File(
    ['Title: _Lamp_\nSubtitle: One night\nAuthor: Mara\n\nINT. LAMP ROOM - DAY\n\nMARA\nHello.\n'],
    'lamp.fountain',
  )
  // `assumedWriter` yields to the file: its title page says 'Author: Mara', so the script is by
  // Mara and not by Nobody.
  const asked = { edition: 'velmorapro', meta: { subtitle: undefined }, assumedWriter: 'Nobody' }
  const original = await mara.post<{ scriptId: Id; draftId: Id }>('/import_scripts', asked, file)
  const imported = await mara.query<Script>('scripts', original.scriptId)
  expect(imported).toMatchObject({
    title: 'Lamp',
    subtitle: 'One night',
    writtenBy: 'Mara',
    settings: { importedFrom: 'fountain' },
  })
  // `paragraphs` is keyed by id and says nothing about sequence; that comes from `order`.
  const kinds = ({ order, paragraphs }: Document) => order.map((id) => paragraphs[id]!.kind)
  const { document } = await mara.query<Draft>('drafts', original.draftId)
  expect(kinds(document)).toEqual(['scene', 'character', 'dialogue'])

  // Naming a `scriptId` makes the new script a copy of that one, while `meta` gives it a title of
  // its own.
  const copy = await mara.post<{ scriptId: Id; draftId: Id }>('/scripts', {
    edition: 'velmorapro',
    scriptId: original.scriptId,
    meta: { title: 'Lamp (copy)' },
  })
  expect((await mara.query<Draft>('drafts', copy.draftId)).document).toEqual(document)
  const write = async (format: 'pdf' | 'text') => {
    const request = { exportKind: 'document', format, name: 'Lamp', edition: 'velmorapro' }
    return fetch((await mara.post<ExportAnswer>(`/drafts/${copy.draftId}/export`, request)).url)
  }
  // The text export has no title page and puts an empty line between paragraphs, even between a
  // name and its dialogue, which the imported file had on adjoining lines.
  expect(await (await write('text')).text()).toBe('INT. LAMP ROOM - DAY\n\nMARA\n\nHello.')
  const pdf = await write('pdf')
  expect(pdf.headers.get('content-type')).toBe('application/pdf')
  expect((await pdf.text()).slice(0, 5)).toBe('%PDF-')
})

test('a file without a title page is by nobody, whoever brings it', async () => {
  const mara = await server.signUp('mara@example.com')
  const page = '<FinalDraft><Content><Paragraph Type="Action"><Text>Rain.</Text></Paragraph></Content></FinalDraft>'
  const file = new File([page], 'lamp.fdx')
  const { scriptId } = await mara.post<{ scriptId: Id }>('/import_scripts', { edition: 'velmorapro' }, file)
  // The title falls back to the file name without its ending: 'lamp.fdx' becomes 'lamp'.
  expect(await mara.query<Script>('scripts', scriptId)).toMatchObject({ title: 'lamp', writtenBy: '' })
})

test('files of other kinds are refused with a sentence', async () => {
  const mara = await server.signUp('mara@example.com')
  const upload = mara.post('/import_scripts', { edition: 'velmorapro' }, new File(['x'], 'notes.rtf'))
  // 415 is the HTTP status for an unsupported media type. The message has to name a kind of file
  // that would work.
  await expect(upload).rejects.toMatchObject({ status: 415, body: { message: expect.stringContaining('.fountain') } })
})

test('folders keep their names apart and never lie in themselves', async () => {
  const mara = await server.signUp('mara@example.com')
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: ' Pilot ' })
  // Gives back the id it has made, so that a folder can be the parent of the next one. Without
  // `parentId` the folder lies at the top of the project.
  const make = async (name: string, parentId?: Id) => {
    const id = newId()
    await mara.request('create-folder', { id, projectId, parentId, name })
    return id
  }
  const outer = await make('Season 1')
  const inner = await make('Season 1', outer)
  // Names are compared without regard to case, and only within one parent: 'Season 1' inside
  // 'Season 1' was accepted, while 'SEASON 1' beside it is refused.
  await expect(make('SEASON 1')).rejects.toMatchObject(refusal('name-taken'))
  // `inner` lies in `outer`, so this move would close a circle.
  await expect(mara.request('move-folder', { folderId: outer, parentId: inner })).rejects.toMatchObject(
    refusal('invalid'),
  )
  const { scriptId } = await mara.newScript()
  await mara.request('move-script', { scriptId, projectId })
  await mara.request('move-script-to-folder', { scriptId, folderId: inner })
  // The script in the deleted folder survives and moves up to the parent, which is why its
  // `folderId` is `outer` below.
  await mara.request('delete-folder', { folderId: inner })
  expect(await mara.query<Project>('projects', projectId)).toMatchObject({ name: 'Pilot', folderIds: [outer] })
  expect(await mara.query<Script>('scripts', scriptId)).toMatchObject({ projectName: 'Pilot', folderId: outer })
})

test('a series begins with its bible, which its project knows', async () => {
  const mara = await server.signUp('mara@example.com')
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary', kind: 'bible' })
  const { scriptIds, seriesBible } = (await mara.query<Project>('projects', projectId))!
  expect(scriptIds).toEqual([seriesBible])
  expect(await mara.query<Script>('scripts', seriesBible!)).toMatchObject({
    title: 'Estuary',
    settings: { seriesBible: true },
  })
})

test('the plan of a story is read without its pages, by whoever may open it', async () => {
  const mara = await server.signUp('mara@example.com')
  // Ines stands in `paragraphs` and in the outline but not in `order`, so she is no part of the
  // pages. The answer below holds her paragraph and leaves out the scene.
  const ines = newParagraph('outline/character', { title: { text: 'Ines' } })
  const document = newDocument('velmorapro', [newParagraph('scene')])
  const { draftId } = await mara.post<CreateScriptAnswer>('/scripts', {
    edition: 'velmorapro',
    document: {
      ...document,
      paragraphs: { ...document.paragraphs, [ines.id]: ines },
      outline: { characters: [ines.id] },
    },
  })
  const { outline, paragraphs } = await mara.query<StoryOutline>('outlines', draftId)
  expect(outline.characters).toEqual([ines.id])
  expect(Object.keys(paragraphs)).toEqual([ines.id])
  const stranger = await server.signUp('jonas@example.com')
  await expect(stranger.query('outlines', draftId)).rejects.toMatchObject(refusal('not-found'))
})

test('an outside program reads one project with a key that is shown once', async () => {
  const mara = await server.signUp('mara@example.com')
  const projectId = newId()
  // A conversation kept in the document. The snapshot that the key reads must not contain it,
  // which the search for its label checks further down.
  const talk = { label: 'Who fails?', since: 1, steps: {} }
  const document = { ...newDocument('velmorapro'), aiTasks: { [newId()]: talk } }
  const { scriptId } = await mara.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
  await mara.request('create-project', { id: projectId, name: 'Pilot', scriptId })
  const { key } = await mara.request('create-api-key', { projectId, enable: true })
  // A plain `fetch` with the key as its only credential, so no session of Mara's can help.
  const read = (path: string) => fetch(server.running.url + path, { headers: { authorization: `Bearer ${key}` } })
  const project = (await (await read(`/api/projects/project_${projectId}`)).json()) as {
    scripts: { snapshots: { id: Id }[] }[]
  }
  // `toMatchObject` compares the length of arrays, so `[{}]` asks for exactly one snapshot,
  // whatever is in it.
  expect(project).toMatchObject({ name: 'Pilot', scripts: [{ id: scriptId, snapshots: [{}] }] })
  expect((await read(`/api/projects/project_${newId()}`)).status).toBe(404)
  const snapshot = `/api/snapshots/${project.scripts[0]!.snapshots[0]!.id}`
  const text = await (await read(snapshot)).text()
  expect(JSON.parse(text)).toMatchObject({ order: document.order })
  expect(text).not.toContain('Who fails?')
  // With this setting the same key no longer gets the snapshot that it has just read.
  await mara.request('change-project-export-settings', { projectId, settings: { exportPermission: 'all' } })
  expect((await read(snapshot)).ok).toBe(false)

  const { keyIds } = await mara.query<{ keyIds: Id[] }>('project-api-keys', { projectId })
  await mara.request('revoke-api-key', { keyId: keyIds[0]! })
  // A revoked key gets 401, unlike the 404 above, where the key was good and the project unknown.
  expect((await read(`/api/projects/project_${projectId}`)).status).toBe(401)
})

test('however many pages show a project, each hears of its latest name', async () => {
  const mara = await server.signUp('mara@example.com')
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season' })
  const windows = Array.from({ length: 25 }, () => mara.window())
  for (const window of windows) await window.connect()
  const names = ['Season 1', 'Season 2', 'Season 3']
  for (const name of names) await mara.request('rename-project', { projectId, name })
  const told = await Promise.all(
    windows.map(async (window) => {
      const news = []
      // Waits for as many pushes as there were renames and then takes the last project among them,
      // since the earlier ones still carry 'Season 1' and 'Season 2'.
      for (const _name of names) news.push(await window.nextPush('records-changed'))
      return news.flatMap(({ queryResults }) => queryResults).findLast(([[branch]]) => branch === 'projects')?.[1]
    }),
  )
  expect(told.map((project) => (project as Project).name)).toEqual(windows.map(() => 'Season 3'))
})
