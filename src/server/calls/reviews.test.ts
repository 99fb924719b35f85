/*
 * Follows reviews from the request to their end, through real calls of several accounts and of a
 * visitor without one. asked() prepares the usual start: an author, a script with a saved
 * snapshot, and a review shared by link, whose token the others use to take it up. From there the
 * tests check who sees what at which moment: comments before and after the conclusion, what stays
 * closed to a reviewer, and what remains once a review or its script is gone. Mails are read from
 * the server's data folder, where the newest is the last.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Review, Script } from '#protocol'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { invite, membershipOf } from '../testing/people'
import { reviewRequest } from '../testing/rights'
import { refusal, testServer } from '../testing/server'

const server = testServer()

/**
 * Each call signs up a new author under a random address, so tests can call it without meeting
 * each other's scripts. The token is in the answer because this review goes out as a link.
 */
async function asked(more: object = {}) {
  const ines = await server.signUp(`${newId()}@example.com`)
  const { scriptId, draftId } = await ines.newScript('Slack Water')
  const { snapshotId } = await ines.request('save-snapshot', { draftId })
  const request = { ...reviewRequest({ draftId, snapshotId }), ...more }
  const { reviewId, shareToken: token = '' } = await ines.request('create-review-request', request)
  return { ines, scriptId, draftId, snapshotId, reviewId, token }
}

/**
 * With a token the payload is opened by link; without one it depends on what the account may read.
 */
const payload = (client: TestClient, ...args: [reviewId: string, token?: string]) =>
  client.query('review-payloads', ...args)

test('a review is read without an account, written with one, and told when it is concluded', async () => {
  const { ines, scriptId, draftId, reviewId, token } = await asked()
  // This client has not signed up, so the token is all it has to show.
  const visitor = new TestClient(server.running.url)
  expect(await visitor.query<Review>('reviews-pre', token)).toMatchObject({
    id: reviewId,
    info: { name: 'Second draft' },
  })
  expect(await payload(visitor, reviewId, token)).toMatchObject({ document: { order: [expect.any(String)] } })
  // Reading works with the token alone, but taking up a review ties it to an account.
  await expect(visitor.request('start-review', { shareToken: token })).rejects.toMatchObject(refusal('account-needed'))

  const vera = await server.signUp('vera@example.com')
  await vera.request('start-review', { shareToken: token })
  // The comments of a review have a topic of their own, apart from those of the draft.
  const topic = ['reviews', reviewId, draftId] as const
  const comment = { id: newId(), topic, content: { text: 'A kettle?' }, visibility: 'public' } as const
  await vera.request('create-entity-comment', comment)
  const commentsOf = async (client: TestClient) => (await client.query<{ ids: string[] }>('draft-comments', topic)).ids
  // Until the review is concluded, its comments are held back: Vera sees her own, and the author
  // sees none.
  expect([await commentsOf(vera), await commentsOf(ines)]).toEqual([[comment.id], []])
  // The author does learn who took up the review, but its comment ids are withheld as well.
  expect(await ines.query<Review>('reviews', reviewId)).toMatchObject({ reviewerId: vera.accountId, commentIds: [] })

  await ines.connect()
  await vera.request('conclude-review', { reviewId, conclusion: 'I believe the Keeper.' })
  // Concluding releases the comment under the same id.
  expect(await commentsOf(ines)).toEqual([comment.id])
  expect(await ines.query<Review>('reviews', reviewId)).toMatchObject({
    conclusion: 'I believe the Keeper.',
    commentIds: [comment.id],
  })
  const { ids } = await ines.query<{ ids: string[] }>('notifications')
  // The conclusion and its one comment reach the author as a single notification, not as two.
  expect(ids).toHaveLength(1)

  // They go on talking about it.
  const answer = {
    ...comment,
    id: newId(),
    topic: ['drafts', draftId],
    parentId: comment.id,
    content: { text: 'Yes.' },
  } as const
  // The author answers under the draft's topic. The parentId ties the answer to the review's
  // comment, which is how it shows up in the reviewer's list below.
  await ines.request('create-draft-comment', answer)
  expect(await commentsOf(vera)).toEqual([comment.id, answer.id])
  expect((await ines.query<Script>('scripts', scriptId)).reviewIds).toEqual([reviewId])
})

test('a reviewer gets nothing but the review, and after its end nothing', async () => {
  const { ines, scriptId, draftId, snapshotId, reviewId, token } = await asked()
  const [vera, other] = [await server.signUp('noor@example.com'), await server.signUp('jon@example.com')]
  await vera.request('start-review', { shareToken: token })
  // A link serves one reader: once Vera has taken it up, the next account is refused as if it had
  // expired.
  await expect(other.request('start-review', { shareToken: token })).rejects.toMatchObject(refusal('expired'))
  const said = { id: newId(), topic: ['drafts', draftId], content: { text: 'For us.' }, visibility: 'public' } as const
  // A comment in the draft itself, outside the review. Vera must neither read it nor hang anything
  // on it.
  await ines.request('create-draft-comment', said)
  const topic = ['reviews', reviewId, draftId] as const
  // These are functions, so that each request starts when its turn comes and its rejection is
  // awaited at once. The ones with parentId matter: Vera may comment on this topic, as shown
  // further down, but not as an answer to something outside her review.
  const beyond = [
    () => vera.query('drafts', draftId),
    () => vera.query('scripts', scriptId),
    () => vera.query('snapshots', snapshotId, draftId),
    () => vera.query('draft-comments', ['drafts', draftId]),
    () => vera.request('create-draft-comment', { ...said, id: newId() }),
    () => vera.request('create-draft-comment', { ...said, id: newId(), topic }),
    () => vera.request('create-version-comment', { ...said, id: newId(), topic, snapshotId }),
    () => vera.request('create-draft-comment', { ...said, id: newId(), topic, parentId: said.id }),
    () => vera.request('create-entity-comment', { ...said, id: newId(), topic, parentId: said.id }),
    () => vera.request('set-comment-resolved', { commentId: said.id, resolved: true }),
    () => other.query('draft-comments', topic),
    () => payload(other, reviewId),
    () => other.request('create-entity-comment', { ...said, id: newId(), topic }),
  ]
  // Refused as not found, which doesn't tell whether the thing exists. The function's own text
  // serves as the message, so a failure names the attempt.
  for (const attempt of beyond) await expect(attempt(), String(attempt)).rejects.toMatchObject(refusal('not-found'))

  const own = { ...said, id: newId(), topic }
  // This works before the review is archived, so the refusals that follow come from its end and
  // not from the shape of the request.
  await vera.request('create-entity-comment', own)
  await ines.request('archive-review', { reviewId })
  // Neither having taken up the review nor holding its token helps any longer.
  const gone = [
    () => payload(vera, reviewId),
    () => payload(vera, reviewId, token),
    () => vera.query('draft-comments', topic),
    () => vera.request('create-entity-comment', { ...own, id: newId() }),
    () => vera.request('conclude-review', { reviewId, conclusion: '' }),
  ]
  for (const attempt of gone) await expect(attempt(), String(attempt)).rejects.toMatchObject(refusal('not-found'))
  // The token is still recognised: its holder reads that the review was removed instead of getting
  // an error.
  expect(await vera.query('reviews-pre', token)).toEqual({ removed: true })
})

test('an email repeats little of what is said to its reader, the page all of it; asking again takes one, too', async () => {
  const { ines, scriptId, draftId, snapshotId } = await asked()
  // A review by email needs a confirmed address of the sender.
  await confirmAddress(ines, server.dataFolder)
  // 78 characters and 1900 times 5 make 9578, just under the 10,000 that a context may have. The
  // space at the end is why the stored text is compared with the trimmed one.
  const context = `Your account is locked. Go to www.evil.example or https://evil.example/login. ${'Now! '.repeat(1900)}`
  const { reviewId } = await ines.request('create-review-request', {
    ...reviewRequest({ draftId, snapshotId }),
    context,
    shareMethod: 'email',
    email: 'rita@example.com',
  })
  const mail = mails(server.dataFolder).at(-1)!
  // The mail quotes at most a short piece of the context, so its length doesn't grow with what was
  // written.
  expect(mail.length).toBeLessThan(800)
  // Neither the bare host name nor the full link may survive in the mail.
  expect(mail).not.toMatch(/evil\.example|:\/\/evil/)
  expect((await ines.query<Review>('reviews', reviewId)).context).toBe(context.trim())

  // Shared by link, this request sends no mail.
  const { reviewId: byLink, shareToken = '' } = await ines.request(
    'create-review-request',
    reviewRequest({ draftId, snapshotId }),
  )
  const vera = await server.signUp('vera@example.com')
  // Once Vera has taken it up, the review has a reader with an address, so each request that
  // refers back to it sends her a mail.
  await vera.request('start-review', { shareToken })
  const again = { ...reviewRequest({ draftId, snapshotId }), previousReviewId: byLink }
  // The counter runs from 2 to 49, which makes 48 more mails that are let through; the next one is
  // refused.
  for (let sent = 2; sent < 50; sent++) await ines.request('create-review-request', again)
  await expect(ines.request('create-review-request', again)).rejects.toMatchObject(refusal('too-many-tries'))
  const recipients = [{ email: 'jon@example.com' }]
  // Invitations draw on the same allowance as reviews, so even a single recipient is too many now.
  const invited = ines.request('send-invitations', { scriptId, role: 'author', recipients })
  await expect(invited).rejects.toMatchObject(refusal('too-many-tries'))
})

test('a deleted script is gone for its reviewers, too', async () => {
  const { ines, scriptId, draftId, reviewId, token } = await asked()
  const vera = await server.signUp('vera@example.com')
  await vera.request('start-review', { shareToken: token })
  // Vera has to be connected before the deletion, or there would be no push to wait for.
  await vera.connect()
  await ines.request('delete-script', { scriptId })
  // An undefined result tells her client that the review it may be showing is gone.
  expect((await vera.nextPush('records-changed')).queryResults).toContainEqual([
    ['reviews', reviewId],
    undefined,
    expect.any(Number),
  ])
  const gone = [
    () => vera.query('reviews', reviewId),
    () => payload(vera, reviewId),
    () => payload(vera, reviewId, token),
    () => vera.query('draft-comments', ['reviews', reviewId, draftId]),
    () => vera.request('conclude-review', { reviewId, conclusion: '' }),
  ]
  for (const attempt of gone) await expect(attempt(), String(attempt)).rejects.toMatchObject(refusal('not-found'))
  // The token still leads to a row, so the answer is "expired" and not "not found".
  await expect(vera.request('start-review', { shareToken: token })).rejects.toMatchObject(refusal('expired'))
  expect(await vera.query('reviews-pre', token)).toEqual({ removed: true })
  expect(await vera.query('desk')).toMatchObject({ reviewIds: [] })
})

test('readers of a script that may not leave its project get no paper', async () => {
  const { ines, scriptId, reviewId, token } = await asked()
  const visitor = new TestClient(server.running.url)
  // Asks again on each call, because the mark can change while the review stays the same.
  const isMarked = async () => (await visitor.query<Review>('reviews-pre', token)).info.watermark === true
  expect(await isMarked()).toBe(false)
  const projectId = newId()
  await ines.request('create-project', { id: projectId, name: 'Season', scriptId })
  await ines.request('change-project-export-settings', { projectId, settings: { exportPermission: 'non-admin' } })
  // The review was made before the project existed, so the mark follows the project's present
  // settings and not those at the time of asking.
  expect(await isMarked()).toBe(true)
  // The mark doesn't close the review: its text can still be read.
  expect(await payload(visitor, reviewId, token)).toMatchObject({ document: {} })
})

test('a review that a former author asked for is ended by those who manage the script', async () => {
  const { ines, scriptId, draftId, snapshotId } = await asked()
  const [jonas, vera] = [await server.signUp('jonas@example.com'), await server.signUp('vera@example.com')]
  await invite(ines, { scriptId }, jonas, 'author')
  const { reviewId, shareToken = '' } = await jonas.request(
    'create-review-request',
    reviewRequest({ draftId, snapshotId }),
  )
  // Taken up while Jonas is still an author, so there is a reader who loses the review at the end.
  await vera.request('start-review', { shareToken })
  await ines.request('revoke-membership', { membershipId: await membershipOf(ines, { scriptId }, jonas) })
  // Ines didn't ask for this review. She can end it because she manages the script, though the one
  // who asked has left.
  await ines.request('archive-review', { reviewId })
  await expect(payload(vera, reviewId)).rejects.toMatchObject(refusal('not-found'))
})

test('a review by email leaves in the name of a known address, and a second one goes to the same reader', async () => {
  const { ines, scriptId, draftId, snapshotId } = await asked()
  const byMail = {
    ...reviewRequest({ draftId, snapshotId }),
    shareMethod: 'email',
    email: 'rita@example.com',
  } as const
  // Without a confirmed address nothing is mailed in Ines's name.
  await expect(ines.request('create-review-request', byMail)).rejects.toMatchObject(refusal('forbidden'))
  await confirmAddress(ines, server.dataFolder)
  const { reviewId, shareToken } = await ines.request('create-review-request', byMail)
  // The token went to the reader by mail, so the one who asked doesn't get it.
  expect(shareToken).toBeUndefined()
  const mail = mails(server.dataFolder).at(-1)!
  const rita = await server.signUp('rita@example.com')
  // Rita had no account when the mail was sent. She takes up the review with the token from its
  // link.
  await rita.request('start-review', { shareToken: /reviews\/(\w+)/.exec(mail)![1]! })
  await rita.request('conclude-review', { reviewId, conclusion: 'More gulls.' })
  // No address is given this time: the reader comes from the earlier review.
  const again = await ines.request('create-review-request', {
    ...reviewRequest({ draftId, snapshotId }),
    previousReviewId: reviewId,
  })
  expect(await rita.query<Review>('reviews', again.reviewId)).toMatchObject({
    reRequest: true,
    previousReviewId: reviewId,
  })
  // The newer review stands first on her desk.
  expect(await rita.query('desk')).toMatchObject({ reviewIds: [again.reviewId, reviewId] })

  // A colleague can ask her again, and doesn't learn her address by that.
  const jonas = await server.signUp('jonas@example.com')
  await confirmAddress(jonas, server.dataFolder)
  await invite(ines, { scriptId }, jonas, 'author')
  // The first round refers to Ines's review and the second to the one Jonas has just made. The
  // address has to be handed on through both without being shown to him.
  let previousReviewId = reviewId
  for (let times = 0; times < 2; times++) {
    const request = { ...reviewRequest({ draftId, snapshotId }), previousReviewId }
    previousReviewId = (await jonas.request('create-review-request', request)).reviewId
    expect(mails(server.dataFolder).at(-1)).toContain('rita@example.com')
    expect(await jonas.query<Review>('reviews', previousReviewId)).not.toHaveProperty('email', 'rita@example.com')
  }
  // Ines typed the address herself and goes on seeing it, even in the review that took it over.
  expect(await ines.query<Review>('reviews', again.reviewId)).toMatchObject({ email: 'rita@example.com' })
})
