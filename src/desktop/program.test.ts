/*
 * Runs the whole program on a fake host. A test starts it, speaks for a page through the window's
 * says, and looks at the events, calls and files that come of it. Handling is asynchronous, so
 * most tests wait with until for some sign before they check the rest. Pages usually begin with
 * desk, after which the program counts the window as listening and begins to send it events.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { encode } from '#protocol'
import { ClientConfigFile } from './client-config'
import { startProgram } from './program'
import { FakeHost, type FakeWindow } from './testing/fake-host'

const config = `{:apiUrl "https://velmora.example" :webUrl "https://velmora.example" :socketUrl "wss://velmora.example"
 :filesUrl "https://velmora.example" :server {:id "main" :name "Velmora"}
 :crashReport {:enabled false :url "https://velmora.example/crash-reports"} :analyticsKey "none" :captchaKey "none"}`

const draftId = 'edf858cc-8ee8-498a-8198-0735981c2884'
/**
 * The document is passed on as opaque text; reading the snapshot has to give back exactly these
 * characters.
 */
const backup = { draftIds: [], draftId, title: 'Slack Water', markdown: 'INT. FERRY\n', document: '["^ "]' }
/**
 * The init flag marks a page that has just begun, also where the window listened before.
 */
const desk = ['switch-topic', { topic: ['desk'], init: true }] as const

async function start(host = new FakeHost(), args: string[] = []) {
  const pageFolder = join(host.folders.documents, 'page')
  mkdirSync(pageFolder, { recursive: true })
  writeFileSync(join(pageFolder, 'index.html'), '<title>Velmora</title>')
  const loadConfig = async () => new ClientConfigFile(config, join(host.folders.data, 'client-config.edn'))
  const program = await startProgram(host, { loadConfig, pageFolder, edition: 'velmorapro', args })
  // Where the host is not the first start, program and window are undefined in spite of their
  // types, so such a test may look at the host alone.
  return { host, program: program!, window: host.windows[0] as FakeWindow }
}

/**
 * Tries again until the value is truthy, for up to 30 seconds, and hands over nothing: callers
 * look the value up again afterwards.
 */
const until = <T>(look: () => T) => vi.waitFor(() => expect(look()).toBeTruthy(), 30_000)

test('a second start brings the first to the front, and its link arrives there', async () => {
  const { host, window } = await start()
  // The link comes before the page has said a word, and has to reach it all the same once it
  // listens.
  host.events.secondStart(['--x', `velmorapro://open/?params=${btoa(encode({ topic: ['drafts', draftId] }))}`])
  window.says(desk)
  await until(() => window.eventNames().includes('deep-link'))
  expect(window.focused).toBeGreaterThan(0)
  expect(window.events.find(([name]) => name === 'deep-link')).toEqual([
    'deep-link',
    { path: 'open', params: { topic: ['drafts', draftId] } },
  ])

  const second = new FakeHost()
  // The host now reports another running program, so startProgram returns before it opens a
  // window.
  second.first = false
  await start(second)
  expect(second.windows).toEqual([])
})

test('a window goes once its page has handed over the document, and the next one stands in its place', async () => {
  const { host, window } = await start()
  window.says(desk)
  await until(() => window.events.length > 0)
  host.quit()
  // Quitting only asks the page for its document. The window stays until that has come and is
  // written.
  expect([window.isOpen, window.calls.at(-1)]).toEqual([true, 'will-quit'])
  window.says(['backup-document', { ...backup, closeAfter: true }])
  await until(() => host.hasQuit)
  const files = readdirSync(join(host.folders.data, 'snapshots', draftId))
  expect(files.filter((name) => name.endsWith('.velmorasnapshot'))).toHaveLength(1)

  // Works on the folders of the first host, so the window opens with the bounds that were kept
  // there.
  const again = new FakeHost('linux', host.folders.documents)
  const next = await start(again)
  expect(next.window.options.bounds).toEqual({ x: 5, y: 6, width: 700, height: 500 })
})

test('a backup that fails keeps the window; the second time the writer decides', async () => {
  const { host, window } = await start()
  window.says(desk)
  await until(() => window.events.length > 0)
  mkdirSync(host.folders.data, { recursive: true })
  // A file where a folder is needed makes each snapshot fail.
  writeFileSync(join(host.folders.data, 'snapshots'), 'no folder')
  window.close()
  window.says(['backup-document', { ...backup, closeAfter: true }])
  await until(() => window.eventNames().includes('snapshot-write-failed'))
  // The first failure is told to the page alone; nobody is asked anything yet.
  expect([window.isOpen, host.questions.length]).toEqual([true, 0])
  // Another folder may do.
  host.savesTo = join(host.folders.documents, 'other')
  window.says(['choose-backup-folder', {}])
  await until(() => window.eventNames().includes('backup-folder-chosen'))
  // Choosing a folder wipes out the earlier failure, so this close asks the page for its document
  // again and puts no question.
  window.close()
  expect([window.calls.at(-1), host.questions.length]).toEqual(['will-quit', 0])
  window.says(['backup-document', { ...backup, closeAfter: true }])
  await until(() => window.eventNames().filter((name) => name === 'snapshot-write-failed').length === 2)
  window.close()
  // One 'will-quit' for each of the three closes. Only the last, which follows a failure with no
  // new folder chosen since, brings the question.
  await until(() => window.calls.filter((name) => name === 'will-quit').length === 3)
  expect(host.questions).toEqual(['The backup could not be written. Close without backup?'])
  // The file still stands in the way and the snapshot fails as before, but the window no longer
  // stays open for it.
  window.says(['backup-document', { ...backup, closeAfter: true }])
  await until(() => !window.isOpen)
})

test('a window whose page never came to work can be closed', async () => {
  const { window } = await start()
  // No message has come from the page, so there is no document to wait for.
  window.close()
  expect(window.isOpen).toBe(false)
})

test('a draft is open in one window; the other comes to the front', async () => {
  const { host, program, window } = await start()
  window.says(desk)
  window.says(['switch-topic', { topic: ['drafts', draftId] }])
  // Waits until the first window has been given the draft; otherwise the second could ask for it
  // too early and get it.
  await until(() => window.events.some(([, params]) => 'appOk' in params && params.topic[0] === 'drafts'))
  await program.windows.open()
  const other = host.windows[1]!
  other.says(desk)
  other.says(['switch-topic', { topic: ['drafts', draftId] }])
  await until(() => window.focused > 0)
  // This one is the answer to desk. For the draft the other window gets no answer of this kind.
  expect(other.events.filter(([name]) => name === 'switch-topic')).toHaveLength(1)
})

test('what a foreign page sends is not heard, and what no page may ask is refused', async () => {
  const { host, window } = await start()
  window.says(desk)
  await until(() => window.events.length > 0)
  const heard = window.events.length
  // The second address merely begins like that of the program's own page, so comparing beginnings
  // would let it through.
  for (const url of ['https://evil.example/', 'app://-.evil.example/', 'file:///etc/passwd'])
    window.says(['open-external-url', { url: 'https://evil.example' }], url)
  // The refusal is thrown at once and not through a promise, hence the function around the call.
  expect(() => host.asked({ windowId: 1, url: 'https://evil.example/' }, 'client-config', [])).toThrow('Only pages')
  // The first two have the right form and are refused for where they lead. 'constructor' exists on
  // every plain object, so a careless lookup by name would find it. The last two fail on their
  // params.
  const wrong = [
    ['open-external-url', { url: 'file:///usr/bin/program' }],
    ['open-external-url', { url: 'ms-settings:x' }],
    ['constructor', {}],
    ['backup-document', { ...backup, draftId: '../../x' }],
    ['read-snapshot', { draftId, fileName: 3 }],
  ]
  for (const request of wrong) window.says(request)
  // The count also shows that the foreign messages brought no answer: with the five errors alone
  // it comes out exactly.
  await until(() => window.events.length === heard + wrong.length)
  expect(window.events.slice(heard).map(([name]) => name)).toEqual(wrong.map(() => 'desktop-error'))
  expect(host.outside).toEqual([])
  // An address without a host is completed from the configured webUrl. The result is there without
  // waiting, since nothing on this way is put off.
  window.says(['open-external-url', { url: '/download' }])
  expect(host.outside).toEqual(['https://velmora.example/download'])
})

test('a film has a window of its own, whatever it is called', async () => {
  const { host, window } = await start()
  // Unless escaped, the '&' would end the title early and begin another parameter.
  window.says(['show-video', { id: '100000002', title: 'Beats & <more>' }])
  await until(() => host.windows.length > 1 && host.windows[1]!.address !== undefined)
  const { pathname, searchParams } = new URL(host.windows[1]!.address!)
  expect([pathname, searchParams.get('video_id'), searchParams.get('title')]).toEqual([
    '/film.html',
    '100000002',
    'Beats & <more>',
  ])

  // Where it alone is left, the next start brings a window of the program.
  window.says(['quit-now', {}])
  await until(() => !window.isOpen)
  host.events.secondStart([])
  // The list keeps closed windows too: the first one, the film and now the new one make three.
  await until(() => host.windows.length === 3)
  expect(host.windows[2]!.options.isOwn).toBe(true)
})

test('copies that people can read go where the writer says, and whole documents come back', async () => {
  const { host, window } = await start()
  host.savesTo = join(host.folders.documents, 'mine')
  window.says(desk)
  window.says(['choose-backup-folder', {}])
  await until(() => window.eventNames().includes('backup-folder-chosen'))
  window.says(['backup-document', backup])
  await until(() => window.eventNames().includes('snapshots-listed'))
  // The program makes a folder of its own within the chosen one, and in that a folder for each
  // title.
  const home = join(host.savesTo, 'Velmora Backups', 'Slack Water')
  expect(readdirSync(home).map((name) => readFileSync(join(home, name), 'utf8'))).toEqual([backup.markdown])
  const [, listed] = window.events.find(([name]) => name === 'snapshots-listed') as unknown as [
    string,
    { snapshots: Record<string, string[]> },
  ]
  // File names are listed by draft id, and reading takes the name just as it was listed.
  const [fileName] = listed.snapshots[draftId]!
  window.says(['read-snapshot', { draftIds: [], draftId, fileName: fileName! }])
  await until(() => window.eventNames().includes('snapshot-read'))
  expect(window.events.at(-1)).toEqual(['snapshot-read', { draftId, fileName, content: backup.document }])
})

test('a configuration that leads nowhere is refused, and the one that holds stays', async () => {
  const { host } = await start()
  const ask = (...args: unknown[]) => host.asked({ windowId: 1, url: 'app://-/' }, 'client-config-storage', args)
  expect(await ask('read')).toBeUndefined()
  // A part of a configuration is enough; what it leaves out need not be repeated.
  await ask('write', '{:server {:id "other"}}')
  // The error names the key at fault, and the text written before must still be there afterwards.
  await expect(ask('write', '{:apiUrl "ftp://velmora.example"}')).rejects.toThrow('[:apiUrl]')
  expect(await ask('read')).toBe('{:server {:id "other"}}')
  expect(() => ask('forget')).toThrow()
  await ask('remove')
  expect(await ask('read')).toBeUndefined()
})
