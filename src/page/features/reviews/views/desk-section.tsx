import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { timeAgo, UiKitButton } from '#page/kit'

const Asked = view<{ reviewId: Id }>('reviews/asked', ({ reviewId }, { subscribe, translate }) => {
  const review = subscribe('review-by-id', reviewId)
  if (!review) return null
  const { info, completedAt, draftId } = review
  return (
    <li className="tw:flex tw:items-center tw:gap-2 tw:py-2">
      <span className="tw:min-w-0 tw:flex-1">
        <b className="tw:written tw:block tw:truncate tw:text-base tw:leading-5 tw:font-normal">
          {info.title || translate('editor.untitled', 'Untitled')}
        </b>
        <span className="tw:text-xs tw:text-faint-foreground">
          {completedAt === undefined
            ? translate('reviews.asks', '%1 asks for your review', [info.ownerName])
            : translate('reviews.completed-at', 'Completed %1', [timeAgo(completedAt, { translate }) ?? ''])}
        </span>
      </span>
      <UiKitButton
        variant="outline"
        label={translate('reviews.hide', 'Hide')}
        loading={subscribe('request-state', `hide-review-request ${reviewId}`)?.loading}
        event={event('hide-review-request', { reviewId })}
      />
      <UiKitButton
        label={translate('reviews.read', 'Read & Comment')}
        event={event('switch-topic', { topic: ['reviews', reviewId, draftId] })}
      />
    </li>
  )
})

/** What others asked this reader to read. */
export const RequestedReviews = view('reviews/requested-reviews', (_props, { subscribe, translate }) => {
  const ids = subscribe('desk-data')?.reviewIds ?? []
  if (ids.length === 0) return null
  return (
    <section className="tw:pt-6">
      <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
        {translate('reviews.reviews', 'Reviews')}
      </h2>
      <ul className="tw:border-t tw:border-border tw:pt-1">
        {ids.map((id) => (
          <Asked key={id} reviewId={id} />
        ))}
      </ul>
    </section>
  )
})
