/*
 * Shows the reviews that others requested from this reader as a grid of cards on the desk. The
 * list takes its ids from the desk's data, and each card subscribes to its own review, so cards
 * appear one by one as their reviews arrive. The same list serves as a section that vanishes when
 * empty and as a full page with a notice instead.
 */
import type { Id } from '#domain/ids'
import { event, topicPath, view } from '#page/core'
import { TopicLink, timeAgo, UiEmptyState, UiKitButton } from '#page/kit'

/** A request as the first page of what is to be read. */
const Asked = view<{ reviewId: Id }>('reviews/asked', ({ reviewId }, { subscribe, translate }) => {
  // The list knows ids alone; a card stays out of the grid until its review is there.
  const review = subscribe('review-by-id', reviewId)
  if (!review) return null
  const { info, completedAt, draftId } = review
  // The draft id has to be part of the topic: enterReview sends a topic without it back to the
  // desk.
  const topic = ['reviews', reviewId, draftId] as const
  // The link's ::after layer stretches over this positioned box, which makes the whole card
  // clickable. The Hide button is raised above that layer with z-1, or a press on it would open
  // the review.
  return (
    <li className="tw:relative tw:flex tw:h-48 tw:flex-col tw:rounded-sheet tw:bg-popover tw:shadow-page tw:hover:tint">
      <span className="tw:truncate tw:px-4 tw:pt-4 tw:text-xs tw:text-faint-foreground">
        {translate('reviews.asks', '%1 asks for your review', [info.ownerName])}
      </span>
      <span className="tw:grid tw:flex-1 tw:place-items-center tw:px-8 tw:text-center">
        <TopicLink
          topic={topic}
          href={topicPath(topic)}
          className="tw:written tw:line-clamp-3 tw:text-base tw:font-bold tw:text-balance tw:uppercase tw:outline-none tw:after:absolute tw:after:inset-0 tw:after:rounded-sheet tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring"
        >
          {info.title?.trim() || translate('editor.untitled', 'Untitled')}
        </TopicLink>
      </span>
      <footer className="tw:flex tw:h-11 tw:items-center tw:justify-end tw:gap-4 tw:border-t tw:border-border tw:px-4 tw:text-xs">
        <UiKitButton
          variant="quiet"
          size="sm"
          className="tw:relative tw:z-1"
          label={translate('reviews.hide', 'Hide')}
          loading={subscribe('request-state', `hide-review-request ${reviewId}`)?.loading}
          event={event('hide-review-request', { reviewId })}
        />
        {completedAt === undefined
          ? translate('reviews.read', 'Read & Comment')
          : translate('reviews.completed-at', 'Completed %1', [timeAgo(completedAt, { translate }) ?? ''])}
      </footer>
    </li>
  )
})

/** What others asked this reader to read: on the desk's first page while there is something, and on a page of its own. */
export const RequestedReviews = view('reviews/requested-reviews', (_props, { subscribe, translate }) => {
  const ids = subscribe('desk-data')?.reviewIds
  const isPage = subscribe('desk-section') === 'reviews'
  const title = translate('reviews.reviews', 'Reviews')
  // Has three outcomes: undefined while the ids are loading, false for an empty list, and the grid
  // otherwise. The page relies on this to show its empty notice for [] but nothing while loading.
  const rows = ids && ids.length > 0 && (
    <ul className="tw:grid tw:gap-6 tw:pt-1 tw:md:grid-cols-3">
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
  // Off the page, both loading and an empty list render nothing, not even the heading.
  return (
    rows && (
      <section className="tw:pt-6">
        <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">{title}</h2>
        {rows}
      </section>
    )
  )
})
