import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { timeAgo, UiEmptyState, UiKitButton } from '#page/kit'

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

/** What others asked this reader to read: on the desk's first page while there is something, and on a page of its own. */
export const RequestedReviews = view('reviews/requested-reviews', (_props, { subscribe, translate }) => {
  const ids = subscribe('desk-data')?.reviewIds
  const isPage = subscribe('desk-section') === 'reviews'
  const title = translate('reviews.reviews', 'Reviews')
  const rows = ids && ids.length > 0 && (
    <ul className="tw:border-t tw:border-border tw:pt-1">
      {ids.map((id) => (
        <Asked key={id} reviewId={id} />
      ))}
    </ul>
  )
  if (isPage)
    return (
      <>
        <h1 className="tw:pb-4 tw:text-xl tw:font-semibold tw:tracking-tight">{title}</h1>
        {rows ||
          (ids && (
            <UiEmptyState
              className="tw:pt-24"
              title={translate('reviews.nothing-asked', 'Nobody waits for your review')}
            />
          ))}
      </>
    )
  return (
    rows && (
      <section className="tw:pt-6">
        <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">{title}</h2>
        {rows}
      </section>
    )
  )
})
