/*
 * Draws the bar above a text under review, for signed-in readers and for guests with an
 * invitation. The account decides between the home button and the brand, and between the avatar
 * and the sign-in button. The review's state decides the rest: its title and the sheet's toggle
 * once it is loaded, a notice when it is gone, and loading dots while neither is known. The
 * comment tools depend on 'can-comment?' alone.
 */
import { event, view } from '#page/core'
import { EditionMark, LoadingDots, UiAccountAvatar, UiKitButton } from '#page/kit'
import { CommentsButton } from '../../comments'
import { HomeButton } from '../../workspace'

/** What was said so far, and that nobody else has read it. */
const Unsent = view('reviews/unsent', (_props, { subscribe, translate }) => {
  // Roots and replies count alike: a held-back root with two held-back replies, one of them
  // deleted, makes 2.
  const own = [...subscribe('comment-threads').values()].flatMap(({ root, replies }) => [root, ...replies])
  const count = own.filter(({ heldBack, deleted }) => heldBack && !deleted).length
  if (count === 0) return null
  return (
    <span className="tw:mr-2 tw:text-muted-foreground tw:max-md:hidden">
      {count === 1
        ? translate('reviews.unsent-one', '1 comment, not sent yet')
        : translate('reviews.unsent', '%1 comments, not sent yet', [count])}
    </span>
  )
})

/** Above a text that one was asked to read: nothing of the tools that made it. */
export const ReviewBar = view('reviews/review-bar', (_props, { subscribe, dispatch, translate }) => {
  const account = subscribe('current-account')
  const review = subscribe('current-review')
  const [, token = ''] = subscribe('topic')
  // Undefined until the sheet was first opened or closed, hence the comparisons with true below.
  const { open } = subscribe('review-sheet')
  const isGone = subscribe('review-gone?')
  return (
    <>
      <div className="tw:flex tw:min-w-0 tw:items-center tw:gap-0.5">
        {account ? (
          <HomeButton />
        ) : (
          <span className="tw:flex tw:items-center tw:gap-2 tw:px-2 tw:font-semibold">
            <EditionMark size={18} />
            {translate('reviews.brand', 'Velmora')}
          </span>
        )}
        {isGone ? (
          <span role="status" className="tw:ml-2 tw:font-medium">
            {translate('reviews.gone', 'Review was removed')}
          </span>
        ) : (
          <span className="tw:written tw:ml-2 tw:truncate">{review?.info?.title}</span>
        )}
      </div>
      <div />
      <div className="tw:flex tw:items-center tw:justify-end tw:gap-1">
        {subscribe('can-comment?') && (
          <>
            <Unsent />
            <CommentsButton />
          </>
        )}
        {account ? (
          <UiAccountAvatar account={account} />
        ) : (
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('reviews.sign-in', 'Sign in')}
            onClick={() => {
              // Stores where to return to before the login topic replaces this one. The path has
              // the same form as the link that LinkButton offers, so signing in leads back to the
              // invitation.
              dispatch(event('continue-after-sign-in', { path: `/reviews/${token}` }))
              dispatch(event('switch-topic', { topic: ['login'] }))
            }}
          />
        )}
        {review ? (
          <UiKitButton
            variant="quiet"
            icon="phosphor/clipboard-text"
            className="tw:rounded-full tw:bg-popover tw:shadow-small"
            pressed={open === true}
            aria-expanded={open === true}
            tooltip={translate('reviews.review', 'Review')}
            event={event('toggle-review-sheet')}
          />
        ) : (
          !isGone && <LoadingDots size={16} />
        )}
      </div>
    </>
  )
})
