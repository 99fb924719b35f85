import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import { applyOps, type Batches, type ParagraphOp } from '#domain/operations'
import type { Draft, Id, Invitation, OpsMessage, Topic } from '#protocol'
import { showLogFrom } from '../log'
import { type RunningServer, startServer } from '../main'
import { Refused, TestClient } from '../testing/client'

// Refusals are what is tried here, so they are no news.
showLogFrom('error')

let dataFolder: string
let server: RunningServer
let mara: TestClient
let topic: Topic
let first: Id

const folders: string[] = []
function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-sync-'))
  folders.push(folder)
  return folder
}

beforeEach(async () => {
  dataFolder = newFolder()
  server = await startServer({ dataFolder })
  mara = await new TestClient(server.url).signUp('mara@example.com')
  topic = ['drafts', (await mara.newScript()).draftId]
  await mara.connect()
  first = (await open(mara)).document.order[0]!
})

afterEach(async () => {
  await server.close()
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true })
})

async function open(client: TestClient): Promise<Draft> {
  const { data } = await client.send('open-draft', { topic, requestId: newId() })
  return data[0]![1] as Draft
}

async function enter(client: TestClient): Promise<{ document: Document; version: number }> {
  const { document, versionId } = await open(client)
  await client.send('resume-topic', { topic, baseId: versionId })
  return { document, version: versionId }
}

const typing = (pos: number, insert: string): ParagraphOp => [
  'change-content',
  { id: first, textOps: [{ pos, insert }] },
]
const message = (baseId: number, ...ops: ParagraphOp[]): OpsMessage => ({ id: newId(), topic, baseId, ops: [ops] })
const applied = (document: Document, ops: Batches) => ops.reduce(applyOps, { document }).document
const textOf = ({ paragraphs }: Document) => paragraphs[first]?.content?.text

async function invite(email: string, role: 'author' | 'readonly'): Promise<TestClient> {
  const guest = await new TestClient(server.url).signUp(email)
  const { queryResults } = await mara.request('send-invitations', { draftId: topic[1]!, role, link: {} })
  const [, invitation] = queryResults!.find(([[branch]]) => branch === 'invitations')!
  await guest.request('accept-invitation', { token: (invitation as Invitation).token })
  await guest.connect()
  return guest
}

/** Who is there, as soon as they are so many. */
async function present(count: number): Promise<string[]> {
  const { participants } = await mara.nextPush('participants')
  return participants.length === count ? participants.map(({ accountId }) => accountId) : present(count)
}

describe('two writers in one draft', () => {
  test('get each other’s work, rewritten to fit their own', async () => {
    const jonas = await invite('jonas@example.com', 'author')
    const [hers, his] = [await enter(mara), await enter(jonas)]
    const [herOp, hisOp] = [typing(0, 'EXT.'), typing(0, 'Hello')]

    const herAck = await mara.send('ops-message', message(hers.version, herOp))
    expect(herAck.ops).toEqual([])
    const hisAck = await jonas.send('ops-message', message(his.version, hisOp))

    const pushed = await mara.nextPush('remote-ops-message')
    expect(pushed).toMatchObject({ baseId: herAck.newBaseId, newBaseId: hisAck.newBaseId, sender: jonas.accountId })
    const herDocument = applied(applied(hers.document, [[herOp]]), pushed.ops)
    const hisDocument = applied(applied(his.document, [[hisOp]]), hisAck.ops)
    expect(herDocument).toEqual(hisDocument)
    expect((await open(jonas)).document).toEqual(hisDocument)
    expect(textOf(hisDocument)).toBe('HelloEXT.')
  })

  test('keep what one of them writes where the other removes it', async () => {
    const jonas = await invite('jonas@example.com', 'author')
    const [hers, his] = [await enter(mara), await enter(jonas)]
    await mara.send('ops-message', message(hers.version, typing(0, 'EXT.')))
    const removal: ParagraphOp = ['remove-paragraphs-after', { paragraphs: [his.document.paragraphs[first]!] }]
    const hisMessage = message(his.version, removal)
    const hisAck = await jonas.send('ops-message', hisMessage)

    // For her nothing happens: her caret stays where it is.
    expect((await mara.nextPush('remote-ops-message')).ops).toEqual([])
    const { document } = await open(mara)
    expect([document.order, textOf(document)]).toEqual([[first], 'EXT.'])
    expect(applied(applied(his.document, [[removal]]), hisAck.ops)).toEqual(document)
    expect((await jonas.send('ops-message', { ...hisMessage, resend: true })).ops).toEqual(hisAck.ops)
  })

  test('have each answer before they hear of what came after it, however many write', async () => {
    const guests = ['jonas', 'ida', 'sam'].map((name) => invite(`${name}@example.com`, 'author'))
    const people = [mara, ...(await Promise.all(guests))]
    const { version } = await enter(mara)
    for (const guest of people.slice(1)) await enter(guest)
    for (let count = 0; count < 10; count++)
      await Promise.all(people.map((person) => person.send('ops-message', message(version, typing(0, 'x')))))
    for (const { versions } of people) expect(versions).toEqual(versions.toSorted((a, b) => a - b))
  })

  test('see who is there, and where the other one is', async () => {
    const jonas = await invite('jonas@example.com', 'readonly')
    const { version: baseId } = await enter(mara)
    await enter(jonas)
    expect(await present(2)).toEqual([mara.accountId, jonas.accountId])
    const selection = { paragraphId: first, field: 'content', orderPath: ['document', 'order'], offset: 3, length: 0 }
    await mara.send('ops-message', message(baseId, typing(0, 'EXT. ROOM')))
    await jonas.send('selection-broadcast', { topic, selection, baseId })
    const now = { ...selection, offset: 12 }
    expect(await mara.nextPush('remote-selection-received')).toEqual({
      topic,
      accountId: jonas.accountId,
      selection: now,
    })
    await jonas.disconnect()
    expect(await present(1)).toEqual([mara.accountId])
  })

  test('are seen behind what they have written, also when where they began is told after it', async () => {
    const jonas = await invite('jonas@example.com', 'readonly')
    const { version: baseId } = await enter(mara)
    await enter(jonas)
    const selection = { paragraphId: first, field: 'content', orderPath: ['document', 'order'], offset: 0, length: 0 }
    await mara.send('ops-message', message(baseId, typing(0, 'EXT. ROOM')))
    await mara.send('selection-broadcast', { topic, selection, baseId })
    expect((await jonas.nextPush('remote-selection-received')).selection).toEqual({ ...selection, offset: 9 })
  })

  test('show whoever comes later where they are, though they have only written since', async () => {
    const [jonas, ida] = [await invite('jonas@example.com', 'readonly'), await invite('ida@example.com', 'readonly')]
    const { version: baseId } = await enter(mara)
    await enter(jonas)
    const selection = { paragraphId: first, field: 'content', orderPath: ['document', 'order'], offset: 0, length: 0 }
    for (const person of [jonas, mara]) await person.send('selection-broadcast', { topic, selection, baseId })
    const { newBaseId } = await mara.send('ops-message', message(baseId, typing(0, 'EXT. ROOM')))
    await jonas.send('selection-broadcast', { topic, selection: { ...selection, offset: 4 }, baseId: newBaseId })
    await mara.send('ops-message', message(newBaseId, typing(0, 'INT./')))
    await enter(ida)
    const told = [await ida.nextPush('remote-selection-received'), await ida.nextPush('remote-selection-received')]
    expect(told.map((push) => [push.accountId, push.selection.offset])).toEqual([
      [mara.accountId, 5],
      [jonas.accountId, 9],
    ])
  })

  test('meet in a review without getting changes there; strangers stay out of it', async () => {
    const jonas = await invite('jonas@example.com', 'readonly')
    const review: Topic = ['reviews', newId(), topic[1]!]
    const { version } = await enter(mara)
    await mara.send('ops-message', message(version, typing(0, 'EXT.')))
    await mara.send('resume-topic', { topic: review, baseId: version })
    const joined = await jonas.send('resume-topic', { topic: review, baseId: version })
    expect(joined).toMatchObject({ topic: review, ops: [], baseId: version, newBaseId: version })
    expect(joined.participants).toHaveLength(2)
    const stranger = await new TestClient(server.url).signUp('stranger@example.com')
    await stranger.connect()
    await expect(stranger.send('resume-topic', { topic: review, baseId: version })).rejects.toThrow('not-found')
  })
})

describe('a message', () => {
  test('that is sent again after its answer was lost changes nothing, and brings what came later', async () => {
    const jonas = await invite('jonas@example.com', 'author')
    const { version, document } = await enter(mara)
    await enter(jonas)
    await jonas.send('ops-message', message(version, typing(0, 'before ')))
    const lost = message(version, typing(0, 'mine '))
    const { newBaseId } = await mara.send('ops-message', lost)
    await mara.disconnect()
    await jonas.send('ops-message', message(newBaseId, typing(0, 'after ')))

    await mara.connect()
    const answer = await mara.send('ops-message', { ...lost, resend: true })
    expect(answer.joined).toBe(true)
    expect(applied(applied(document, lost.ops), answer.ops)).toEqual((await open(jonas)).document)
    mara.pushes.length = 0
    await jonas.send('ops-message', message(answer.newBaseId, typing(0, '!')))
    expect(await mara.nextPush('remote-ops-message')).toMatchObject({ baseId: answer.newBaseId })
  })

  test('survives the death of the server as soon as it is acknowledged', async () => {
    const { version } = await enter(mara)
    const kept = message(version, typing(0, 'INT. LAMP ROOM'))
    await mara.send('ops-message', kept)
    // The files as they lie there when the process is killed now.
    const afterDeath = newFolder()
    cpSync(dataFolder, afterDeath, { recursive: true })

    const next = await startServer({ dataFolder: afterDeath })
    const again = await new TestClient(next.url).logIn('mara@example.com')
    await again.connect()
    expect(textOf((await open(again)).document)).toBe('INT. LAMP ROOM')
    const answer = await again.send('ops-message', { ...kept, resend: true })
    expect(answer).toMatchObject({ ops: [], joined: true })
    expect(textOf((await open(again)).document)).toBe('INT. LAMP ROOM')
    await again.disconnect()
    await next.close()
  })

  test.each<[string, string, () => ParagraphOp[]]>([
    [
      'puts a paragraph there twice',
      'invalid',
      () => [['insert-paragraphs-after', { paragraphs: [{ id: first, kind: 'action' }] }]],
    ],
    [
      'names a paragraph that never was',
      'invalid',
      () => [typing(0, 'a'), ['set-fields', { id: newId(), old: {}, new: { color: 'red' } }]],
    ],
    ['has an unknown kind', 'bad-request', () => [['explode', {}] as unknown as ParagraphOp]],
    [
      'would make text something else',
      'bad-request',
      () => [['set-fields', { id: first, old: {}, new: { content: 7 } }]],
    ],
  ])('that %s is refused whole', async (_, code, ops) => {
    const { version, document } = await enter(mara)
    await expect(mara.send('ops-message', message(version, ...ops()))).rejects.toMatchObject({ body: { code } })
    expect(await open(mara)).toMatchObject({ versionId: version, document })
  })

  test('on a version that this draft never had is outdated', async () => {
    await enter(mara)
    await expect(mara.send('ops-message', message(1_000_000, typing(0, 'a')))).rejects.toMatchObject({
      body: { code: 'outdated' },
    })
  })
})

test('a line that drops again and again leaves no copies of the script; whoever leaves it does', async () => {
  const snapshots = async () => Object.keys((await mara.query<{ byId: object }>('draft-snapshots', topic[1]!)).byId)
  for (const letter of 'abc') {
    const { version } = await enter(mara)
    await mara.send('ops-message', message(version, typing(0, letter)))
    await mara.disconnect()
    await mara.connect()
  }
  expect(await snapshots()).toHaveLength(1)
  await enter(mara)
  await mara.send('leave-topic', { topic })
  expect(await snapshots()).toHaveLength(2)

  const { version } = await enter(mara)
  const { newBaseId } = await mara.send('ops-message', message(version, typing(0, 'x')))
  const takenBack = ['change-content', { id: first, textOps: [{ pos: 0, delete: 'x' }] }] as const
  await mara.send('ops-message', message(newBaseId, takenBack))
  await mara.send('leave-topic', { topic })
  expect(await snapshots()).toHaveLength(2)
})

describe('rights', () => {
  test('whoever has a share in one draft learns of it, and of nothing else in the script', async () => {
    const jonas = await invite('jonas@example.com', 'author')
    const { data } = await jonas.send('open-draft', { topic, requestId: newId() })
    const records = (branch: string) => data.flatMap(([[kind], value]) => (kind === branch ? [value] : []))
    expect(records('memberships')).toMatchObject([{ accountId: jonas.accountId, role: 'author', draftId: topic[1] }])
    expect(records('scripts')).toMatchObject([{ accessScope: 'draft', draftIds: [topic[1]], membershipIds: [] }])
  })

  test('readers read, strangers see nothing, and whoever loses the right loses the draft', async () => {
    const reader = await invite('reader@example.com', 'readonly')
    const stranger = await new TestClient(server.url).signUp('stranger@example.com')
    await stranger.connect()
    const { version } = await enter(reader)
    const refused = (code: string) => expect.objectContaining({ body: expect.objectContaining({ code }) })
    await expect(reader.send('ops-message', message(version, typing(0, 'a')))).rejects.toEqual(refused('forbidden'))
    await expect(open(stranger)).rejects.toEqual(refused('not-found'))
    await expect(stranger.send('watch-topic', { topic })).rejects.toBeInstanceOf(Refused)

    const { membershipIds } = await mara.query<{ membershipIds: Id[] }>('members', { draftId: topic[1]! })
    await mara.request('revoke-membership', { membershipId: membershipIds.at(-1)! })
    await expect(open(reader)).rejects.toEqual(refused('not-found'))
    await mara.send('ops-message', message(version, typing(0, 'secret')))
    expect(reader.pushes.map(([name]) => name)).not.toContain('remote-ops-message')
  })
})

test('an archived draft opens for nobody, and whoever still writes to it is sent to the desk', async () => {
  const { version } = await enter(mara)
  const { scriptId } = await open(mara)
  await mara.request('set-script-archived', { scriptId, archived: true })
  const refused = expect.objectContaining({ body: expect.objectContaining({ code: 'forbidden', topic: ['desk'] }) })
  await expect(open(mara)).rejects.toEqual(refused)
  await expect(mara.send('resume-topic', { topic, baseId: version })).rejects.toEqual(refused)
  await expect(mara.send('ops-message', message(version, typing(0, 'a')))).rejects.toEqual(refused)
  await mara.request('set-script-archived', { scriptId, archived: false })
  await expect(open(mara)).resolves.toMatchObject({ versionId: version })
})

test('many writers at once all end with the same document', async () => {
  const others = await Promise.all(['a', 'b', 'c', 'd'].map((name) => invite(`${name}@example.com`, 'author')))
  const write = async (client: TestClient, letter: string) => {
    let { document, version } = await enter(client)
    for (let sent = 0; sent < 50; sent++) {
      const op = typing(sent % 3, letter)
      const { ops, newBaseId } = await client.send('ops-message', message(version, op))
      document = applied(document, [[op], ...ops])
      version = newBaseId
    }
    return async () => applied(document, (await client.send('resume-topic', { topic, baseId: version })).ops)
  }
  const finish = await Promise.all([mara, ...others].map((client, index) => write(client, 'vwxyz'[index]!)))
  const documents = await Promise.all(finish.map((catchUp) => catchUp()))
  const { document } = await open(mara)
  expect(textOf(document)).toHaveLength(250)
  for (const one of documents) expect(one).toEqual(document)
})
