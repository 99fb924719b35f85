/*
 * Supplies the building blocks of the review sheet: a two-column description list with a footer,
 * and the pieces that describe a review inside them. The description of the request is made of
 * rows, so it has to stand within the sheet body, whose grid places each label and its content.
 * The pieces that need state or translations are plain functions and use the view context that
 * their caller hands in.
 */
import type { ReactNode } from 'react'
import type { ViewContext } from '#page/core'
import { UiAccountAvatar } from '#page/kit'
import type { Review } from '#protocol'

/** The sheet has the script's own column: labels stand where the script has its margin. */
export const SheetRow = ({ label, children }: { label?: ReactNode; children: ReactNode }) => (
  <>
    <dt className="tw:justify-self-end tw:text-xs tw:leading-6 tw:text-muted-foreground tw:phone:justify-self-start">
      {label}
    </dt>
    <dd className="tw:min-w-0">{children}</dd>
  </>
)

/**
 * The rows are fragments, so each dt and dd is a direct child of this grid and takes one column. A
 * wrapper around a pair would put both in a single cell. On narrow screens there is one column and
 * labels stand above their content.
 */
export const SheetBody = ({ children }: { children: ReactNode }) => (
  <dl className="tw:grid tw:max-h-[60vh] tw:grid-cols-[112px_minmax(0,1fr)] tw:gap-x-4 tw:gap-y-3 tw:overflow-y-auto tw:pr-10 tw:pl-1 tw:pt-7 tw:pb-6 tw:max-md:grid-cols-1 tw:max-md:px-4">
    {children}
  </dl>
)

/**
 * The left padding lines the name up with the content column above: 4px of padding, 112px of label
 * and a 16px gap make 132px, which is pl-33 at the usual root font size. Change them together.
 */
export const SheetFoot = ({ name, children }: { name: ReactNode; children: ReactNode }) => (
  <footer className="tw:flex tw:flex-wrap tw:items-center tw:gap-2 tw:border-t tw:border-border tw:bg-light-ui-off/50 tw:py-3 tw:pr-6 tw:pl-33 tw:max-md:pl-4">
    <span className="tw:min-w-0 tw:flex-1 tw:truncate tw:text-muted-foreground">{name}</span>
    {children}
  </footer>
)

/**
 * Nothing here needs the comment ids, so a review without them can be shown as well as a complete
 * one.
 */
type Shown = Omit<Review, 'commentIds'>

/** Who asks, for what, and what they say about it. */
export function Request({ review, context, small }: { review: Shown; context: ViewContext; small?: boolean }) {
  const { subscribe, translate } = context
  const { info, full, outline, ownerId } = review
  const { lastPage } = subscribe('analysis') ?? {}
  // lastPage counts from zero: 0 means 1 page, 11 means 12. An unknown value stays undefined
  // instead of becoming NaN.
  const pages = lastPage === undefined ? undefined : lastPage + 1
  // Outline is tested first and wins even if full is set too; with neither, the review covers
  // selected paragraphs.
  const scope = outline
    ? translate('reviews.outline', 'Outline')
    : full
      ? translate('reviews.full', 'Full screenplay')
      : translate('reviews.selection', 'Selected paragraphs')
  // The comma belongs to this string, so the scope stands alone for an outline or while the page
  // count is unknown. Otherwise it reads like "Full screenplay, 12 pages".
  const length =
    !outline && pages
      ? `, ${pages === 1 ? translate('reviews.page', '1 page') : translate('reviews.pages', '%1 pages', [pages])}`
      : ''
  // The review itself carries the owner's id and name, so the avatar needs no account lookup.
  const owner = { id: ownerId, name: info.ownerName }
  return (
    <>
      <SheetRow label={<UiAccountAvatar account={owner} />}>
        <p>{translate('reviews.asks', '%1 asks for your review', [info.ownerName])}</p>
        {!small && (
          <>
            <h1 className="tw:written tw:py-1 tw:text-xl">{info.title}</h1>
            <p className="tw:text-muted-foreground">
              {info.author && `${translate('reviews.by', 'by %1', [info.author])}. `}
              {scope}
              {length}
            </p>
          </>
        )}
      </SheetRow>
      {info.logline && !small && (
        <SheetRow label={translate('reviews.logline', 'Logline')}>
          <p className="tw:written tw:leading-6">{info.logline}</p>
        </SheetRow>
      )}
      {review.context && (
        <SheetRow label={translate('reviews.context', 'Context')}>
          <p className="tw:written tw:leading-6 tw:whitespace-pre-wrap">{review.context}</p>
        </SheetRow>
      )}
    </>
  )
}

export function ReviewName({ review, context }: { review: Shown; context: ViewContext }) {
  // An empty name also falls through to the first line of the context: with no name and a context
  // of "First act" followed by more lines, the review is called "First act".
  const name = review.info.name || review.context?.split('\n')[0]
  return (
    <>
      {context.translate('reviews.review', 'Review')} <b className="tw:written tw:pl-1 tw:text-foreground">{name}</b>
    </>
  )
}
