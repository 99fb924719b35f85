/*
 * Drives the desk feature through a test page: a test opens it with some state, sends events, then
 * reads queries, the database or the collected effects. Requests go nowhere by themselves; a test
 * takes one from the effects and runs its onSuccess or onFailure to play the server's answer.
 * Effects pile up over a test, which is why many checks look at the last one.
 */
import { beforeAll, expect, test } from 'vitest'
import { type AppDb, dissoc, event, type Topic } from '#page/core'
import { type Part, testPage } from '#page/core/testing/page'
import { loadSearch } from '#page/kit'
import type { Script } from '#protocol'
import { desk } from '.'
import { confirms } from './script-actions/delete'
import { byStatus, noStatus } from './scripts-page/status-kanban/columns'

/**
 * The main draft's id is derived from the script's, so script "a" has the draft "a-main", which
 * later tests name directly. Given fields come last and replace the defaults whole.
 */
const script = (id: string, fields: Part<Script> = {}): Part<Script> & { id: string } => ({
  id,
  title: id,
  createdBy: 'ida',
  lastUpdated: 0,
  mainDraftId: `${id}-main`,
  draftIds: [`${id}-main`],
  settings: {},
  ...fields,
})

// Loaded up front because tests send a search and read the filtered list straight after, without
// waiting.
beforeAll(loadSearch)

/** The desk with some scripts on it. */
async function open(scripts: ReturnType<typeof script>[] = [], state: Part<AppDb> = {}) {
  // The given state replaces whole top-level keys and isn't merged into them. A test that passes
  // its own deskData must therefore list scriptIds as well as projectIds.
  const page = testPage(desk, {
    topic: ['desk'],
    currentAccount: { id: 'ida', name: 'Ida', userSettings: {} },
    deskData: { scriptIds: scripts.map(({ id }) => id), projectIds: [] },
    deskScriptEntries: Object.fromEntries(scripts.map((entry) => [entry.id, entry])),
    ...state,
  })
  await page.complete()
  return page
}

// The path and the section are checked apart because several topics lead to one place. An unknown
// section falls back to the dashboard and loses the rest of its topic, so "nonsense" with "x"
// gives plain "/desk". Comparing with a list of one path also shows that one switch navigates
// once.
test.each([
  [['desk', 'scripts'], '/desk/documents', 'documents'],
  [['desk', 'assignments'], '/desk/teams', 'teams'],
  [['desk', 'nonsense', 'x'], '/desk', 'dashboard'],
  [['desk', 'projects', 'p'], '/desk/projects/p', 'projects'],
  [['desk/project-folder', 'p', 'f'], '/desk/projects/p/folders/f', 'projects'],
] as [Topic, string, string][])('%j stands at %s', async (topic, path, section) => {
  const page = await open()
  page.send('switch-topic', { topic })
  expect(page.effects('navigate').map(({ path }) => path)).toEqual([path])
  expect(page.read('desk-section')).toBe(section)
})

// The way back names no section, so the desk must remember it while the topic is a draft. In the
// second row it was left as "assignments" and reads as "teams" on return.
test.each<[left: Topic, section: string]>([
  [['desk', 'starred'], 'starred'],
  [['desk', 'assignments', 'a'], 'teams'],
])('from a document one comes back to the page of the desk that one left: %j', async (left, section) => {
  const page = await open()
  for (const topic of [left, ['drafts', 'd'], ['desk', 'back']] satisfies Topic[]) page.send('switch-topic', { topic })
  expect(page.read('desk-section')).toBe(section)
})

// The first navigation goes to the unknown project, since it may still arrive with the desk's
// data. Only "desk-loaded" settles that it won't, so the last navigation is the one to check.
test('a project that the address names and nobody knows gives way to the list of projects', async () => {
  const page = await open()
  page.run(event('switch-topic', { topic: ['desk', 'projects', 'gone'] }), event('desk-loaded'))
  expect(page.effects('navigate').at(-1)?.path).toBe('/desk/projects')
  expect(page.db.deskUi?.projectId).toBeUndefined()
})

// The same "desk-loaded" event has two outcomes here. While the topic is a draft it leaves the
// writer alone; after the return to the desk it finds the remembered project missing and leads to
// the list.
test('whoever writes in a document stays there when the project goes that they looked at before', async () => {
  const page = await open([], { projects: { p: { id: 'p' } } })
  for (const topic of [
    ['desk', 'projects', 'p'],
    ['drafts', 'd'],
  ] satisfies Topic[])
    page.send('switch-topic', { topic })
  page.change(dissoc(['projects'], 'p'))
  page.send('desk-loaded')
  expect(page.db.topic).toEqual(['drafts', 'd'])
  page.run(event('switch-topic', { topic: ['desk', 'back'] }), event('desk-loaded'))
  expect(page.effects('navigate').at(-1)?.path).toBe('/desk/projects')
})

// One space matches two inside the phrase, and a straight apostrophe matches a curly one, as
// neither difference is easy to see. Capitals count, and so does a space typed at the end.
test.each([
  ['delete The Harbour', 'delete The  Harbour', true],
  ["delete The Keeper's Lamp", 'delete The Keeper’s Lamp', true],
  ['delete the Harbour', 'delete The Harbour', false],
  ['delete The Harbour ', 'delete The Harbour', false],
])('"%s" confirms "%s": %s', (typed, phrase, expected) => {
  expect(confirms(typed, phrase)).toBe(expected)
})

// The entry is removed between the request and its success, so the draft to clear can no longer be
// looked up in deskScriptEntries when the success event runs. The id "a-main" must still reach the
// local database.
test('a script that is deleted leaves this machine, too, although the desk has forgotten it by then', async () => {
  const page = await open([script('a')])
  page.run(event('ask-delete-script', { scriptId: 'a' }), event('delete-script'))
  const [request] = page.effects('backendRequests').flat()
  page.change(dissoc(['deskScriptEntries'], 'a'))
  page.run(request!.onSuccess!)
  const queries = page.effects('localDb').flatMap((asked) => asked.map(({ query }) => query))
  expect(queries).toContainEqual(['db/reset-wip', { topic: ['drafts', 'a-main'], keepUnsent: true }])
})

// Plays an optimistic change through: the new title is readable before any answer, and the failure
// event alone brings back the old one.
test('a change shows at once and is taken back when the server refuses it', async () => {
  const page = await open([script('a', { title: 'Slack Water' })])
  page.send('update-script-record', { scriptId: 'a', changes: { title: 'High Water' } })
  expect(page.read('known-script', 'a')?.title).toBe('High Water')
  const [request] = page.effects('backendRequests').flat()
  // A change is a path, the new value and the value it replaces, in that order.
  expect(request?.request).toEqual([
    'update-script',
    { scriptId: 'a', changes: [[['title'], 'High Water', 'Slack Water']] },
  ])

  // The refusal must restore the title and tell the writer exactly once.
  page.run(request!.onFailure!)
  expect(page.read('known-script', 'a')?.title).toBe('Slack Water')
  expect(Object.values(page.read('toasts') ?? {})).toHaveLength(1)
})

// The event carries only a status, yet the request also holds the people and the due date. Sending
// the status alone would leave them out of what the server receives.
test('a script’s status changes without those who are assigned to it', async () => {
  const page = await open([script('a', { workflow: { assignedIds: ['ben'], dueDate: '2027-01-08' } })])
  page.send('set-script-status', { scriptId: 'a', status: 'writing' })
  expect(page.read('known-script', 'a')?.workflow).toEqual({
    status: 'writing',
    assignedIds: ['ben'],
    dueDate: '2027-01-08',
  })
  const [request] = page.effects('backendRequests').flat()
  expect(request?.request[1]).toMatchObject({ status: 'writing', assignedIds: ['ben'], dueDate: '2027-01-08' })
})

// The question counts the scripts before anything is deleted; the test doesn't confirm it.
test('scripts of a status that is deleted stand under none, and a question says how many', async () => {
  const page = await open([script('a', { projectId: 'p', workflow: { status: 'writing', assignedIds: [] } })], {
    topic: ['desk', 'projects', 'p'],
    deskUi: { section: 'projects', projectId: 'p' },
  })
  page.send('ask-delete-status', { kind: 'script', key: 'writing', label: 'Writing' })
  expect(page.read('open-prompt-spec')?.info).toBe('1 script has this status. It will have none.')
  // The columns are given without "writing", as they would be after the deletion. Script "a" still
  // carries that status, and a status without a column lands under noStatus instead of dropping
  // off the board.
  const columns = byStatus(page.read('desk-scripts'), [{ key: noStatus }, { key: 'done' }])
  expect(columns.get(noStatus)?.map(({ id }) => id)).toEqual(['a'])
})

// Tells a template that was never chosen from one that was declined: the first takes the project's
// default "t", the second sends none.
test('whoever wants no template gets none, also in a project that has one', async () => {
  const project = { id: 'p', name: 'Tides', settings: { defaultTemplateId: 't' } }
  const page = await open([], { projects: { p: project }, deskData: { projectIds: ['p'], scriptIds: [] } })
  // The rest parameter keeps the two cases apart. With no argument the loop doesn't run and the
  // field stays untouched; with null it runs once and sets the field to null. Closing the dialog
  // lets the next call begin anew.
  const asked = (...templateId: (string | null)[]) => {
    page.send('open-new-script-dialog', { projectId: 'p' })
    for (const value of templateId) page.send('set-form-field', { form: 'new-script', field: 'templateId', value })
    page.send('create-or-import-script', {})
    page.send('close-new-script-dialog')
    return page.effects('webRequest').at(-1)?.params
  }
  expect(asked()).toMatchObject({ templateId: 't' })
  expect(asked(null)).toMatchObject({ templateId: undefined })
})

// Both scripts name a student, but only "Tide" has an assignmentId, so only it counts as work of a
// class that still exists. It is missing from both lists until the search for "tide" finds it.
test('what students wrote isn’t among their teacher’s own, until the class is gone or somebody searches for it', async () => {
  const ofClass = script('Tide', { student: 'Ben', assignmentId: 'a' })
  const page = await open([script('Slack', { student: 'Una' }), ofClass])
  const shown = (section: 'dashboard' | 'documents' | 'starred') =>
    page.read('desk-script-list', section).scripts.map(({ id }) => id)
  expect([shown('dashboard'), shown('documents')]).toEqual([['Slack'], ['Slack']])
  page.send('set-desk-search', { section: 'documents', text: 'tide' })
  expect(shown('documents')).toEqual(['Tide'])
})

// The order of events matters: choosing the board is what moves the tab from "archived" to "all".
// The archived script "b" stays out of the list even then.
test('the status board has no archive', async () => {
  const page = await open([script('a'), script('b', { archived: true })])
  page.run(
    event('set-desk-tab', { section: 'projects', tab: 'archived' }),
    event('set-desk-view', { section: 'projects', view: 'kanban' }),
  )
  expect(page.read('desk-script-list', 'projects').scripts.map(({ id }) => id)).toEqual(['a'])
})

// Folder "c" lies in "b" and "b" in "a", while "d" stands apart. Moving "a" into itself, its child
// or its grandchild must not even reach the server, so of four moves one request remains.
test('a folder goes into others, but never into itself or what lies in it', async () => {
  const folder = (id: string, parentId?: string) => ({ id, name: id, projectId: 'p', parentId })
  const folders = { a: folder('a'), b: folder('b', 'a'), c: folder('c', 'b'), d: folder('d') }
  const page = await open([], { projects: { p: { id: 'p', folderIds: Object.keys(folders) } }, folders })
  page.run(
    ...['a', 'b', 'c'].map((parentId) => event('move-folder', { folderId: 'a', parentId })),
    event('move-folder', { folderId: 'a', parentId: 'd' }),
  )
  const asked = page.effects('backendRequests').flat()
  expect(asked.map(({ request }) => request)).toEqual([['move-folder', { folderId: 'a', parentId: 'd' }]])
  // The refused move is taken back, and "a" is at the top level again, where it had no parentId.
  page.run(asked[0]!.onFailure!)
  expect(page.db.folders?.['a']?.parentId).toBeUndefined()
})

// Three views of one project: its top level shows only "Tide", a search for "slack" reaches into
// the folder, and without a search text but with the folder panel toggled both are listed. The
// last result is sorted because its order isn't what is tested.
test('the list shows the open folder, and a search all of the project', async () => {
  const folders = { f: { id: 'f', name: 'First season', projectId: 'p' } }
  const scripts = [script('Slack', { projectId: 'p', folderId: 'f' }), script('Tide', { projectId: 'p' })]
  const page = await open(scripts, {
    projects: { p: { id: 'p', folderIds: ['f'] } },
    folders,
  })
  const shown = () => page.read('desk-script-list', 'projects').scripts.map(({ id }) => id)
  page.send('switch-topic', { topic: ['desk', 'projects', 'p'] })
  expect(shown()).toEqual(['Tide'])
  page.send('set-desk-search', { section: 'projects', text: 'slack' })
  expect(shown()).toEqual(['Slack'])
  page.run(event('set-desk-search', { section: 'projects' }), event('toggle-project-folder-panel'))
  expect(shown().toSorted()).toEqual(['Slack', 'Tide'])
})

// The open folder "f" belongs to the address, not to the event. It is passed on for project "p"
// and dropped for "q", where it would point into another project. The failure in between ends the
// first attempt, as a second one is ignored while the first is still under way.
test('a new script goes into the open folder only with the folder’s own project', async () => {
  const page = await open([], { projects: { p: { id: 'p' }, q: { id: 'q' } } })
  page.run(
    event('switch-topic', { topic: ['desk/project-folder', 'p', 'f'] }),
    event('create-or-import-script', { projectId: 'p' }),
    event('create-script-failed', {}),
    event('create-or-import-script', { projectId: 'q' }),
  )
  expect(page.effects('webRequest').map(({ params }) => params)).toMatchObject([
    { projectId: 'p', folderId: 'f' },
    { projectId: 'q', folderId: undefined },
  ])
})

// Three tries lead to two requests: the second try is ignored while the first waits, and the third
// goes out after the timeout. Its parameters equal the first ones in full, because after a timeout
// the server may have created the script already and has to be able to recognise the repeat.
test('a second try to create a script can not make a second one', async () => {
  const page = await open()
  page.send('open-new-script-dialog', {})
  page.run(
    event('create-or-import-script', {}),
    event('create-or-import-script', {}),
    event('create-script-failed', { error: { code: 'timeout' } }),
    event('create-or-import-script', {}),
  )
  const [first, second, ...more] = page.effects('webRequest').map(({ params }) => params)
  expect(second).toEqual(first)
  expect(more).toEqual([])
})

// The template has a variable to fill in, so creating stops at the form and sends nothing. After
// that is closed, opening without a template sends the single request expected here, and the
// template "t" must not linger in it.
test('a template that was left without an answer is not used for the next document', async () => {
  const template = { name: 'Letter', data: { source: { variables: new Set(['town']) } } }
  const page = await open([], { appId: 'quorvel', templates: { t: template } })
  page.run(event('open-new-script-dialog', { templateId: 't' }), event('create-or-import-script', {}))
  expect(page.db.ui.forms?.['new-script']).toMatchObject({ templateId: 't', variables: ['town'] })
  page.run(event('close-template-data'), event('open-new-script-dialog', {}))
  expect(page.effects('webRequest').map(({ params }) => params)).toMatchObject([{ templateId: undefined }])
})

// The title "Low Tide" agrees with the file name low_tide.pdf and is sent as undefined, while
// "Slack Water" differs from it and goes along. The account's name travels apart as assumedWriter,
// so it isn't stated as the writer in meta.
test('a file that only the server can open keeps its title and writer, unless others were typed', async () => {
  const page = await open()
  const file = new File(['%PDF'], 'low_tide.pdf')
  const sent = (typed: { title?: string }) => {
    page.send('open-new-script-dialog', {})
    page.send('check-import-file', { fileName: file.name, title: 'Low Tide', ...typed })
    page.run(event('create-or-import-script', { file }), event('close-new-script-dialog'))
    return page.effects('webRequest').at(-1)?.params
  }
  expect(sent({})).toMatchObject({ meta: { title: undefined, writtenBy: undefined }, assumedWriter: 'Ida' })
  expect(sent({ title: 'Slack Water' })).toMatchObject({ meta: { title: 'Slack Water' } })
})

// Unlike the PDF above, this file was read on the page and named nobody. The account's name "Ida"
// must then appear neither in meta nor as the assumed writer.
test('whoever brings a file that names no writer is not its writer', async () => {
  const page = await open()
  page.send('open-new-script-dialog', {})
  page.send('check-import-file', { fileName: 'tide.fdx', title: 'Low Tide' })
  expect(page.db.ui.forms!['new-script']).toMatchObject({ writtenBy: '' })
  page.run(event('create-or-import-script', { file: new File(['<FinalDraft/>'], 'tide.fdx') }))
  expect(page.effects('webRequest').at(-1)?.params).toMatchObject({ meta: { writtenBy: '' }, assumedWriter: '' })
})

// The writer is typed after the file has filled in "Jo Vale", so the field no longer holds what
// the file said. Checking again without a file clears the title and the file name but leaves "Ida"
// in place.
test('a file that is taken out again takes along what it said, and nothing that was written', async () => {
  const page = await open()
  page.send('open-new-script-dialog', {})
  page.send('check-import-file', { fileName: 'tide.fdx', title: 'Low Tide', writtenBy: 'Jo Vale' })
  page.send('set-form-field', { form: 'new-script', field: 'writtenBy', value: 'Ida' })
  page.send('check-import-file', {})
  const { title, writtenBy, fileName } = page.db.ui.forms!['new-script']!
  expect({ title, writtenBy, fileName }).toEqual({ title: undefined, writtenBy: 'Ida', fileName: undefined })
})
