/*
 * Fills a place that has no content yet with a centred picture, a heading, a sentence and a way
 * on. UiEmptyState chooses the picture: media where it is given, else the icon on a tile, else a
 * small drawn sheet; the other parts lay out and style. The sheet picks its table of lines by a
 * subscription and turns each line into a bar at 6px a unit, so width 4 with indent 6 is 24px wide
 * and stands 36px in. Props that UiEmptyState doesn't name go on to the outer div.
 */
import type { ComponentProps, ReactNode } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'

/**
 * React types title and content as string attributes of a div. Both are taken out first, as an
 * interface can't widen an inherited property to ReactNode.
 */
export interface UiEmptyStateProps extends Omit<ComponentProps<'div'>, 'title' | 'content'> {
  title?: ReactNode
  /**
   * Stands in a p, so it takes text and inline elements, not blocks.
   */
  label?: ReactNode
  /**
   * Counts only while media is undefined: with media null there is no picture, even if an icon is
   * given.
   */
  icon?: IconId
  /** In place of the small sheet; `null` for none. */
  media?: ReactNode
  /** The one button that leads on. */
  content?: ReactNode
}

/** Widths and indents of a few lines as a script has them, in twentieths of the sheet. */
const lines = [
  { width: 12, indent: 0 },
  { width: 14, indent: 0, gap: true },
  { width: 9, indent: 0 },
  { width: 4, indent: 6, gap: true },
  { width: 7, indent: 4 },
  { width: 6, indent: 4 },
  { width: 4, indent: 0, gap: true, mark: true },
]

/** Prose fills its lines. */
const proseLines: typeof lines = [
  { width: 9, indent: 0 },
  { width: 14, indent: 0, gap: true },
  { width: 14, indent: 0 },
  { width: 14, indent: 0 },
  { width: 8, indent: 0 },
  { width: 14, indent: 0, gap: true },
  { width: 4, indent: 0, gap: true, mark: true },
]

/** A sheet that has hardly begun, drawn with the bars of its elements. */
const EmptySheet = view('kit/empty-sheet', (_props, { subscribe }) => (
  <span
    aria-hidden
    className="tw:mb-2 tw:block tw:h-40 tw:w-31 tw:rounded-sheet tw:bg-popover tw:pt-4 tw:pl-5 tw:shadow-page"
  >
    {(subscribe('prose-edition?') ? proseLines : lines).map(({ width, indent, gap, mark }, index) => (
      <span
        key={index}
        className={cn('tw:mb-1 tw:block tw:h-[3px]', gap && 'tw:mt-2', mark ? 'tw:bg-mark' : 'tw:bg-ui-off')}
        style={{ width: width * 6, marginLeft: indent * 6 }}
      />
    ))}
  </span>
))

/**
 * The spread comes last, so a caller can replace data-slot; className is taken out before it and
 * merged with the classes here.
 */
export const Empty = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="empty"
    className={cn(
      'tw:flex tw:w-full tw:min-w-0 tw:flex-1 tw:flex-col tw:items-center tw:justify-center tw:gap-4 tw:p-6 tw:text-center tw:text-balance',
      className,
    )}
    {...props}
  />
)

const EmptyHeader = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="empty-header"
    className={cn('tw:flex tw:max-w-96 tw:flex-col tw:items-center tw:gap-1', className)}
    {...props}
  />
)

/** A picture as it is, or an icon on a tile. */
const EmptyMedia = ({
  variant = 'default',
  className,
  ...props
}: ComponentProps<'span'> & { variant?: 'default' | 'icon' }) => (
  <span
    data-slot="empty-icon"
    data-variant={variant}
    className={cn(
      'tw:mb-2 tw:grid tw:shrink-0 tw:place-items-center',
      variant === 'icon' && 'tw:size-8 tw:rounded-md tw:bg-light-ui-off tw:text-icon',
      className,
    )}
    {...props}
  />
)

const EmptyTitle = ({ className, children, ...props }: ComponentProps<'h2'>) => (
  <h2 data-slot="empty-title" className={cn('tw:text-lg tw:font-semibold', className)} {...props}>
    {children}
  </h2>
)

/**
 * Only links that are direct children are underlined; one inside another element keeps its own
 * look.
 */
const EmptyDescription = ({ className, ...props }: ComponentProps<'p'>) => (
  <p
    data-slot="empty-description"
    className={cn(
      'tw:text-muted-foreground tw:[&>a]:underline tw:[&>a]:underline-offset-3 tw:[&>a:hover]:text-foreground',
      className,
    )}
    {...props}
  />
)

/**
 * Has the same greatest width as the header, 24rem, so that the two line up.
 */
const EmptyContent = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="empty-content"
    className={cn('tw:flex tw:w-full tw:max-w-96 tw:flex-col tw:items-center tw:gap-2.5', className)}
    {...props}
  />
)

/** Where there is nothing yet: one sentence and one way on. */
export const UiEmptyState = ({ title, label, icon, media, content, ...props }: UiEmptyStateProps) => (
  <Empty {...props}>
    <EmptyHeader>
      {media !== undefined ? (
        media && <EmptyMedia>{media}</EmptyMedia>
      ) : icon ? (
        <EmptyMedia variant="icon">
          <UiIcon icon={icon} />
        </EmptyMedia>
      ) : (
        <EmptyMedia>
          <EmptySheet />
        </EmptyMedia>
      )}
      {title && <EmptyTitle>{title}</EmptyTitle>}
      {label && <EmptyDescription>{label}</EmptyDescription>}
    </EmptyHeader>
    {content && <EmptyContent>{content}</EmptyContent>}
  </Empty>
)
