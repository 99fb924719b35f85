/*
 * Runs the news under the bell from end to end: one person acts through requests, and the test
 * reads what the other is then told. Each test makes its own two people and script, joined through
 * an invitation, so the owner starts with one piece of news about the joining and the invited
 * author with none. What is expected depends on which news share a subject, since an unseen one
 * gives way to the next.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Comment, Notification, NotificationLevels } from '#protocol'
import type { TestClient } from './testing/client'
import { invite, membershipOf } from './testing/people'
import { testServer } from './testing/server'

const server = testServer()

/**
 * Reduces each notification to its kind and the first text it has: the comment, else the reaction,
 * else the script's title. Rows already seen are kept.
 */
async function told(client: TestClient): Promise<string[]> {
  const { queryResults = [] } = await client.post<{ queryResults: [string[], Notification][] }>('/data', {
    query: ['notifications'],
  })
  return queryResults
    .filter(([[branch]]) => branch === 'notifications')
    .map(
      ([, { payload }]) =>
        `${payload.kind}: ${payload.data.commentText ?? payload.data.reaction ?? payload.data.scriptTitle}`,
    )
}

async function pair() {
  const [mara, jonas] = [await server.signUp(`${newId()}@example.com`), await server.signUp(`${newId()}@example.com`)]
  const { scriptId, draftId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas, 'author')
  const say = async (client: TestClient, text: string, more: Partial<Comment> = {}) => {
    // The mention covers the first character only, so a text that mentions somebody has to begin
    // with a placeholder such as `*`.
    const mention = more.mentions && { ranges: [{ start: 0, end: 1, attrs: { mention: [...more.mentions][0]! } }] }
    const comment = { id: newId(), topic: ['drafts', draftId], visibility: 'public', ...more } as const
    await client.request('create-draft-comment', { ...comment, content: { text, ...mention } })
    return comment.id
  }
  return { mara, jonas, scriptId, draftId, say }
}

test('one for each person and thing: the newest of a thread, the mention, nothing of one’s own or of what was taken back', async () => {
  const { mara, jonas, say } = await pair()
  const first = await say(mara, 'Too long?')
  // A reply has the subject of its thread, so it replaces the unseen news of the first comment.
  await say(mara, 'Or too short?', { parentId: first })
  expect(await told(jonas)).toEqual(['comment-new: Or too short?'])
  // Whoever is mentioned is left out of the thread's ordinary news, so this adds one entry and not
  // two.
  await say(mara, '*, look', { mentions: new Set([jonas.accountId]) })
  await say(mara, 'Mine alone', { visibility: 'private' })
  const gone = await say(mara, 'Never mind')
  await mara.request('delete-comment', { commentId: gone })
  expect(await told(jonas)).toEqual([
    expect.stringMatching(/^comment-mention: @.+, look$/),
    'comment-new: Or too short?',
  ])

  // On and off build the same subject from comment and reacting account, which is how the second
  // call finds what to withdraw.
  const react = (on: boolean) => jonas.request('add-comment-reaction', { commentId: first, reaction: '👍', on })
  await react(true)
  await react(false)
  expect(await told(mara)).toEqual([expect.stringMatching('collab-joined')])
})

test('a class that comes in is one piece of news', async () => {
  const { mara, scriptId } = await pair()
  // The pair's own joining is still unseen and carries no `more`; sam makes it 1 and ida 2, so
  // three arrivals read as one entry.
  for (const name of ['sam', 'ida'])
    await invite(mara, { scriptId }, await server.signUp(`${name}.${newId()}@example.com`), 'readonly')
  const { queryResults = [] } = await mara.post<{ queryResults: [string[], Notification][] }>('/data', {
    query: ['notifications'],
  })
  const news = queryResults.filter(([[branch]]) => branch === 'notifications')
  expect(news.map(([, { payload }]) => [payload.kind, payload.data.more])).toEqual([['collab-joined', 2]])
})

test('what was read beside the text is no news any more', async () => {
  const { mara, jonas, say } = await pair()
  const first = await say(mara, 'Too long?')
  await say(mara, 'Elsewhere')
  await jonas.request('mark-comments-read', { commentIds: [first] })
  const { queryResults = [] } = await jonas.post<{ queryResults: [string[], Notification][] }>('/data', {
    query: ['notifications'],
  })
  // Reading marks the row as seen and leaves it in the list, so the test has to filter by `seen`.
  const unseen = queryResults.filter(([[branch], { seen }]) => branch === 'notifications' && !seen)
  expect(unseen.map(([, { payload }]) => payload.data.commentText)).toEqual(['Elsewhere'])
})

test('levels hold for the script before they hold for all, and what was seen is seen in every window', async () => {
  const { mara, jonas, scriptId, say } = await pair()
  const set = (path: string[], levels: NotificationLevels) =>
    jonas.request('save-user-settings', { changes: [[['notifications', ...path], levels]] })
  // Levels are applied when news is written: what is dropped here doesn't turn up after the script
  // gets a milder level.
  await set(['levels'], { level: 'none' })
  await say(mara, 'Unheard')
  await set(['scripts', scriptId], { level: 'mentions-and-replies' })
  await say(mara, 'Nor this')
  // In a thread that jonas began, an answer concerns him in person and passes
  // `mentions-and-replies`; a new thread by mara doesn't.
  const own = await say(jonas, 'Shorter?')
  await say(mara, 'Yes', { parentId: own })
  expect(await told(jonas)).toEqual(['comment-new: Yes'])

  // The second window must be connected before the update, or it would miss the push.
  const elsewhere = jonas.window()
  await elsewhere.connect()
  const { ids } = await jonas.query<{ ids: string[] }>('notifications')
  await jonas.request('update-notifications', { ids, changes: { seen: true } })
  const { queryResults } = await elsewhere.nextPush('records-changed')
  expect(queryResults).toEqual([
    [['notifications', ids[0]], expect.objectContaining({ seen: true }), expect.any(Number)],
  ])
  // These ids belong to jonas, so the request from mara must leave his list as it was.
  await mara.request('update-notifications', { ids, changes: { archived: true } })
  expect(await told(jonas)).toHaveLength(1)
})

test('whoever is shut out reads from what, and nothing that is said later', async () => {
  const { mara, jonas, scriptId, say } = await pair()
  // The title was stored with the news, so it can still be read once the script is closed to him.
  await mara.request('revoke-membership', { membershipId: await membershipOf(mara, { scriptId }, jonas) })
  await say(mara, 'Just us now')
  expect(await told(jonas)).toEqual(['collab-revoked: Lighthouse'])
})

test('a hidden copy says for whom it is hidden, and those hear of it when it is published', async () => {
  const { mara, jonas, draftId } = await pair()
  const choice = {
    everyone: false,
    leaveMyselfOut: false,
    includeComments: false,
    markChanges: false,
    boardView: false,
  }
  // With `everyone` false and nobody invited, jonas is the one person the copy is hidden from.
  const copy = await mara.request('create-branch-copy', { draftId, name: 'Quieter ending', invitees: [], ...choice })
  const hiddenFor = async () =>
    (await mara.query<{ hiddenForIds: string[] }>('members', { draftId: copy.draftId })).hiddenForIds.length
  expect([await hiddenFor(), await told(jonas)]).toEqual([1, []])
  await mara.request('publish-branch', { draftId: copy.draftId })
  expect([await hiddenFor(), await told(jonas)]).toEqual([0, ['draft-published: Lighthouse']])
})
