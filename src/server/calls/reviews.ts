/*
 * Lets authors ask for a review of a saved snapshot, and readers take it up, conclude it or put it
 * away. A review is one row: the request creates it with a token, taking it up fills in the
 * reviewer, and further times mark it as completed, hidden or removed. Changes that others should
 * see go through changeReview, which stores them and tells everybody concerned. A reader gets in
 * either by the token or as the account that took the review up, while authors get in through
 * their rights on the draft. The comments of a review are held back until its conclusion.
 */
import { documentTitle } from '#domain/document'
import { newId } from '#domain/ids'
import { isMailAddress, plainMailAddress } from '#domain/mail-address'
import { type ReviewScope, reviewedDocument } from '#domain/reviews'
import type { Id } from '#protocol'
import { flag, id, list, oneOf, optional, record, textUpTo, tuple } from '#protocol/shape'
import { draftFor, findReview, linkedReview, member, memberOnDraft, takenUpReview } from '../access'
import { accountByEmail } from '../accounts/accounts'
import { newToken } from '../accounts/tokens'
import { call, query } from '../call'
import { fittingAmong } from '../changes'
import { commentChanged, tellOfComment } from '../comments/comments'
import type { Context } from '../context'
import { askForMails, inMail } from '../mail/invitations'
import { wordsFor } from '../mail/words'
import { scriptChanged } from '../news'
import { notifyOfCall, notifyOfReview } from '../notifications'
import { forbidden, invalid, notFound, Refusal } from '../refusal'
import { filedDocument } from '../scripts/snapshots'
import type { AccountRow, DraftRow, ReviewRow, ScriptRow } from '../store/rows'
import { areColleagues, peopleOfDraft, reviewOf, reviewView } from '../views'

const longestText = 10_000

/** Those who have the draft, and who was asked, see it come and go. */
function reviewChanged(context: Context, review: ReviewRow, draft: DraftRow, script: ScriptRow): void {
  // A review that nobody has taken up has no reviewer to tell. Where there is one, the desk is
  // told as well, since it lists the reviews.
  const { reviewerId } = review
  const people = [...peopleOfDraft(context.store, draft, script), ...(reviewerId ? [reviewerId] : [])]
  context.changed(people, ['reviews', review.id])
  if (reviewerId) context.changed([reviewerId], ['deskData'])
  scriptChanged(context, script)
}

function changeReview(context: Context, review: ReviewRow, fields: Partial<ReviewRow>): ReviewRow {
  const { store } = context
  // Merged by hand, so that the people are worked out from the new fields: whoever has just taken
  // up the review is already among them. Callers get the same row back and needn't read it again.
  const changed = { ...review, ...fields }
  store.update('reviews', review.id, fields)
  const draft = store.find('drafts', review.draftId)!
  reviewChanged(context, changed, draft, store.find('scripts', draft.scriptId)!)
  return changed
}

/** The account behind an address, where its owner works with whoever asks; of others nobody learns that they are here. */
function knownReader({ store, accountId }: Context, email: string): AccountRow | undefined {
  // Three things must hold: the address is confirmed, it isn't the asker's own, and the two are
  // colleagues. In all other cases the result is undefined and the request goes on as for a
  // stranger, so the asker sees no difference.
  const account = accountByEmail(store, email)
  return account?.confirmedAt && account.id !== accountId && areColleagues(store, accountId, account.id)
    ? account
    : undefined
}

/** What a review that is asked for once more takes over: who reads it, and where the email goes. */
function earlierReview({ store }: Context, reviewId: Id, { id: scriptId }: ScriptRow): ReviewRow {
  // The earlier review may belong to another draft, as long as it is one of the same script. An
  // unknown id and one from elsewhere get the same answer.
  const earlier = store.find('reviews', reviewId)
  if (!earlier || store.find('drafts', earlier.draftId)?.scriptId !== scriptId) throw notFound()
  return earlier
}

function sendMail(context: Context, email: string, { token, data }: ReviewRow): void {
  const { services, account } = context
  // Names and titles are free text typed by users, so they pass through inMail before they stand
  // in a message to somebody else.
  const [name, title] = [inMail(account.name), inMail(data.info.title)]
  // All that they wrote stands on the review's page.
  const message = data.context === undefined ? '' : `"${inMail(data.context, 300)}"\n\n`
  const { say } = wordsFor(context.store, email, account)
  const link = `${services.linkUrl}/reviews/${token}`
  // The quoted context brings its own blank line, because %3 and %4 stand side by side and the
  // link would otherwise follow the quote directly.
  const text = say('%1 asks you to read "%2" and to say what you think of it.\n\n%3%4', name, title, message, link)
  services.mailer.send({ to: email, subject: say('%1 asks for your review of "%2"', name, title), text })
}

/** The review behind a token, which may be over. */
function reviewOfToken({ store }: Context, token: string): ReviewRow {
  // Reviews that are over are found here, too. Each caller decides what that means: start-review
  // calls it expired, and reviews-pre answers that it was removed.
  const review = store.first('reviews', 'token = ?', token)
  if (!review) throw notFound()
  return review
}

function ownReview({ store, accountId }: Context, { reviewId }: { reviewId: Id }): ReviewRow {
  // For whoever has taken up the review. Its author gets "not found" here, so nobody can conclude
  // a review in the reader's place.
  const found = takenUpReview(store, accountId, reviewId)
  if (!found) throw notFound()
  return found.review
}

/** Whoever asked for it takes it back. They may be gone, so those who manage the script can do so, too. */
function removable({ store, accountId }: Context, { reviewId }: { reviewId: Id }): ReviewRow {
  const review = store.find('reviews', reviewId)
  // A review can be taken back once; a second attempt finds nothing.
  if (!review || review.removedAt !== undefined) throw notFound()
  // draftFor refuses by throwing, so its result isn't needed. Whoever asked for the review must
  // still be an author of the draft; anybody else needs to be an admin.
  draftFor(store, accountId, review.draftId, review.ownerId === accountId ? 'author' : 'admin')
  return review
}

export const reviewCalls = [
  call('create-review-request', {
    params: record({
      draftId: id,
      snapshotId: id,
      full: flag,
      outline: flag,
      paragraphIds: optional(list(id)),
      context: textUpTo(longestText),
      shareMethod: oneOf('link', 'email'),
      name: textUpTo(200),
      email: optional(textUpTo(320)),
      watermark: flag,
      previousReviewId: optional(id),
    }),
    right: memberOnDraft('author'),
    run(context, params, { draft, script }) {
      const { store, accountId, account } = context
      const { snapshotId, full, outline, paragraphIds = [], shareMethod, watermark, previousReviewId } = params
      // The right was checked for the draft alone, so the snapshot has to belong to it. Otherwise
      // its id could open the text of another script.
      if (!store.column('snapshots', 'id', 'id = ? AND draftId = ?', snapshotId, draft.id)[0]) throw notFound()
      // The wider choice wins: with both flags set the scope is full, and the paragraph ids count
      // when neither is set.
      const scope: ReviewScope = full ? 'full' : outline ? 'outline' : { paragraphIds }
      if (typeof scope === 'object' && paragraphIds.length === 0) throw invalid('Selection is currently empty')
      const earlier = previousReviewId === undefined ? undefined : earlierReview(context, previousReviewId, script)
      // An address sent along with a link request is ignored.
      const given = shareMethod === 'email' ? plainMailAddress(params.email ?? '') : undefined
      if (given !== undefined && !isMailAddress(given)) throw invalid('Invalid email address')
      const reader = given === undefined ? undefined : knownReader(context, given)
      const reviewerId = earlier?.reviewerId ?? reader?.id
      const email = given ?? earlier?.email
      // Earlier reviews taken up by link have a reader but no stored address. The mail then goes
      // to the account's address, which is kept out of the new row and so isn't handed to the
      // asker.
      const address = email ?? (earlier?.reviewerId && store.find('accounts', earlier.reviewerId)?.email)
      // Asking again can send a mail even if the method is "link". What counts is whether there is
      // an address, not what was chosen.
      if (address) {
        if (account.confirmedAt === undefined)
          throw forbidden('Please confirm your email address first. A sharing link can be made at once.')
        // Uses up one mail of the allowance. It stands before the insert, so a refusal leaves no
        // review behind.
        askForMails(context, 1)
      }
      const { logline, writtenBy, subtitle } = script.info
      const review: ReviewRow = {
        id: newId(),
        draftId: draft.id,
        snapshotId,
        ownerId: accountId,
        reviewerId,
        email,
        token: newToken(),
        createdAt: Date.now(),
        data: {
          scope,
          previousReviewId,
          context: params.context.trim() || undefined,
          info: {
            name: (params.name.trim() || earlier?.data.info.name) ?? undefined,
            title: documentTitle({ title: script.title, subtitle }),
            author: writtenBy,
            logline,
            ...(watermark && { watermark }),
          },
        },
      }
      fittingAmong(context, ['reviews', 'data'], 'draftId = ?', [draft.id], review.data)
      // Stored before the mail is sent, so the link in it leads to something that exists.
      store.insert('reviews', review)
      reviewChanged(context, review, draft, script)
      if (address) sendMail(context, address, review)
      // The token goes either to the reader by mail or to the asker in this answer, not to both.
      return { reviewId: review.id, ...(!address && { shareToken: review.token }) }
    },
  }),
  call('archive-review', {
    params: record({ reviewId: id }),
    right: removable,
    run(context, _params, review) {
      // The row stays, which lets its token still be recognised and answered as removed.
      changeReview(context, review, { removedAt: Date.now() })
    },
  }),
  call('start-review', {
    params: record({ shareToken: id }),
    right(context, { shareToken }) {
      // Comes before the token is looked up: without an account the answer is that one is needed,
      // whatever the token.
      member(context)
      return reviewOfToken(context, shareToken)
    },
    run(context, _params, review) {
      const { store, accountId } = context
      const answer = { reviewId: review.id, draftId: review.draftId }
      // Opening the link again is no error for the reader who has the review. This has to stand
      // before the check of reviewerId below, which would otherwise turn them away.
      if (takenUpReview(store, accountId, review.id)) {
        context.include(['reviews', review.id])
        return answer
      }
      // Covers reviews that were taken back and those whose script was deleted.
      if (!linkedReview(store, review.id)) throw new Refusal('expired', 'Review was removed')
      if (review.ownerId === accountId) throw forbidden('This is your own script.')
      if (review.reviewerId !== undefined) throw new Refusal('expired', 'Somebody else has taken up this review.')
      // From here on the review belongs to this account, and the check above turns others away.
      changeReview(context, review, { reviewerId: accountId })
      return answer
    },
  }),
  call('conclude-review', {
    params: record({ reviewId: id, conclusion: textUpTo(longestText) }),
    right: ownReview,
    run(context, { conclusion }, review) {
      const { store } = context
      // Concluding twice changes nothing: the first conclusion and its time stay, and nobody is
      // notified again.
      if (review.completedAt !== undefined) return
      const said = conclusion.trim() || undefined
      // The data column is replaced as a whole, so scope, context and info have to be carried
      // over.
      const concluded = changeReview(context, review, {
        completedAt: Date.now(),
        data: { ...review.data, conclusion: said },
      })
      // Sorted by time, so the author hears of the comments in the order they were written, and
      // told[0] is the earliest.
      const comments = store.list('comments', 'reviewId = ? AND heldBack = 1 ORDER BY createdAt', review.id)
      // Deleted comments are released as well but not announced. With three held back and one of
      // them deleted, three rows change and two are told.
      for (const { id: commentId } of comments) store.update('comments', commentId, { heldBack: 0 })
      const told = comments
        .filter(({ deletedAt }) => deletedAt === undefined)
        .map((row) => ({ ...row, heldBack: 0 as const }))
      // The rows were read before the update, which is why told holds copies with heldBack set to
      // 0.
      for (const comment of told) {
        tellOfComment(context, comment)
        notifyOfCall(context, comment)
      }
      commentChanged(context, ...told)
      // Without comments there is no first one, and the review is announced by its conclusion
      // alone.
      notifyOfReview(context, concluded, told[0])
    },
  }),
  call('hide-review-request', {
    params: record({ reviewId: id }),
    right: ownReview,
    run(context, _params, review) {
      // Bypasses changeReview on purpose of scope: hiding concerns the reader's own desk, so the
      // author and the others aren't told.
      context.store.update('reviews', review.id, { hiddenAt: Date.now() })
      context.changed([context.accountId], ['deskData'])
    },
  }),
]

/** For its reviewer, and for those who write in the draft. */
function readableReview({ store, accountId }: Context, reviewId: Id): ReviewRow {
  const found = findReview(store, reviewId)
  if (!found) throw notFound()
  // The reviewer needs no rights on the draft. For everybody else draftFor throws unless they may
  // write there.
  if (found.review.reviewerId !== accountId) draftFor(store, accountId, found.draft.id, 'author')
  return found.review
}

function reviewByToken(context: Context, reviewId: Id, token: string): ReviewRow {
  const found = linkedReview(context.store, reviewOfToken(context, token).id)
  // The token has to belong to the very review that is asked for: the id of one with the token of
  // another finds nothing, and neither does a review that is over.
  if (found?.review.id !== reviewId) throw notFound()
  return found.review
}

export const reviewQueries = [
  query('reviews', tuple(id), (context, reviewId) => {
    const { id } = readableReview(context, reviewId)
    // The view is made for this viewer, as not everybody may see all of a review, such as the
    // reader's address.
    return reviewView(context.viewer, id)!
  }),
  query('reviews-pre', tuple(id), (context, token) => {
    // An unknown token is refused as not found, while a known one whose review is over gets an
    // answer that a page can show.
    const found = linkedReview(context.store, reviewOfToken(context, token).id)
    return found ? reviewOf(context.store, found) : { removed: true }
  }),
  query('review-payloads', tuple(id, optional(id)), async (context, reviewId, token) => {
    // A token, if given, decides alone, so a visitor without an account can read. Without one it
    // is the account that counts.
    const { snapshotId, data } = token ? reviewByToken(context, reviewId, token) : readableReview(context, reviewId)
    const [versionId] = context.store.column('snapshots', 'changeId', 'id = ?', snapshotId)
    // Cut to the scope here, so paragraphs outside the selection don't leave the server. The text
    // is that of the snapshot, and later edits to the draft don't show.
    return { document: reviewedDocument(await filedDocument(context, snapshotId), data.scope), versionId: versionId! }
  }),
]
