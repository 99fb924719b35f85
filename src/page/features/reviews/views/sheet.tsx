/*
 * Shows the sheet that lies over a review's page. The topic decides what it holds: an invitation
 * for whoever follows a link, or the review itself once it has been taken up. Both read the
 * current review and show loading dots until its info is there, or a notice if it was removed. The
 * signed-in account's id, compared with the reviewer's or the owner's, then decides which actions
 * are offered. These go out as events, and the text of the conclusion is held in shared state.
 */
import { event, saveSetting, setting, type ViewContext, view } from '#page/core'
import { LoadingDots, UiIcon, UiKitButton, UiSheetHost, UiTextarea } from '#page/kit'
import { LegalLink } from '../../account'
import { LinkButton } from './link-button'
import { Request, ReviewName, SheetBody, SheetFoot, SheetRow } from './sheet-parts'

/**
 * The note stays until reviewTermsSeen is set, which the reader's "Keep reading" button in the
 * open review does.
 */
const Terms = view('reviews/terms', (_props, { subscribe, translate }) =>
  subscribe('user-setting', setting('reviewTermsSeen')) ? null : (
    <p className="tw:pt-2 tw:text-xs tw:text-muted-foreground">
      {translate(
        'reviews.terms',
        'By continuing you acknowledge that we will collect and forward your review comments to the owner of this script in accordance with our',
      )}{' '}
      <LegalLink url="/terms" label={translate('reviews.terms-of-service', 'terms of service')} />{' '}
      {translate('legal.and', 'and')}{' '}
      <LegalLink url="/privacy" label={translate('reviews.privacy', 'privacy policy')} />
    </p>
  ),
)

const Conclusion = view<{ ownerName: string }>('reviews/conclusion', ({ ownerName }, context) => {
  const { subscribe, dispatch, translate } = context
  const label = translate('reviews.conclusion', 'Conclusion')
  // Counts what concluding would hand over. Replies are counted one by one with their roots, since
  // a held-back reply can belong to a thread whose root is already out. A published root with two
  // held-back replies, one of them deleted, adds 1.
  const count = [...subscribe('comment-threads').values()]
    .flatMap(({ root, replies }) => [root, ...replies])
    .filter(({ heldBack, deleted }) => heldBack && !deleted).length
  // The text is stored on each change because the conclude button passes only the review id; the
  // conclusion has to be in state by then.
  return (
    <SheetRow label={label}>
      <UiTextarea
        aria-label={label}
        className="tw:written"
        rows={2}
        value={subscribe('review-conclusion') ?? ''}
        onChange={(text) => dispatch(event('set-review-conclusion', { text: String(text ?? '') }))}
      />
      <p className="tw:pt-2 tw:text-xs tw:text-muted-foreground">
        {count > 0
          ? translate(
              'reviews.goes',
              'Your comments (%1) go to %2 together with this. Until then only you can see them.',
              [count, ownerName],
            )
          : translate('reviews.no-comments', 'This goes to %1. You have written no comments.', [ownerName])}
      </p>
      <Terms />
    </SheetRow>
  )
})

const Removed = view('reviews/removed', (_props, { translate }) => (
  <p className="tw:p-6 tw:text-base">{translate('reviews.gone', 'Review was removed')}</p>
))

/** A review that somebody has taken up, for its reader and its writers. */
const OpenReview = view('reviews/open-review', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const review = subscribe('current-review')
  const self = subscribe('current-account')?.id
  // A review can be there before its info, so the info is what is waited for. The removed notice
  // appears only if there is none: a review that is already loaded stays on screen.
  if (!review?.info) return subscribe('review-gone?') ? <Removed /> : <LoadingDots size={24} className="tw:m-6" />
  const { id, reviewerId, draftId, info, conclusion, completedAt } = review
  const isReader = reviewerId === self
  // A name is looked up only when the reviewer is somebody else. It stays undefined for the reader
  // and while the account is unknown, and the footer then falls back to the review's own name.
  const reader = reviewerId === undefined || isReader ? undefined : subscribe('account-by-id', reviewerId)?.name
  // There are three states. A reader who hasn't finished gets the conclusion field and the
  // conclude button; a reader who has finished gets the "Concluded" mark; everybody else gets the
  // way back to the draft. A conclusion that was already given is shown to all of them.
  return (
    <>
      <SheetBody>
        <Request review={review} context={context} small={isReader} />
        {conclusion && (
          <SheetRow label={translate('reviews.conclusion', 'Conclusion')}>
            <p className="tw:written tw:leading-6 tw:whitespace-pre-wrap">{conclusion}</p>
          </SheetRow>
        )}
        {isReader && completedAt === undefined && <Conclusion ownerName={info.ownerName} />}
      </SheetBody>
      <SheetFoot
        name={
          reader ? translate('reviews.by-reader', 'Review by %1', [reader]) : <ReviewName {...{ review, context }} />
        }
      >
        <LinkButton review={review} />
        <UiKitButton
          variant="outline"
          label={translate('reviews.keep-reading', 'Keep reading')}
          onClick={() => {
            // Only the reader is shown the terms, so only the reader's click marks them as seen.
            // The button's own event closes the sheet.
            if (isReader) dispatch(saveSetting(setting('reviewTermsSeen'), true))
          }}
          event={event('toggle-review-sheet')}
        />
        {!isReader ? (
          <UiKitButton
            label={translate('reviews.continue', 'Continue writing')}
            event={event('switch-topic', { topic: ['drafts', draftId] })}
          />
        ) : completedAt === undefined ? (
          <UiKitButton
            label={translate('reviews.conclude', 'Conclude review')}
            loading={subscribe('request-state', 'conclude-review')?.loading}
            event={event('conclude-review', { reviewId: id })}
          />
        ) : (
          <span className="tw:flex tw:items-center tw:gap-1 tw:font-medium">
            <UiIcon icon="phosphor/check" />
            {translate('reviews.concluded', 'Concluded')}
          </span>
        )}
      </SheetFoot>
    </>
  )
})

/**
 * Called as a function with the invitation's context, not rendered as a view, so its subscriptions
 * are made through that context.
 */
function InvitationButtons({ subscribe, dispatch, translate }: ViewContext) {
  const review = subscribe('current-review')
  const self = subscribe('current-account')?.id
  // The second part of the topic is the share token. It identifies the review for start-review and
  // for the way back after signing up.
  const [, token = ''] = subscribe('topic')
  if (!review) return null
  // This has to come before the choices below: without an account the owner test would fail, and a
  // visitor would be offered to start commenting.
  if (self === undefined)
    return (
      <>
        <UiKitButton
          variant="outline"
          label={translate('reviews.start-reading', 'Start reading')}
          event={event('toggle-review-sheet')}
        />
        <UiKitButton
          label={translate('reviews.sign-up', 'Sign up to comment')}
          onClick={() => {
            // The way back is stored before the topic changes to sign-up. With the token abc it is
            // /reviews/abc, so the visitor can return to this invitation.
            dispatch(event('continue-after-sign-in', { path: `/reviews/${token}` }))
            dispatch(event('switch-topic', { topic: ['signup'] }))
          }}
        />
      </>
    )
  // Owners can't take up their own review from here. They are sent to the draft, and open-reviews
  // is handed over to follow once the switch has succeeded.
  if (review.ownerId === self)
    return (
      <UiKitButton
        label={translate('reviews.feedback', 'View feedback')}
        event={event('switch-topic', { topic: ['drafts', review.draftId], onSuccess: event('open-reviews') })}
      />
    )
  // What remains is a signed-in account that isn't the owner: it can just close the sheet and
  // read, or take the review up.
  return (
    <>
      <UiKitButton
        variant="outline"
        label={translate('reviews.read-only', 'Read only')}
        event={event('toggle-review-sheet')}
      />
      <UiKitButton
        label={translate('reviews.start', 'Start commenting')}
        loading={subscribe('request-state', 'start-review')?.loading}
        event={event('start-review', { shareToken: token })}
      />
    </>
  )
}

/** What somebody finds who follows the link of a review. */
const Invitation = view('reviews/invitation', (_props, context) => {
  const { subscribe } = context
  // Unlike in the open review, removal is tested first here, so an invitation that is gone is not
  // offered even if its data is still loaded.
  if (subscribe('review-gone?')) return <Removed />
  const review = subscribe('current-review')
  if (!review?.info) return <LoadingDots size={24} className="tw:m-6" />
  return (
    <>
      <SheetBody>
        <Request {...{ review, context }} />
      </SheetBody>
      <SheetFoot name={<ReviewName {...{ review, context }} />}>{InvitationButtons(context)}</SheetFoot>
    </>
  )
})

/** Comes down over the page that it is about. */
export const ReviewSheet = view('reviews/review-sheet', (_props, { subscribe, translate }) => {
  const [kind] = subscribe('topic')
  // Other topics get no sheet at all, whatever the review-sheet state says.
  if (kind !== 'reviews' && kind !== 'reviews-pre') return null
  // The host's closeEvent and the reading buttons share one toggle event, so they all act on the
  // same open flag.
  return (
    <UiSheetHost
      open={subscribe('review-sheet').open === true}
      closeEvent={event('toggle-review-sheet')}
      centered
      width="min(750px, 100vw)"
      aria-label={translate('reviews.review', 'Review')}
    >
      {kind === 'reviews' ? <OpenReview /> : <Invitation />}
    </UiSheetHost>
  )
})
