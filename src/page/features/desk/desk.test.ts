import { beforeAll, expect, test } from 'vitest'
import {
  type AppDb,
  at,
  core,
  type Effects,
  type EffectsMap,
  event,
  type Feature,
  System,
  type Topic,
  uiState,
} from '#page/core'
import { loadSearch } from '#page/kit'
import type { Project, Script } from '#protocol'
import { desk } from '.'

const script = (id: string, fields: Partial<Script> = {}): Script =>
  ({
    id,
    title: id,
    createdBy: 'ida',
    lastUpdated: 0,
    mainDraftId: `${id}-main`,
    draftIds: [`${id}-main`],
    settings: {},
    ...fields,
  }) as Script

beforeAll(loadSearch)

/** The desk with some scripts on it. Its effects are noted down in place of being performed. */
function page(scripts: Script[] = [], db: Partial<AppDb> = {}) {
  const done: EffectsMap[] = []
  const noted = [
    'navigate',
    'windowTitle',
    'storage',
    'remoteFetches',
    'backendRequests',
    'webRequest',
    'awaitText',
    'localDb',
  ] as const
  const effects = Object.fromEntries(
    noted.map((name) => [name, (_: System, value: unknown) => done.push({ [name]: value })]),
  )
  const outside: Feature = {
    name: 'outside',
    effects,
    enterTopic: { drafts: (_context, topic) => ({ navigate: { path: `/drafts/${topic[1]}`, topic } }) },
    subscriptions: { 'current-account': () => at('currentAccount') },
  }
  const system = new System({
    features: [{ ...core, effects: undefined } as Feature, uiState, desk, outside],
    db: {
      topic: ['desk'],
      appId: 'velmorapro',
      ui: {},
      env: { platform: 'mac', appName: 'Velmora', version: '1' },
      currentAccount: { id: 'ida', name: 'Ida', userSettings: {} } as AppDb['currentAccount'],
      deskData: { scriptIds: scripts.map(({ id }) => id), projectIds: [] } as unknown as AppDb['deskData'],
      deskScriptEntries: Object.fromEntries(scripts.map((entry) => [entry.id, entry])),
      ...db,
    },
  })
  return {
    system,
    did: <K extends keyof Effects>(name: K) => done.flatMap((effect) => (name in effect ? [effect[name]] : [])),
    dispatch: async (...events: Parameters<System['dispatch']>[0][]) => {
      await system.complete()
      events.forEach(system.dispatch)
      await new Promise((resolve) => setTimeout(resolve))
      system.flush() // a slow machine lets the page paint in between
    },
  }
}

test.each([
  [['desk', 'scripts'], '/desk/documents', 'documents'],
  [['desk', 'assignments'], '/desk/teams', 'teams'],
  [['desk', 'nonsense', 'x'], '/desk', 'dashboard'],
  [['desk', 'projects', 'p'], '/desk/projects/p', 'projects'],
  [['desk/project-folder', 'p', 'f'], '/desk/projects/p/folders/f', 'projects'],
] as [Topic, string, string][])('%j stands at %s', async (topic, path, section) => {
  const { did, dispatch, system } = page()
  await dispatch(event('switch-topic', { topic }))
  expect(did('navigate').map((navigation) => navigation?.path)).toEqual([path])
  expect(system.read('desk-section')).toBe(section)
})

test('from a document one comes back to the page of the desk that one left', async () => {
  const { dispatch, system } = page()
  for (const topic of [
    ['desk', 'starred'],
    ['drafts', 'd'],
    ['desk', 'back'],
  ] as Topic[])
    await dispatch(event('switch-topic', { topic }))
  expect(system.read('desk-section')).toBe('starred')
})

test('a project that the address names and nobody knows gives way to the list of projects', async () => {
  const { dispatch, did, system } = page()
  await dispatch(event('switch-topic', { topic: ['desk', 'projects', 'gone'] }), event('desk-loaded'))
  expect(did('navigate').at(-1)?.path).toBe('/desk/projects')
  expect(system.db.deskUi?.projectId).toBeUndefined()
})

test('a change shows at once and is taken back when the server refuses it', async () => {
  const { dispatch, did, system } = page([script('a', { title: 'Slack Water' })])
  await dispatch(event('update-script-record', { scriptId: 'a', changes: { title: 'High Water' } }))
  expect(system.read('known-script', 'a')?.title).toBe('High Water')
  const [request] = did('backendRequests').flat()
  expect(request?.request).toEqual(['update-script', { scriptId: 'a', changes: [[['title'], 'High Water']] }])

  await dispatch(request!.onFailure!)
  expect(system.read('known-script', 'a')?.title).toBe('Slack Water')
  expect(Object.values(system.read('toasts') ?? {})).toHaveLength(1)
})

test('a script’s status changes without those who are assigned to it', async () => {
  const { dispatch, did, system } = page([script('a', { workflow: { assignedIds: ['ben'], dueDate: '2027-01-08' } })])
  await dispatch(event('set-script-status', { scriptId: 'a', status: 'writing' }))
  expect(system.read('known-script', 'a')?.workflow).toEqual({
    status: 'writing',
    assignedIds: ['ben'],
    dueDate: '2027-01-08',
  })
  const [request] = did('backendRequests').flat()
  expect(request?.request[1]).toMatchObject({ status: 'writing', assignedIds: ['ben'], dueDate: '2027-01-08' })
})

test('the status board has no archive', async () => {
  const { dispatch, system } = page([script('a'), script('b', { archived: true })])
  await dispatch(
    event('set-desk-tab', { section: 'projects', tab: 'archived' }),
    event('set-desk-view', { section: 'projects', view: 'kanban' }),
  )
  expect(system.read('desk-script-list', 'projects').scripts.map(({ id }) => id)).toEqual(['a'])
})

test('a folder goes into others, but never into itself or what lies in it', async () => {
  const folder = (id: string, parentId?: string) => ({ id, name: id, projectId: 'p', parentId })
  const folders = { a: folder('a'), b: folder('b', 'a'), c: folder('c', 'b'), d: folder('d') }
  const project = { id: 'p', folderIds: Object.keys(folders) } as Project
  const { dispatch, did, system } = page([], { projects: { p: project }, folders })
  await dispatch(
    ...['a', 'b', 'c'].map((parentId) => event('move-folder', { folderId: 'a', parentId })),
    event('move-folder', { folderId: 'a', parentId: 'd' }),
  )
  const asked = did('backendRequests').flat()
  expect(asked.map((request) => request?.request)).toEqual([['move-folder', { folderId: 'a', parentId: 'd' }]])
  await dispatch(asked[0]!.onFailure!)
  expect(system.db.folders?.['a']?.parentId).toBeUndefined()
})

test('the list shows the open folder, and a search all of the project', async () => {
  const folders = { f: { id: 'f', name: 'First season', projectId: 'p' } }
  const scripts = [script('Slack', { projectId: 'p', folderId: 'f' }), script('Tide', { projectId: 'p' })]
  const { dispatch, system } = page(scripts, {
    projects: { p: { id: 'p', folderIds: ['f'] } as unknown as Project },
    folders,
  })
  const shown = () => system.read('desk-script-list', 'projects').scripts.map(({ id }) => id)
  await dispatch(event('switch-topic', { topic: ['desk', 'projects', 'p'] }))
  expect(shown()).toEqual(['Tide'])
  await dispatch(event('set-desk-search', { section: 'projects', text: 'slack' }))
  expect(shown()).toEqual(['Slack'])
  await dispatch(event('set-desk-search', { section: 'projects' }), event('toggle-project-folder-panel'))
  expect(shown().toSorted()).toEqual(['Slack', 'Tide'])
})

test('a new script goes into the open folder only with the folder’s own project', async () => {
  const { dispatch, did } = page([], { projects: { p: { id: 'p' } as Project, q: { id: 'q' } as Project } })
  await dispatch(
    event('switch-topic', { topic: ['desk/project-folder', 'p', 'f'] }),
    event('create-or-import-script', { projectId: 'p' }),
    event('create-script-failed', {}),
    event('create-or-import-script', { projectId: 'q' }),
  )
  expect(did('webRequest').map((request) => request?.params)).toMatchObject([
    { projectId: 'p', folderId: 'f' },
    { projectId: 'q', folderId: undefined },
  ])
})

test('a second try to create a script can not make a second one', async () => {
  const { dispatch, did } = page()
  await dispatch(event('open-new-script-dialog', {}))
  await dispatch(
    event('create-or-import-script', {}),
    event('create-or-import-script', {}),
    event('create-script-failed', { error: { code: 'timeout' } }),
    event('create-or-import-script', {}),
  )
  const [first, second, ...more] = did('webRequest').map((request) => request?.params)
  expect(second).toEqual(first)
  expect(more).toEqual([])
})

test('a template that was left without an answer is not used for the next document', async () => {
  const template = { name: 'Letter', data: { source: { variables: new Set(['town']) } } }
  const { dispatch, did, system } = page([], { appId: 'quorvel', templates: { t: template } } as unknown as AppDb)
  await dispatch(event('open-new-script-dialog', { templateId: 't' }), event('create-or-import-script', {}))
  expect(system.db.ui.forms?.['new-script']).toMatchObject({ templateId: 't', variables: ['town'] })
  await dispatch(event('close-template-data'), event('open-new-script-dialog', {}))
  expect(did('webRequest').map((request) => request?.params)).toMatchObject([{ templateId: undefined }])
})

test('a file that only the server can open keeps its title and writer, unless others were typed', async () => {
  const { dispatch, did } = page()
  const file = new File(['%PDF'], 'low_tide.pdf')
  const sent = async (typed: { title?: string }) => {
    await dispatch(event('open-new-script-dialog', {}))
    await dispatch(event('check-import-file', { fileName: file.name, title: 'Low Tide', ...typed }))
    await dispatch(event('create-or-import-script', { file }), event('close-new-script-dialog'))
    return did('webRequest').at(-1)?.params
  }
  expect(await sent({})).toMatchObject({ meta: { title: undefined, writtenBy: undefined }, assumedWriter: 'Ida' })
  expect(await sent({ title: 'Slack Water' })).toMatchObject({ meta: { title: 'Slack Water' } })
})

test('a file that is taken out again takes along what it said, and nothing that was written', async () => {
  const { dispatch, system } = page()
  await dispatch(event('open-new-script-dialog', {}))
  await dispatch(event('check-import-file', { fileName: 'tide.fdx', title: 'Low Tide', writtenBy: 'Jo Vale' }))
  await dispatch(event('set-form-field', { form: 'new-script', field: 'writtenBy', value: 'Ida' }))
  await dispatch(event('check-import-file', {}))
  const { title, writtenBy, fileName } = system.db.ui.forms!['new-script']!
  expect({ title, writtenBy, fileName }).toEqual({ title: undefined, writtenBy: 'Ida', fileName: undefined })
})
