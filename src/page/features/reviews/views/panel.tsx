/*
 * Lists the reviews of the open script in a side panel, grouped by what they mean to the current
 * reader, with a form to request another. The panel sorts the loaded reviews into four groups and
 * hands each group's ids to one of two row views. A row looks its review up again by id, so it
 * follows changes by itself. Pressing a row opens the review; archiving, repeating and sharing go
 * out as events whose progress comes back through request states and flags.
 */
import type { SyntheticEvent } from 'react'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { event, type ViewContext, view } from '#page/core'
import {
  cn,
  LedgerHint,
  LedgerTitle,
  timeAgo,
  UiAccountAvatar,
  UiBadge,
  UiIcon,
  UiKitButton,
  UiPopoverToggle,
} from '#page/kit'
import { type Review, remoteQuery } from '#protocol'
import { formFlag } from '../request'
import { LinkButton } from './link-button'
import { RequestForm } from './request-form'

/** A press here is none beside the text: what is selected there stays selected. */
const staysHere = (event: SyntheticEvent) => event.stopPropagation()

/**
 * Has to stay positioned: the open button's ::after layer takes its size from the row.
 */
const row =
  'tw:group tw:relative tw:grid tw:grid-cols-[24px_minmax(0,1fr)_auto] tw:items-start tw:gap-x-3 tw:py-1.5 tw:pr-4 tw:pl-3 tw:transition-colors tw:hover:bg-light-ui-off'

/**
 * The ::after layer spreads the button over the whole row. Other controls in a row therefore sit
 * in a later box with position relative, or this layer would catch their presses. The topic
 * carries the draft id because enterReview turns away a topic without it.
 */
function openButton({ dispatch }: ViewContext, { id, draftId }: Review, label: string) {
  return (
    <button
      type="button"
      className="tw:truncate tw:text-left tw:font-medium tw:text-foreground tw:after:absolute tw:after:inset-0"
      onClick={() => dispatch(event('switch-topic', { topic: ['reviews', id, draftId] }))}
    >
      {label}
    </button>
  )
}

const Again = view('reviews/again', (_props, { translate }) => (
  <UiBadge className="tw:ml-2">{translate('reviews.re', 'Re')}</UiBadge>
))

/** Whoever asked for a review takes it back. They may be gone, so those who manage the script can, too. */
const mayArchive = ({ subscribe }: ViewContext, { ownerId, scriptId }: Review) =>
  ownerId === subscribe('current-account')?.id || roleAtLeast(subscribe('script-role', scriptId), 'admin')

/**
 * The key asked for here must stay equal to the requestKey that 'archive-review' sets, or the
 * button won't show that it is loading.
 */
const ArchiveButton = view<{ reviewId: Id }>('reviews/archive-button', ({ reviewId }, { subscribe, translate }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    icon="phosphor/archive"
    tooltip={translate('reviews.archive', 'Archive review')}
    loading={subscribe('request-state', `archive-review ${reviewId}`)?.loading}
    event={event('archive-review', { reviewId })}
  />
))

/** A review that somebody writes or has written. */
const ReviewItem = view<{ reviewId: Id }>('reviews/review-item', ({ reviewId }, context) => {
  // Kept whole, since openButton and mayArchive take the context and not its parts.
  const { subscribe, translate } = context
  const review = subscribe('review-by-id', reviewId)
  if (!review) return null
  // Completed reviews come here whether or not they have a reviewer, hence the empty default.
  const { reviewerId = '', completedAt, createdAt, commentIds, reRequest, ownerId } = review
  const self = subscribe('current-account')
  // The reader's own account is already at hand, so only other reviewers are looked up by id.
  // Until such an account arrives, the name is empty and the avatar gets just the id.
  const account = reviewerId === self?.id ? self : subscribe('account-by-id', reviewerId)
  const name = reviewerId === self?.id ? translate('reviews.me', 'me') : (account?.name ?? '')
  // Counts from completion if there was one: created ten days ago and completed two days ago, a
  // review shows the age of two days, and the text below switches to 'completed' with it.
  const age = timeAgo(completedAt ?? createdAt, { translate })
  // Two actions wait for completion. Repeating is offered to the owner, and just while a draft is
  // open; archiving to whoever mayArchive admits.
  return (
    <li className={row}>
      <UiAccountAvatar account={{ ...account, id: reviewerId }} />
      <div className="tw:flex tw:min-w-0 tw:flex-col">
        <span className="tw:flex tw:items-center">
          {openButton(context, review, translate('reviews.by-reader', 'Review by %1', [name]))}
          {reRequest && <Again />}
        </span>
        <span className="tw:text-xs tw:text-muted-foreground">
          {completedAt === undefined
            ? translate('reviews.created', 'created %1', [age ?? ''])
            : translate('reviews.completed', 'completed %1', [age ?? ''])}
        </span>
      </div>
      <div className="tw:relative tw:flex tw:flex-col tw:items-end">
        <span className="tw:flex tw:items-center tw:gap-1 tw:text-muted-foreground">
          <UiIcon icon="phosphor/chats-circle" className="tw:text-icon" />
          {commentIds.length}
        </span>
        {completedAt !== undefined && ownerId === self?.id && subscribe('topic')[0] === 'drafts' && (
          <UiKitButton
            variant="link"
            className="tw:text-xs tw:text-foreground"
            label={translate('reviews.re-request', 'Re-request')}
            event={event('re-request-review', { reviewId })}
          />
        )}
        {completedAt !== undefined && mayArchive(context, review) && <ArchiveButton reviewId={reviewId} />}
      </div>
    </li>
  )
})

/** What was asked for and isn't concluded. */
const RequestItem = view<{ reviewId: Id }>('reviews/request-item', ({ reviewId }, context) => {
  const { subscribe, translate } = context
  const review = subscribe('review-by-id', reviewId)
  if (!review) return null
  const { reviewerId, email, info, createdAt, reRequest } = review
  // A request by link or email has no reviewer until somebody takes it up, so there may be no
  // account to look up.
  const account = reviewerId === undefined ? undefined : subscribe('account-by-id', reviewerId)
  // Somebody counts as asked through an account or an email. With an email, a given name is shown
  // in its place; a name without an email belongs to the review itself and is left to the title
  // below.
  const asked = account?.name ?? (email && (info.name || email))
  // With nobody asked, the title falls back step by step: the review's name, then the first line
  // of its context, then a general label. A context of 'Check act two\nThanks' gives 'Check act
  // two'.
  const title = asked
    ? translate('reviews.requested-from', 'Requested from %1', [asked])
    : info.name || review.context?.split('\n')[0] || translate('reviews.shareable', 'Shareable review')
  // The avatar or link icon follows the same test as the title, so the two agree. LinkButton
  // decides for itself whether there is still a link to show.
  return (
    <li className={row}>
      {asked ? (
        <UiAccountAvatar account={{ ...account, name: asked }} />
      ) : (
        <UiIcon icon="phosphor/link-simple" className="tw:m-1 tw:text-icon" />
      )}
      <div
        className={cn('tw:flex tw:min-w-0 tw:flex-col', !asked && 'tw:[&_button]:written tw:[&_button]:font-normal')}
      >
        <span className="tw:flex tw:items-center">
          {openButton(context, review, title)}
          {reRequest && <Again />}
        </span>
        <span className="tw:text-xs tw:text-muted-foreground">
          {translate('reviews.created', 'created %1', [timeAgo(createdAt, { translate }) ?? ''])}
        </span>
      </div>
      {mayArchive(context, review) && (
        <span className="tw:relative tw:flex">
          <LinkButton review={review} />
          <ArchiveButton reviewId={reviewId} />
        </span>
      )}
    </li>
  )
})

/** The reviews of the open script, those that wait for this reader first. */
function sortedReviews({ subscribe }: ViewContext) {
  const self = subscribe('current-account')?.id
  // Undefined until the script is loaded, which the panel then treats like a script without
  // reviews.
  const ids = subscribe('current-script')?.reviewIds ?? []
  // Drops reviews that haven't arrived yet along with removed ones, so the groups fill up as the
  // single reviews load.
  const reviews = ids.flatMap((id) => {
    const review = subscribe('review-by-id', id)
    return review && !review.removed ? [review] : []
  })
  const open = reviews.filter(({ completedAt }) => completedAt === undefined)
  // The test for undefined comes first because a signed-out reader has no id either; without it,
  // every open review lacking a reviewer would count as that reader's own.
  const others = open.filter(({ reviewerId }) => reviewerId === undefined || reviewerId !== self)
  // For reader 'u1', open reviews with reviewer 'u1', with reviewer 'u2', with just an email and
  // with neither go to mine, requested, requested and links. The reader's own come oldest first
  // and completed ones newest first, while the other two keep the script's order. Sorting works on
  // the new arrays made by filter, so the shared list isn't reordered.
  return {
    mine: open.filter((review) => !others.includes(review)).sort((a, b) => a.createdAt - b.createdAt),
    completed: reviews
      .filter(({ completedAt }) => completedAt !== undefined)
      .sort((a, b) => b.completedAt! - a.completedAt!),
    requested: others.filter(({ reviewerId, email }) => reviewerId ?? email),
    links: others.filter(({ reviewerId, email }) => !(reviewerId ?? email)),
  }
}

/** Who was asked to read the script, and what came of it. */
export const ReviewsPanel = view('reviews/reviews-panel', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // Without a script id the refresh button does nothing and doesn't spin.
  const scriptId = subscribe('current-script-id')
  const { mine, completed, requested, links } = sortedReviews(context)
  // The order here is the order on the page. Each group brings its own row view: ReviewItem tells
  // who writes and how many comments there are, RequestItem tells who was asked or what the link
  // is for.
  const sections = [
    [translate('reviews.from-me', 'Requested from me'), mine, ReviewItem],
    [translate('reviews.completed-ones', 'Completed reviews'), completed, ReviewItem],
    [translate('reviews.requested', 'Requested'), requested, RequestItem],
    [translate('reviews.links', 'Review links'), links, RequestItem],
  ] as const
  // Limited to the two kinds of topic from which a request can start: a snapshot is used as it is,
  // and a draft gets one taken on sending. While a review is being read the button is missing,
  // whatever the role.
  const canAsk = subscribe('script-editor-role?') && ['drafts', 'snapshots'].includes(subscribe('topic')[0])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps presses from the sheet beside it
    <div onMouseDown={staysHere}>
      <div className="tw:flex tw:items-center tw:pr-3 tw:pl-12">
        <h2 className="tw:flex-1 tw:font-medium">{translate('reviews.reviews', 'Reviews')}</h2>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrows-clockwise"
          tooltip={translate('reviews.refresh', 'Refresh')}
          spinning={scriptId !== undefined && subscribe('fetch-state', 'scripts', scriptId)?.inFlight}
          onClick={() =>
            scriptId && dispatch(event('remote-query-fetch', { ...remoteQuery('scripts', scriptId), force: true }))
          }
        />
        {canAsk && (
          <UiPopoverToggle
            flagKey={formFlag}
            align="end"
            aria-label={translate('reviews.ask', 'Ask for a review')}
            trigger={
              <UiKitButton
                variant="quiet"
                size="sm"
                icon="phosphor/plus"
                pressed={subscribe('ui-flag-open?', formFlag) === true}
                tooltip={translate('reviews.ask', 'Ask for a review')}
                event={event('toggle-review-request-form', {})}
              />
            }
          >
            <RequestForm />
          </UiPopoverToggle>
        )}
      </div>
      {sections.map(([title, reviews, Item]) =>
        reviews.length === 0 ? null : (
          <section key={title}>
            <LedgerTitle>{title}</LedgerTitle>
            <ul>
              {reviews.map(({ id }) => (
                <Item key={id} reviewId={id} />
              ))}
            </ul>
          </section>
        ),
      )}
      {sections.every(([, reviews]) => reviews.length === 0) && (
        <div className="tw:pt-3">
          <LedgerHint>{translate('reviews.none', 'No reviews for this screenplay yet.')}</LedgerHint>
        </div>
      )}
    </div>
  )
})
