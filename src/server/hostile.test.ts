/*
 * Sends a test server what its own pages would hardly send, and checks that it is refused with the
 * right status while everything stored stays as it was. People are signed up through
 * `server.signUp`, act through their `TestClient`, and a refusal is compared with what `refusal`
 * gives for its name. Where a request is refused, a similar one that is in order often follows,
 * which shows that the refusal came from the one thing that was wrong. The last test needs no
 * server and asks the shape of operations directly.
 */
import { existsSync } from 'node:fs'
import { request } from 'node:http'
import { join } from 'node:path'
import { deflateSync } from 'node:zlib'
import { afterEach, expect, test, vi } from 'vitest'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Account, type Draft, encode, type Id, type Invitation, type PublicAccount, transitType } from '#protocol'
import { matches } from '#protocol/shape'
import { paragraphOps } from '#protocol/shapes/operations'
import { type Refused, TestClient } from './testing/client'
import { mails } from './testing/mail'
import { invite, unlock } from './testing/people'
import { refusal, testServer } from './testing/server'

const server = testServer()

test('nothing new can be named so that its name leads somewhere', async () => {
  const mara = await server.signUp('mara@example.com')
  const badly = refusal('bad-request')
  // The first three would lead to another folder if they were joined to a path. `constructor` is
  // found on every plain object, so a lookup by that id would find something that nobody stored.
  for (const id of ['../..', '..', 'a/b', 'constructor']) {
    await expect(mara.post('/scripts', { id, edition: 'velmorapro', meta: {} }), id).rejects.toMatchObject(badly)
    await expect(mara.request('create-project', { id, name: 'x' }), id).rejects.toMatchObject(badly)
    await expect(mara.request('create-template', { id, name: 'x', kind: 'notes' }), id).rejects.toMatchObject(badly)
  }
  await unlock(mara)
  await mara.request('delete-own-account', {})
  // Had one of the ids above been taken, removing the account's things by id could reach beyond
  // their own folder; the database has to outlast it.
  expect(existsSync(join(server.dataFolder, 'velmora.sqlite'))).toBe(true)
})

/**
 * Gives as many objects inside each other as `depth` says, around an empty one: `nested(2)` is `{
 * x: { x: {} } }`.
 */
const nested = (depth: number): object => (depth === 0 ? {} : { x: nested(depth - 1) })

/**
 * Complete statuses in which only `color` varies, so that a refusal can be laid to the colour. The
 * last request of the test below sends the same with a plain colour, and that is accepted.
 */
const statusIn = (color: string) => ({
  scriptOrder: ['x'],
  beatOrder: [],
  draftOrder: [],
  scriptStatuses: { x: { key: 'x', label: 'X', color } },
  beatStatuses: {},
  draftStatuses: {},
})

const hostileChanges: [what: string, changes: [path: string[], value: unknown][]][] = [
  ['nested too deep', [[['settings', 'noteCategories', 'x'], nested(500)]]],
  ['a path without end', [[['settings', 'noteCategories', ...new Array<string>(500).fill('x')], 1]]],
  ['what all objects share', [[['settings', 'noteCategories', 'constructor', 'prototype'], 1]]],
  ['a place inside a set', [[['settings', 'tags', 'x'], true]]],
  ['a list for a record', [[['settings', 'noteCategories'], []]]],
  ['a colour that calls an address', [[['settings', 'statuses'], statusIn('#fff url(https://evil.example)')]]],
  ['a colour that ends its place', [[['settings', 'statuses'], statusIn('x, url(https://evil.example)) ')]]],
  ['more than there is room for', [[['settings', 'noteCategories', 'x'], { text: 'x'.repeat(2_000_000) }]]],
]

test('the settings of a script keep their shape, whatever is sent', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  // Puts something into `tags`, so that the path `settings/tags/x` leads into a set that is in
  // use.
  await mara.request('add-script-tag', { scriptId, tag: 'pilot' })
  const before = await mara.query('scripts', scriptId)
  for (const [what, changes] of hostileChanges) {
    // Either status will do, as both say that the request was at fault; a 500 would mean that the
    // server stumbled over it.
    await expect(mara.request('update-script', { scriptId, changes }), what).rejects.toMatchObject({
      status: expect.toSatisfy((status: number) => status === 400 || status === 422),
    })
  }
  // Assigning to `__proto__` on a plain object changes its prototype and adds no entry, so such a
  // key must be turned away before it is used.
  const status = mara.request('add-status', { scriptId, kind: 'beat', key: '__proto__', label: 'x' })
  await expect(status).rejects.toMatchObject(refusal('bad-request'))
  // Compares the whole script, so a change that was refused but half applied would show here.
  expect(await mara.query('scripts', scriptId)).toEqual(before)
  await mara.request('update-script', { scriptId, changes: [[['settings', 'statuses'], statusIn('#12ab9f')]] })
})

test('a field that is there without a value is like none', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  await unlock(mara)
  await mara.request('update-document-status', { scriptId, assignedIds: undefined })
  await mara.request('update-profile', { name: undefined })
  // `as never` lets through combinations that the types of the protocol forbid.
  const invite = (asked: object) => mara.request('send-invitations', { scriptId, role: 'author', ...asked } as never)
  const { accountId } = mara
  await invite({ recipients: [{ email: undefined, accountId }] })
  // Only `undefined` counts as left out. The empty object for `draftId` is a value, given here
  // beside `scriptId`, and the request is refused.
  await expect(invite({ draftId: {}, link: {} })).rejects.toMatchObject(refusal('bad-request'))
})

test('many guesses at once are many guesses', async () => {
  await server.signUp('mara@example.com')
  const guess = () => new TestClient(server.running.url).logIn('mara@example.com', 'a guess')
  // All twenty are under way before the first has its answer. If a guess were counted only once
  // its password had proved wrong, all of them would pass; so ten must be turned away while the
  // others are still being checked. `catch` turns each refusal into its status.
  const answers = await Promise.all(Array.from({ length: 20 }, () => guess().catch(({ status }: Refused) => status)))
  expect(answers.filter((status) => status === 429)).toHaveLength(10)
})

// Stands outside the test so that the real clock comes back even if an expectation fails; later
// tests would otherwise go on with the faked one.
afterEach(() => void vi.useRealTimers())

test('a clock that is set back keeps nobody out for longer', async () => {
  await server.signUp('mara@example.com')
  // Timers such as `setTimeout` stay real, because the requests to the server need them to get
  // anywhere.
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const logIn = () => new TestClient(server.running.url).logIn('mara@example.com')
  for (let tries = 0; tries < 10; tries++)
    await new TestClient(server.running.url).logIn('mara@example.com', 'wrong').catch(() => 0)
  // After ten wrong passwords even the right one is refused.
  await expect(logIn()).rejects.toMatchObject({ status: 429 })
  // Sets `Date` back by an hour but leaves `performance` alone; the next line moves both on by
  // five minutes. By `Date` it is then still 55 minutes before the guesses, so a wait measured
  // with it would go on, while one measured by steady time is over.
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.advanceTimersByTime(5 * 60_000)
  await logIn()
})

test('whoever follows dead links shuts nobody out who shares their network', async () => {
  await server.signUp('mara@example.com')
  const visitor = new TestClient(server.running.url)
  // Twelve rounds with three misses each make 36, more than the ten wrong passwords that shut
  // somebody out above. If dead links or old tokens counted as guesses, the sign-in at the end
  // would get 429.
  for (let tries = 0; tries < 12; tries++) {
    await expect(visitor.query('reviews-pre', `gone${tries}`)).rejects.toMatchObject(refusal('not-found'))
    await expect(visitor.query('invitations-by-token', `gone${tries}`)).rejects.toMatchObject(refusal('not-found'))
    expect((await visitor.fetch('/api/projects/x', { headers: { authorization: 'Bearer old' } })).status).toBe(401)
  }
  await new TestClient(server.running.url).logIn('mara@example.com')
})

test('an own sign-in between the guesses gives no more of them', async () => {
  await server.signUp('mara@example.com')
  const client = () => new TestClient(server.running.url)
  // Each guess goes to another name, so no single name collects enough of them to be shut; what
  // adds up is the number from one network.
  const guess = (name: string) =>
    Promise.all(
      Array.from({ length: 50 }, (_, tries) =>
        expect(client().logIn(`${name}${tries}@example.com`)).rejects.toMatchObject({ status: 401 }),
      ),
    )
  await guess('somebody')
  // Falls between two rounds of fifty. If this success set the count back, only the second fifty
  // would stand at the end, and the last sign-in would pass just as this one does.
  await client().logIn('mara@example.com')
  await guess('another')
  await expect(client().logIn('mara@example.com')).rejects.toMatchObject({ status: 429 })
})

test('emails lead to this server, whatever address their sender claims to see', async () => {
  await server.signUp('mara@example.com')
  const visitor = new TestClient(server.running.url)
  await visitor.greet()
  // Built by hand, since the request needs a `host` header of its own choice: the session's cookie
  // and its CSRF token, which `TestClient` otherwise takes care of, have to be put in here.
  const body = encode({ request: ['request-password-reset', { email: 'mara@example.com' }] })
  const headers = {
    host: '203.0.113.9',
    cookie: `auth-token=${visitor.sessionToken}`,
    'x-csrf-token': visitor.csrfToken,
    'content-type': transitType,
  }
  const status = await new Promise((resolve) => {
    const options = { method: 'POST', headers }
    request(`${server.running.url}/data`, options, ({ statusCode }) => resolve(statusCode)).end(body)
  })
  expect(status).toBe(200)
  // The status says nothing of the link, so the mails themselves are read: exactly one leads to
  // the server's own address, and none names the claimed host.
  expect(
    mails(server.dataFolder).filter((mail) => mail.includes(`${server.running.url}/password_reset/`)),
  ).toHaveLength(1)
  expect(mails(server.dataFolder).join()).not.toContain('203.0.113.9')
})

test('nobody proves an address by inviting it', async () => {
  const attacker = await server.signUp('attacker@example.com')
  const pretender = await server.signUp('victim@example.com')
  const friend = await server.signUp('friend@example.com')
  const { scriptId } = await friend.newScript('For the victim only')
  const recipients = [{ email: 'victim@example.com' }]
  await friend.request('send-invitations', { scriptId, role: 'author', recipients })

  const own = await attacker.newScript()
  const sent = await attacker.request('send-invitations', { scriptId: own.scriptId, role: 'author', recipients })
  // The answer to the sender contains the invitation with its token. Holding that token therefore
  // doesn't show that somebody can read the mail of the invited address, and accepting it mustn't
  // open the friend's invitation to the same address.
  const [, invitation] = sent.queryResults!.find(([[branch]]) => branch === 'invitations')!
  await pretender.request('accept-invitation', { token: (invitation as Invitation).token })
  expect(await pretender.query<{ invitationIds: Id[] }>('desk')).toMatchObject({ invitationIds: [] })
})

test('addresses are told to people who work together, and to nobody who asks', async () => {
  const mara = await server.signUp('mara@example.com')
  const jonas = await server.signUp('jonas@example.com')
  const { scriptId } = await mara.newScript()
  const recipients = [{ accountId: jonas.accountId }]
  const ask = () => mara.request('send-invitations', { scriptId, role: 'author', recipients })
  // Answers as if there were no such account, so asking with an id doesn't tell whether somebody
  // has it.
  await expect(ask()).rejects.toMatchObject(refusal('not-found'))
  expect((await mara.query<PublicAccount>('accounts', jonas.accountId)).email).toBeUndefined()
  // One script in common is enough for the address to be shown, even with the role that may only
  // read.
  await invite(mara, { scriptId }, jonas, 'readonly')
  expect((await mara.query<PublicAccount>('accounts', jonas.accountId)).email).toBe('jonas@example.com')
})

test('a copy is shared with people who have the script; only its admins bring others in', async () => {
  const mara = await server.signUp('mara@example.com')
  const [jonas, outsider] = await Promise.all(['jonas@example.com', 'outsider@example.com'].map(server.signUp))
  const { scriptId, draftId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas!, 'author')
  // `id` can be given so that a copy can be asked for under an id that is already taken.
  const share = (client: TestClient, invitees: Id[], id = newId()) =>
    client.request('create-branch-copy', {
      id,
      draftId,
      name: 'Copy',
      invitees,
      everyone: false,
      leaveMyselfOut: false,
      includeComments: false,
      markChanges: false,
      boardView: false,
    })
  await expect(share(jonas!, [outsider!.accountId])).rejects.toMatchObject(refusal('forbidden'))
  await expect(share(mara, [newId()])).rejects.toMatchObject(refusal('forbidden'))
  const { draftId: copyId } = await share(jonas!, [])
  // The id belongs to the copy that Jonas has just made; it is neither replaced nor made a second
  // time.
  await expect(share(mara, [], copyId)).rejects.toMatchObject(refusal('not-found'))
  const openTo = (client: TestClient, copy: Id) =>
    client.request('send-invitations', { draftId: copy, role: 'readonly', link: {} })
  // Having made the copy isn't enough: Jonas is an author of the script, and a link would bring in
  // others. Mara, whose script it is, may open her own copy in the next line.
  await expect(openTo(jonas!, copyId)).rejects.toMatchObject(refusal('forbidden'))
  await openTo(mara, (await share(mara, [])).draftId)
})

/** A PNG without checksums, which nobody here reads. */
function png(width: number, height: number, unpacked: number): File {
  // A chunk is the length of its data, its type, the data and four bytes for a checksum, which
  // stay zero here.
  const chunk = (type: string, data: Buffer) => {
    const length = Buffer.alloc(4)
    length.writeUInt32BE(data.length)
    return Buffer.concat([length, Buffer.from(type), data, Buffer.alloc(4)])
  }
  // The header says 8 bits for each channel and, with colour type 6, four channels. A row thus
  // takes one byte for its filter and four for each pixel. `unpacked` is independent of this, so a
  // file can claim one size and contain another.
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  head.set([8, 6], 8)
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
  const content = [signature, chunk('IHDR', head), chunk('IDAT', deflateSync(Buffer.alloc(unpacked)))]
  return new File([new Uint8Array(Buffer.concat(content))], 'picture.png')
}

test('a picture is what it says to be, so that printing it can neither fail nor fill the memory', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  const upload = (file: File) => mara.request('upload-image', { scriptId, purpose: 'paragraph' }, file)
  // Ten rows of 1 + 10 × 4 bytes make 410, just what the header promises.
  expect(await upload(png(10, 10, 410))).toMatchObject({ imageSize: [10, 10] })
  // The first unpacks to far more than 410 bytes, the second to fewer, and the third claims a size
  // that would need over 14 billion bytes.
  for (const file of [png(10, 10, 5_000_000), png(10, 10, 100), png(60_000, 60_000, 1000)]) {
    await expect(upload(file)).rejects.toMatchObject(refusal('unsupported-type'))
  }
})

test('a photo that was taken away is gone', async () => {
  const mara = await server.signUp('mara@example.com')
  await unlock(mara)
  const bytes = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  )
  // The name sent along points two folders up, yet the photo is found below under the account's id
  // and the key that the server tells.
  await mara.request('set-profile-image', {}, new File([new Uint8Array(bytes)], '../../photo.png'))
  const { image } = await mara.query<Account>('current-account')
  // Keeps the key from before the removal, so the second call asks for the very same address.
  const photo = () => mara.fetch(`/images/profiles/${mara.accountId}/${image}`)
  expect((await photo()).status).toBe(200)
  await mara.request('set-profile-image', { remove: true })
  expect((await photo()).status).toBe(404)
})

/**
 * `fields` come last and replace what is in order, so each case below has one broken thing in an
 * otherwise good paragraph.
 */
const paragraph = (fields: object) => ({ id: newId(), kind: 'action', content: { text: 'x' }, ...fields })
const brokenParagraphs: [what: string, fields: object][] = [
  ['a kind that all objects share', { kind: 'constructor' }],
  ['a kind that is a number', { kind: 5 }],
  ['people who are a number', { assignees: 5 }],
  ['a number of a billion signs', { sceneNumber: { number: 1, digits: 1e9 } }],
  ['a picture without a size', { kind: 'image', imageKey: 'x.png', imageSize: 5 }],
  ['a reference to what all objects share', { references: { constructor: true } }],
  ['a link that is a number', { content: { text: 'x', ranges: [{ start: 0, end: 1, attrs: { link: 5 } }] } }],
]

// Tries each broken paragraph on three ways into a document: inserted, set on a paragraph that
// exists, and brought along with a new script. A check on only one of them would leave the others
// open.
test.each(brokenParagraphs)('nobody makes a script unusable for the others: %s', async (_, fields) => {
  const mara = await server.signUp('mara@example.com')
  const { draftId } = await mara.newScript()
  const { document, versionId: baseId } = await mara.query<Draft>('drafts', draftId)
  const [first = ''] = document.order
  const broken = paragraph(fields)
  const apply = (...op: [string, object]) =>
    mara.post('/data', { request: ['apply-ops', { topic: ['drafts', draftId], baseId, ops: [op] }] })
  const insert = (added: object) => apply('insert-paragraphs-after', { after: first, paragraphs: [added] })
  await expect(insert(broken)).rejects.toMatchObject(refusal('bad-request'))
  await expect(apply('set-fields', { id: first, old: {}, new: fields })).rejects.toMatchObject(refusal('bad-request'))
  // The same insertion with a good paragraph passes, so the refusals came from `fields` and not
  // from `after` or `baseId`.
  await insert(paragraph({}))
  const whole = { order: [broken.id], paragraphs: { [broken.id]: broken } }
  const made = mara.post('/scripts', { edition: 'velmorapro', meta: {}, document: whole })
  await expect(made).rejects.toMatchObject(refusal('bad-request'))
})

test('a file whose name ends like what all objects share is refused as any other', async () => {
  const mara = await server.signUp('mara@example.com')
  // A reader looked up by the ending in a plain object would find the function `constructor` here
  // instead of nothing.
  const sent = mara.request('read-import', { edition: 'velmorapro' }, new File(['Hello.'], 'x.constructor'))
  await expect(sent).rejects.toMatchObject(refusal('unsupported-type'))
})

test('a title page shows no picture of a script that its author can’t see', async () => {
  const [mara, jonas] = await Promise.all(['mara@example.com', 'jonas@example.com'].map(server.signUp))
  const { scriptId } = await mara!.newScript()
  const { imageKey } = await mara!.request('upload-image', { scriptId, purpose: 'paragraph' }, png(10, 10, 410))
  const show = async (client: TestClient) => {
    const { draftId } = await client.newScript()
    const changes: [string[], unknown][] = [[['titlePage'], { image: { scriptId, imageKey } }]]
    return client.request('update-draft-settings', { draftId, changes })
  }
  // Jonas names the right script and the right key, and still hears only that there is no such
  // picture. Mara may use it in another script of hers.
  await expect(show(jonas!)).rejects.toMatchObject(refusal('not-found'))
  await show(mara!)
})

test('what is read together is never more than everybody can wait for', async () => {
  const mara = await server.signUp('mara@example.com')
  // At 900,000 characters each, two fit and a third doesn't, so the room lies between 1.8 and 2.7
  // million.
  const [meta, full] = [{ text: 'x'.repeat(900_000) }, refusal('invalid')]
  const keep = (id: Id) => mara.request('create-template', { id, name: 'Long', kind: 'notes', meta })
  const [first, second, third] = [newId(), newId(), newId()]
  await keep(first)
  await keep(second)
  await expect(keep(third)).rejects.toMatchObject(full)
  await mara.request('archive-template', { templateId: first })
  await keep(third)
  // Archiving the first made room for the third. Bringing the first back under its old id would
  // make three again, so it is refused as well.
  await expect(keep(first)).rejects.toMatchObject(full)
  // A short one still fits beside the two long ones: size counts here, not the number of
  // templates.
  await mara.request('create-template', { name: 'Short', kind: 'notes' })

  // Puts the same text into a new script each time, so the limit reached below is on the scripts
  // of one person together, not on a single one.
  const describe = async () => {
    const { scriptId } = await mara.newScript()
    return mara.request('update-script', { scriptId, changes: [[['settings', 'noteCategories', 'x'], meta]] })
  }
  await describe()
  await describe()
  await expect(describe()).rejects.toMatchObject(full)
})

test('an address with a broken "%" sign leads nowhere, as any other that nobody has', async () => {
  const mara = await server.signUp('mara@example.com')
  // `decodeURIComponent` throws on a lone `%` and on `%E0%A4%A`, which breaks off within a
  // character. If that went uncaught, the answer would be a failure instead of 404.
  for (const path of ['/exports/%/x.pdf', '/attachments/%/x/%E0%A4%A', '/distro/%'])
    expect((await mara.fetch(path)).status, path).toBe(404)
})

test('many marks are one message only where they are short', () => {
  const marks = (count: number, retain: number): ParagraphOp[] => [
    [
      'change-content',
      { id: 'x', textOps: Array.from({ length: count }, () => ({ pos: 0, retain, attrs: { b: true } })) },
    ],
  ]
  // Neither count nor length decides alone: 1500 marks over 1000 characters come to 1.5 million
  // and one mark over a million is fine, but 1500 over 100,000 come to 150 million.
  expect([marks(1500, 1000), marks(1, 1e6), marks(1500, 1e5)].map((ops) => matches(paragraphOps, ops))).toEqual([
    true,
    true,
    false,
  ])
})
