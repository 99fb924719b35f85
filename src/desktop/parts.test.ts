import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { encode } from '#protocol'
import { resolveAppFile } from './app-files'
import { fileSafe, ReadableBackups, Snapshots } from './backups'
import { linkAmong, parseLink } from './deep-links'
import { typedPath } from './host/chromium'
import { mayOpenOutside } from './outside-address'
import { configOf } from './run-in-chromium'
import { download } from './save-file'
import { operatingSystem } from './system-info'
import { takeAlong } from './take-along'

/**
 * mkdtempSync adds random characters to the prefix, so two calls never share a folder.
 */
const newFolder = () => mkdtempSync(join(tmpdir(), 'velmora-parts-'))
const draftId = 'edf858cc-8ee8-498a-8198-0735981c2884'
/**
 * Its first eight characters return in an expected file name below, where two drafts would
 * otherwise claim the same one.
 */
const copyId = '1db133b9-01c6-4a90-bdb3-fcddffc76ab3'

test('only files of the page are handed out; addresses without one get the page', () => {
  const folder = join(newFolder(), 'page')
  mkdirSync(join(folder, 'assets'), { recursive: true })
  // The last name lands beside the page's folder. The file does exist, so getting nothing for it
  // means refusal and not absence.
  for (const name of ['index.html', 'assets/a b.js', '../secret.txt']) writeFileSync(join(folder, name), '')
  // The path of this link lies inside the folder and its target outside, which shows only once the
  // link is resolved.
  symlinkSync(join(folder, '../secret.txt'), join(folder, 'link.txt'))
  const found = (path: string) => resolveAppFile(folder, path)?.slice(folder.length)
  // '/drafts/x' is a place within the page and gets index.html, while a missing '/assets/none.js'
  // gets nothing. '%2e%2e' is '..' written another way, and '/%' can't be decoded at all.
  expect(
    [
      '/',
      '/drafts/x',
      '/assets/a%20b.js',
      '/assets/none.js',
      '/../secret.txt',
      '/%2e%2e/secret.txt',
      '/link.txt',
      '/%',
    ].map(found),
  ).toEqual(['/index.html', '/index.html', '/assets/a b.js', undefined, undefined, undefined, undefined, undefined])
})

test('the system opens addresses of the web and of mail, and starts nothing', () => {
  // The last one has no scheme and so is no complete address.
  const addresses = ['https://example.com', 'mailto:a@example.com', 'file:///bin/sh', 'smb://x/y', 'javascript:0', 'sh']
  expect(addresses.filter(mayOpenOutside)).toEqual(['https://example.com', 'mailto:a@example.com'])
})

test('links are read wherever their parameters stand, and what can’t be read is empty', () => {
  const params = { topic: ['drafts', draftId], note: 'Café' }
  // Base64 may hold '+', '/' and '=', which mean something else in a query, so it is
  // percent-encoded on top.
  const written = encodeURIComponent(Buffer.from(encode(params)).toString('base64'))
  // The slash after 'signin' does not become part of the path, and the unknown 'ios' does not turn
  // up among the params.
  expect(parseLink(`velmorapro://signin/?params=${written}&ios=x`)).toEqual({ path: 'signin', params })
  // Params that can't be decoded cost only themselves; the path still counts.
  expect(parseLink('velmorapro://open?params=%%%')).toEqual({ path: 'open', params: {} })
  // This parameter stands in the query as plain text and arrives under another spelling,
  // configUrl.
  expect(parseLink('velmorapro://configure?config-url=https%3A%2F%2Fa.example%2Fc.edn')).toEqual({
    path: 'configure',
    params: { configUrl: 'https://a.example/c.edn' },
  })
  // A file name that merely begins like the scheme is passed over, and of two links the first is
  // taken.
  expect(linkAmong(['/usr/bin/velmora', 'velmorapro.txt', 'velmorapro://open', 'velmorapro://b'])).toBe(
    'velmorapro://open',
  )
})

// Without a system version, that of macOS is worked out from the kernel's: 19.6.0 gives 10.15,
// 24.1.0 gives 15 and 25.0.0 gives 26. On Windows the kernel's version is taken as it is. A
// version that can't be read as numbers, 'unknown', does not count as too old.
test.each([
  ['darwin', undefined, '24.1.0', '15', false],
  ['darwin', undefined, '19.6.0', '10.15', true],
  ['darwin', undefined, '25.0.0', '26', false],
  ['darwin', '11.7', '20.0.0', '11.7', true],
  ['win32', '10.0.19045', '', '10.0.19045', true],
  ['win32', '10.0.22631', '', '10.0.22631', false],
  ['win32', undefined, '6.3.9600', '6.3.9600', true],
  ['win32', 'unknown', '', 'unknown', false],
] as const)('%s %s (%s) is %s, too old: %s', (platform, system, kernel, version, old) => {
  const host = { platform, systemVersion: () => system, kernelRelease: () => kernel }
  expect(operatingSystem(host)).toMatchObject({ version, old })
})

// The dash becomes a plain hyphen and the opening quote an underscore, while the closing quote and
// '!' fall away at the end. Sixty letters are cut to 48. A title may leave nothing at all, so
// whoever names a folder by it needs something else to fall back on.
test.each([
  ['Act 1 – The “Storm”!', 'Act 1 - The _Storm'],
  ['x'.repeat(60), 'x'.repeat(48)],
  ['東京物語', ''],
  ['../../etc', 'etc'],
])('%s names a folder "%s"', (title, expected) => {
  expect(fileSafe(title)).toBe(expected)
})

test('of one minute the latest text stays, and another draft’s beside it', async () => {
  const folder = newFolder()
  const readable = new ReadableBackups()
  // Months count from 0, so 2 is March, and the time is local: the file name becomes '2024-03-07
  // 09.05'.
  const time = new Date(2024, 2, 7, 9, 5)
  const write = (id: string, markdown: string, title = 'One') =>
    readable.write(folder, { draftId: id, title, markdown }, time)
  await write(draftId, 'first')
  await write(draftId, 'second')
  // Same title and same minute, but another draft: its file gets part of the id added instead of
  // replacing 'second'.
  await write(copyId, 'copy')
  // Nothing of this title can be used in a file name, so the folder is named by the draft's id.
  await write(copyId, 'nameless', '東京')
  const texts = (name: string) =>
    Object.fromEntries(
      readdirSync(join(folder, name)).map((file) => [file, readFileSync(join(folder, name, file), 'utf8')]),
    )
  expect(texts('One')).toEqual({ '2024-03-07 09.05.md': 'second', '2024-03-07 09.05 1db133b9.md': 'copy' })
  expect(texts(copyId)).toEqual({ '2024-03-07 09.05.md': 'nameless' })
})

test('snapshots stay within their folder, and stand aside whole for another server', async () => {
  const folder = newFolder()
  const root = join(folder, 'snapshots')
  const snapshots = new Snapshots(root)
  // Both writes start at once, and neither may overwrite the other.
  await Promise.all([snapshots.write(draftId, 'a'), snapshots.write(draftId, 'b')])
  const reader = { draftIds: [draftId] }
  const files = (await snapshots.list(reader))[draftId]!
  // Sorted, since the test leaves open which of the two is listed first.
  expect((await Promise.all(files.map((name) => snapshots.read(draftId, name, reader)))).sort()).toEqual(['a', 'b'])
  // First a bad id with a real file name, then a real id with a bad file name, so that each is
  // proven to be checked.
  for (const [id, name] of [
    ['../x', files[0]!],
    [draftId, '../../settings.json'],
  ] as const)
    await expect(snapshots.read(id, name, reader)).rejects.toThrow('Invalid backup path')
  mkdirSync(join(folder, 'elsewhere'))
  // The id is well formed, but its folder is a link that leads out of the root. The empty folder
  // below shows that the refusal comes before anything is written.
  symlinkSync(join(folder, 'elsewhere'), join(root, copyId))
  await expect(snapshots.write(copyId, 'c')).rejects.toThrow('Invalid backup path')
  expect(readdirSync(join(folder, 'elsewhere'))).toEqual([])

  const server = { id: 'main', name: 'Velmora' }
  // The same server on both sides, so everything stays where it is.
  await snapshots.archive(server, server)
  expect(existsSync(root)).toBe(true)
  // With another server the whole folder moves to an archive beside it, and listing a root that is
  // gone gives an empty result instead of an error.
  await snapshots.archive(server, { id: 'other', name: 'Other' })
  expect([existsSync(root), await snapshots.list(reader)]).toEqual([false, {}])
  const [archive] = readdirSync(join(folder, 'backup-archives'))
  expect(readdirSync(join(folder, 'backup-archives', archive!)).sort()).toEqual(['metadata.json', 'snapshots'])
  // Nothing is left to put aside by now, and the call has to bear that.
  await snapshots.archive(server, { id: 'other', name: 'Other' })
})

test('of two who use one machine each sees their own copies; what was written before that was noted, who has the script', async () => {
  const root = join(newFolder(), 'snapshots')
  const snapshots = new Snapshots(root)
  const [ida, sam] = [randomUUID(), randomUUID()]
  await snapshots.write(draftId, 'by Ida', ida)
  mkdirSync(join(root, copyId))
  // Laid down by hand, without any note of whose it is.
  writeFileSync(join(root, copyId, '1700000000000.velmorasnapshot'), 'older')
  const seenBy = async (accountId: string, draftIds: string[]) =>
    Object.keys(await snapshots.list({ accountId, draftIds }))
  // Ida finds her copy without naming the draft. Sam names the same draft and gets nothing, but
  // does get the copy that belongs to no account, because he names its draft.
  expect([await seenBy(ida, []), await seenBy(sam, [draftId]), await seenBy(sam, [copyId])]).toEqual([
    [draftId],
    [],
    [copyId],
  ])
  const [fileName] = (await snapshots.list({ accountId: ida, draftIds: [] }))[draftId]!
  // Knowing the id and the exact file name is not enough to read the copy of another account.
  await expect(snapshots.read(draftId, fileName!, { accountId: sam, draftIds: [draftId] })).rejects.toThrow('Invalid')
})

test('a network that answers in place of the server costs nothing that was known of it', async () => {
  const urls = ['apiUrl', 'webUrl', 'filesUrl'].map((key) => `:${key} "https://velmora.example"`).join(' ')
  const config = `{${urls} :socketUrl "wss://velmora.example" :server {:id "main" :name "Velmora"}
    :crashReport {:enabled false :url "https://velmora.example"} :analyticsKey "none" :captchaKey "none"}`
  let answer = config
  // Reads the variable at each request, so the answer can change while the address stays the same.
  const server = createServer((_request, response) => response.end(answer))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const file = join(newFolder(), 'server-config.edn')
  // Comes with status 200, so only its content tells it from a configuration. No file has been
  // kept yet, which leaves nothing to fall back on.
  answer = '<title>Hotel Wi-Fi</title>'
  await expect(configOf(url, file)).rejects.toThrow('wants you to sign in')
  answer = config
  expect(await configOf(url, file)).toBe(config)
  // The same wrong answer again, but now the configuration kept by the call before is returned.
  answer = '<title>Hotel Wi-Fi</title>'
  expect(await configOf(url, file)).toBe(config)
  server.close()
})

test('an edition that gets a folder of its own finds there what was kept for both', () => {
  const home = newFolder()
  const [shared, own] = [join(home, 'both'), join(home, 'own')]
  for (const name of ['snapshots/a', 'browser/Default/Cache']) mkdirSync(join(shared, name), { recursive: true })
  writeFileSync(join(shared, 'settings.json'), '{}')
  takeAlong(shared, own)
  writeFileSync(join(own, 'settings.json'), '{"own":true}')
  // The second call finds the folder already there and must not overwrite the settings changed in
  // between.
  takeAlong(shared, own)
  expect(readFileSync(join(own, 'settings.json'), 'utf8')).toBe('{"own":true}')
  // The shared folder stays, and the browser's Cache is left behind, so 'browser/Default' arrives
  // empty.
  expect([readdirSync(home).sort(), readdirSync(own).sort(), readdirSync(join(own, 'browser/Default'))]).toEqual([
    ['both', 'own'],
    ['browser', 'settings.json', 'snapshots'],
    [],
  ])
})

// A tilde means the home folder only when it stands alone or before a slash; '~copies' is an
// ordinary name. Other names are trimmed and placed within the given folder.
test.each([
  ['~/Copies', join(homedir(), 'Copies')],
  ['~', homedir()],
  [' Copies', '/documents/Copies'],
  ['~copies', '/documents/~copies'],
])('"%s" means %s', (typed, path) => expect(typedPath(typed, '/documents')).toBe(path))

test('a download replaces a file only when it has come whole', async () => {
  const server = createServer((request, response) => {
    if (request.url === '/refused') response.writeHead(404).end('no')
    else if (request.url === '/cut') {
      // Promises 100 bytes and sends four before the connection is torn down, so the length alone
      // shows that something is missing.
      response.writeHead(200, { 'content-length': 100 }).write('half')
      setTimeout(() => response.destroy(), 1)
    } else response.end('new')
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const folder = newFolder()
  const file = join(folder, 'script.pdf')
  writeFileSync(file, 'old')
  // The line may break before anybody has begun to read.
  for (const path of ['/refused', ...Array(30).fill('/cut')]) await expect(download(url + path, file)).rejects.toThrow()
  await expect(download('file:///etc/hostname', file)).rejects.toThrow()
  // The folder is listed too, since a half-written file must not stay beside the old one.
  expect([readFileSync(file, 'utf8'), readdirSync(folder)]).toEqual(['old', ['script.pdf']])
  await download(`${url}/whole`, file)
  expect(readFileSync(file, 'utf8')).toBe('new')
  server.close()
})
