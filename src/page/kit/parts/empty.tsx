import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'

export interface UiEmptyStateProps extends Omit<ComponentProps<'div'>, 'title' | 'content'> {
  title?: ReactNode
  label?: ReactNode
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

/** A sheet that has hardly begun, drawn with the bars of its elements. */
export const EmptySheet = () => (
  <span
    aria-hidden
    className="tw:mb-2 tw:block tw:h-40 tw:w-31 tw:rounded-sheet tw:bg-popover tw:pt-4 tw:pl-5 tw:shadow-page"
  >
    {lines.map(({ width, indent, gap, mark }, index) => (
      <span
        key={index}
        className={cn('tw:mb-1 tw:block tw:h-[3px]', gap && 'tw:mt-2', mark ? 'tw:bg-mark' : 'tw:bg-ui-off')}
        style={{ width: width * 6, marginLeft: indent * 6 }}
      />
    ))}
  </span>
)

/** Where there is nothing yet: one sentence and one way on. */
export const UiEmptyState = ({ title, label, icon, media, content, className, ...props }: UiEmptyStateProps) => (
  <div
    data-slot="empty"
    className={cn(
      'tw:flex tw:w-full tw:min-w-0 tw:flex-1 tw:flex-col tw:items-center tw:justify-center tw:gap-4 tw:p-6 tw:text-center tw:text-balance',
      className,
    )}
    {...props}
  >
    {media !== undefined ? (
      media
    ) : icon ? (
      <span data-slot="empty-icon" className="tw:grid tw:size-8 tw:place-items-center tw:rounded-md tw:bg-light-ui-off">
        <UiIcon icon={icon} className="tw:text-icon" />
      </span>
    ) : (
      <EmptySheet />
    )}
    <div data-slot="empty-header" className="tw:flex tw:max-w-96 tw:flex-col tw:gap-1">
      {title && (
        <h2 data-slot="empty-title" className="tw:text-lg tw:font-semibold">
          {title}
        </h2>
      )}
      {label && (
        <p data-slot="empty-description" className="tw:text-muted-foreground">
          {label}
        </p>
      )}
    </div>
    {content && <div data-slot="empty-content">{content}</div>}
  </div>
)
