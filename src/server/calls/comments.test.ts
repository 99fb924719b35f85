/*
 * Runs the comment calls end to end against one real server on a throwaway data folder, with a
 * cast of accounts who hold different rights to the same draft. The tests write through client
 * requests and read back through `seen`, so they check what an account gets and not how it is
 * stored. Server, people and draft are shared and not reset between tests, so comments pile up,
 * and a test looks for the ids it made itself. The test that uses up one account's room stands
 * last, since `comment` could hardly write anything long after it.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Comment, DataAnswer, Draft, NewComment, Notification } from '#protocol'
import { type RunningServer, startServer } from '../main'
import type { TestClient } from '../testing/client'
import { gather, invite, type People, type Works } from '../testing/people'

let folder: string
let running: RunningServer
let world: People & Works

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-comments-'))
  running = await startServer({ dataFolder: folder })
  world = await gather(running.url)
}, 60_000)

afterAll(async () => {
  // The server is closed before its folder goes, so that it isn't still at work on files that are
  // being removed.
  await running.close()
  rmSync(folder, { recursive: true })
})

/**
 * `fields` is spread last and so wins over the defaults. Each call makes a new id unless one is
 * passed, which is how a test sends the same comment twice.
 */
const write = (client: TestClient, fields: Partial<NewComment> = {}) =>
  client.request('create-draft-comment', {
    id: newId(),
    topic: ['drafts', world.draftId],
    content: { text: 'Does she look up?' },
    visibility: 'public',
    ...fields,
  })

/** The comments that an account gets, by id. */
async function seen(client: TestClient): Promise<Map<string, Comment>> {
  const answer = await client.post<DataAnswer>('/data', { query: ['draft-comments', ['drafts', world.draftId]] })
  // Records come as pairs of a path and a value. The same answer can carry tags under
  // `commentTags`, so only paths that begin with `comments` are kept.
  const comments = answer.queryResults!.filter(([[branch]]) => branch === 'comments')
  return new Map(comments.map(([[, id], comment]) => [id!, comment as Comment]))
}

test('a comment sent twice is there once, under its author, and new to all others', async () => {
  const { author, comment, readonly } = world
  const id = newId()
  for (let i = 0; i < 2; i++) await write(comment, { id })
  expect((await seen(comment)).get(id)).toMatchObject({ author: comment.accountId })
  expect((await seen(comment)).get(id)!.unread).toBeUndefined()
  expect((await seen(readonly)).get(id)!.unread).toBe(true)
  // The id is already that of somebody else's comment, so the author is told it isn't found, and
  // neither takes it over nor gets a second one.
  await expect(write(author, { id })).rejects.toMatchObject({ body: { code: 'not-found' } })

  await readonly.request('mark-comments-read', { commentIds: [id] })
  expect((await seen(readonly)).get(id)!.unread).toBeUndefined()
  // Unread marks are kept per account: `readonly` has cleared its own, and the author's must still
  // stand.
  expect((await seen(author)).get(id)!.unread).toBe(true)
})

test('a private thread is its author’s alone, also for those who had it on their screens', async () => {
  const { author, comment } = world
  const { commentId } = await write(comment)
  // The author has to be connected before the change, since the news of it comes as a push.
  await author.connect()
  await comment.request('set-comment-visibility', { commentId, visibility: 'private' })
  const { queryResults } = await author.nextPush('records-changed')
  // A path with an undefined value is how a page learns that a record is gone for it.
  expect(queryResults).toContainEqual([['comments', commentId], undefined, expect.any(Number)])
  expect((await seen(author)).has(commentId)).toBe(false)
  expect((await seen(comment)).has(commentId)).toBe(true)
  // A hidden thread must answer just as one that doesn't exist, so both attempts below expect the
  // same code.
  const unseen = { body: { code: 'not-found' } }
  await expect(write(author, { parentId: commentId })).rejects.toMatchObject(unseen)
  await expect(author.request('set-comment-resolved', { commentId, resolved: true })).rejects.toMatchObject(unseen)

  /** What stands on the other one's page. */
  const records = () =>
    author.pushes.flatMap(([name, params]) => (name === 'records-changed' ? (params.queryResults ?? []) : []))
  // A later push of the same path replaces the earlier one in the map, which leaves the last value
  // told. The paths are joined to text because arrays as map keys would be compared by identity.
  const latest = () => new Map(records().map(([path, value]) => [path.join(' '), value]))
  // Withdrawn notifications have an undefined value in `latest`, and the optional chaining leaves
  // them out of the count.
  const quotes = () =>
    [...latest().values()].filter((value) => (value as Notification | undefined)?.payload?.commentId === commentId)
  await comment.request('set-comment-visibility', { commentId, visibility: 'public' })
  await expect.poll(() => latest().get(`comments ${commentId}`)).toMatchObject({ visibility: 'public' })
  // The notification must have come before the thread is hidden again. Otherwise the empty list
  // expected at the end would be there from the start and prove nothing.
  await expect.poll(quotes).toHaveLength(1)
  await comment.request('set-comment-visibility', { commentId, visibility: 'private' })
  await expect.poll(quotes).toEqual([])
  await author.disconnect()
})

test('what somebody added to a private thread is there for all once the thread is', async () => {
  const { author, comment } = world
  const { commentId } = await write(comment, { visibility: 'private' })
  // The reply is sent with the default `public` under a private thread, and it has to come along
  // when the whole thread is shown.
  const reply = await write(comment, { parentId: commentId })
  await comment.request('set-comment-visibility', { commentId, visibility: 'public' })
  expect((await seen(author)).has(reply.commentId)).toBe(true)
})

test('nobody takes from others what they answered by making the thread their own', async () => {
  const { author, comment } = world
  const { commentId } = await write(comment)
  const reply = await write(author, { parentId: commentId })
  // The request isn't awaited here, so that its refusal reaches `expect` instead of ending the
  // test.
  const hidden = comment.request('set-comment-visibility', { commentId, visibility: 'private' })
  await expect(hidden).rejects.toMatchObject({ body: { code: 'invalid' } })
  expect((await seen(author)).has(reply.commentId)).toBe(true)
})

test('two who resolve a thread at once leave it resolved', async () => {
  const { author, comment } = world
  const { commentId } = await write(comment)
  // Both ask for a state and not for a switch. Whoever comes second finds the thread resolved
  // already; if the call toggled, the second would open it again.
  await Promise.all([author, comment].map((who) => who.request('set-comment-resolved', { commentId, resolved: true })))
  expect((await seen(author)).get(commentId)!.resolvedAt).toBeGreaterThan(0)
})

test('only people who can open the draft are called to it', async () => {
  const { author, comment, stranger } = world
  const mention = (accountId: string, start: number) => ({ start, end: start + 1, attrs: { mention: accountId } })
  // In `@ @` the signs stand at 0 and 2, so the ranges are 0 to 1 and 2 to 3. The stranger's
  // mention is dropped without the comment being refused.
  const ranges = [mention(author.accountId, 0), mention(stranger.accountId, 2)]
  const { commentId } = await write(comment, { content: { text: '@ @', ranges } })
  expect((await seen(comment)).get(commentId)!.mentions).toEqual(new Set([author.accountId]))
})

test('a deleted comment leaves its replies, and nothing of what it said', async () => {
  const { author, comment } = world
  const { commentId } = await write(comment, { content: { text: 'I was wrong here' } })
  const { commentId: replyId } = await write(author, { parentId: commentId })
  await comment.request('delete-comment', { commentId })
  const left = await seen(author)
  // The emptied record stays, so that the reply's `parentId` still leads to something.
  expect(left.get(commentId)).toMatchObject({ deleted: true, content: { text: '' } })
  expect(left.get(replyId)).toMatchObject({ parentId: commentId })

  // The others go on without it, and come to an end.
  await write(author, { parentId: commentId })
  await author.request('set-comment-resolved', { commentId, resolved: true })
  expect((await seen(comment)).get(commentId)!.resolvedAt).toBeGreaterThan(0)
  // These are functions, so that each request starts when its turn comes. Started together, the
  // second could be refused while nobody is waiting for it yet.
  for (const change of [
    () => comment.request('edit-comment', { commentId, content: { text: 'Or not' } }),
    () => author.request('add-comment-reaction', { commentId, reaction: '👍', on: true }),
  ])
    await expect(change()).rejects.toMatchObject({ body: { code: 'not-found' } })
})

test('a copy shows what is said about the main draft to those who have that, but not its chats', async () => {
  const { owner, author, draftOnly, draftId } = world
  const { commentId } = await write(author)
  await write(author, { chat: true, info: { chat: true } })
  const asked = { draftId, name: 'Try', invitees: [], everyone: true, leaveMyselfOut: false, markChanges: false }
  const { draftId: copyId } = await owner.request('create-branch-copy', {
    ...asked,
    includeComments: true,
    boardView: false,
  })
  // This invitation is to the copy only, and it mustn't open what was said about the main draft.
  await invite(owner, { draftId: copyId }, draftOnly, 'author')
  const inCopy = async (client: TestClient) => {
    const { ids } = await client.query<{ ids: string[] }>('draft-comments', ['drafts', copyId])
    return ids
  }
  expect(await inCopy(author)).toContain(commentId)
  expect((await inCopy(author)).filter((id) => id.startsWith('chat-'))).toEqual([])
  expect(await inCopy(draftOnly)).toEqual([])
})

test('where the commented text went is known to whoever opens the draft later', async () => {
  const { owner, draftId } = world
  const { document, versionId: baseId } = await owner.query<Draft>('drafts', draftId)
  const paragraph = document.paragraphs[document.order[0]!]!
  const text = paragraph.content?.text ?? ''
  // Moves are answered only for paragraphs that some comment is about, so the paragraph needs this
  // comment before its text is split.
  await write(owner, { info: { paragraphs: [{ id: paragraph.id, content: { text } }] } })
  const second = { ...paragraph, id: newId(), content: { text: 'cut off' } }
  await owner.connect()
  // The first step adds `cut off` at the end, and the second cuts it from that same position into
  // a new paragraph. The first paragraph ends with the text it had, and the move is what remains
  // to be known.
  await owner.send('apply-ops', {
    topic: ['drafts', draftId],
    baseId,
    ops: [
      ['change-content', { id: paragraph.id, textOps: [{ pos: text.length, insert: 'cut off' }] }],
      ['split', { id: paragraph.id, cutOps: [{ pos: text.length, delete: 'cut off' }], secondParagraph: second }],
    ],
  })
  const { textMoves } = await owner.query<{ textMoves: unknown }>('draft-comments', ['drafts', draftId])
  expect(textMoves).toEqual([[paragraph.id, second.id]])
})

test('whoever fills the room for comments keeps nobody else out of it', async () => {
  const { comment, author } = world
  const long = [{ id: newId(), content: { text: 'x'.repeat(480_000) } }]
  const say = (client: TestClient, visibility: 'public' | 'private' = 'public') =>
    write(client, { info: { paragraphs: long }, visibility })
  // The private comment and the five after it make six of 480,000 characters, 2,880,000 in all.
  // They fit, and a seventh doesn't.
  const said = [await say(comment, 'private')]
  for (let count = 1; count < 6; count++) said.push(await say(comment))
  const full = { body: { code: 'invalid', message: expect.stringContaining('Delete some first') } }
  await expect(say(comment)).rejects.toMatchObject(full)
  await say(author)
  // The private comment took up room like the others. Nobody answered it, so deleting it drops its
  // paragraphs too, and one more of the same size fits again.
  await comment.request('delete-comment', said[0]!)
  await say(comment)
})
