/*
 * Offers the link of a review in a popover, with a field that selects itself on focus and a button
 * to copy it. The popover's state is a UI flag with the review's id in its key, so it can be
 * opened from outside as well, as happens right after a review was requested.
 */
import { view } from '#page/core'
import { UiCopyButton, UiKitButton, UiPopoverToggle } from '#page/kit'
import type { Review } from '#protocol'
import { linkFlag } from '../request'

/** The link of a review that nobody has taken up yet. */
export const LinkButton = view<{ review: Pick<Review, 'id' | 'shareToken' | 'reviewerId'> }>(
  'reviews/link-button',
  ({ review }, { subscribe, translate }) => {
    // Once a reviewer is set the button disappears, even if the review still has its token.
    if (!review.shareToken || review.reviewerId !== undefined) return null
    const flag = linkFlag(review.id)
    // Uses the origin of the running page, so the link leads to the same host on which it was
    // copied.
    const link = `${window.location.origin}/reviews/${review.shareToken}`
    return (
      <UiPopoverToggle
        flagKey={flag}
        align="end"
        trigger={
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/link-simple"
            pressed={subscribe('ui-flag-open?', flag) === true}
            tooltip={translate('reviews.show-link', 'Sharing link')}
          />
        }
      >
        <div className="tw:flex tw:w-88 tw:max-w-full tw:gap-2 tw:p-3">
          <input
            readOnly
            aria-label={translate('reviews.show-link', 'Sharing link')}
            className="tw:written tw:h-8 tw:min-w-0 tw:flex-1 tw:truncate tw:rounded-md tw:px-2 tw:text-xs tw:inset-ring tw:inset-ring-input"
            value={link}
            onFocus={({ target }) => target.select()}
          />
          <UiCopyButton
            variant="outline"
            icon={undefined}
            label={translate('share.copy-link', 'Copy link')}
            text={link}
          />
        </div>
      </UiPopoverToggle>
    )
  },
)
