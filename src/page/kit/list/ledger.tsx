import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'

/*
 * What every list in the sidebars is made of: a narrow column for a number or a colour, then what was written, then its
 * measure, flush right.
 */

export const Ledger = ({ className, ...props }: ComponentProps<'div'>) => (
  <div className={cn('tw:flex tw:flex-col tw:pt-1 tw:pb-3', className)} {...props} />
)

/** Rows reach from edge to edge of what scrolls: the ring lies within them. */
const ringInside = 'tw:focus-visible:-outline-offset-2'

interface LedgerTitleProps {
  /** Nothing stands above it that it has to keep away from. */
  first?: boolean
  /** Under another title. */
  level?: number
  onClick?: () => void
  children: ReactNode
}

export const LedgerTitle = ({ first = false, level = 0, onClick, children }: LedgerTitleProps) => {
  const Title = onClick ? 'button' : 'h3'
  return (
    <Title
      className={cn(
        'tw:block tw:w-full tw:truncate tw:pr-4 tw:pl-12 tw:text-xs tw:leading-7 tw:touch:leading-11 tw:font-medium tw:text-faint-foreground',
        !first && 'tw:pt-3',
        onClick && cn(ringInside, 'tw:transition-colors tw:hover:text-foreground'),
      )}
      style={level > 0 ? { paddingLeft: `calc(var(--spacing) * ${12 + 3 * level})` } : undefined}
      {...(onClick && { type: 'button', onClick })}
    >
      {children}
    </Title>
  )
}

/** In place of a list that is still empty. */
export const LedgerHint = ({ children }: { children: ReactNode }) => (
  <p className="tw:pr-4 tw:pl-12 tw:text-faint-foreground tw:text-pretty">{children}</p>
)

/** Where something lands between two rows that is dragged there. */
export const ledgerLine = 'tw:px-4 tw:bg-clip-content'

interface LedgerCells {
  /** A number or a dot. */
  first?: ReactNode
  written: ReactNode
  measure?: ReactNode
}

const row =
  'tw:relative tw:grid tw:h-6.5 tw:touch:h-11 tw:shrink-0 tw:grid-cols-[var(--ledger-first,20px)_1fr_auto] tw:items-baseline tw:gap-x-3 tw:pr-5 tw:pl-4 tw:leading-6.5 tw:touch:leading-11 tw:text-muted-foreground'

/** The numbers of a production, such as "X001A", take the room that they need. */
const isLong = (first: ReactNode) => typeof first === 'string' && first.length > 4

/** For what holds the rows: all of them give that room as soon as one needs it. */
export const roomForLong = 'tw:has-data-long:[--ledger-first:42px]'

/** What doesn't fit can be read where the pointer rests. */
const whole = (written: ReactNode) => (typeof written === 'string' ? { title: written } : {})

const Cells = ({ first, written, measure }: LedgerCells) => (
  <>
    <span className="tw:justify-self-end tw:has-[>svg]:self-center tw:text-xs tw:leading-6.5 tw:touch:leading-11 tw:text-faint-foreground tw:tabular-nums tw:group-aria-[current]/row:text-foreground">
      {first}
    </span>
    <span className="tw:written tw:truncate tw:text-xs tw:leading-6.5 tw:touch:leading-11" {...whole(written)}>
      {written}
    </span>
    {/* A letter without width: rows without a measure stand on the same line as those with one. */}
    <span className="tw:text-xs tw:leading-6.5 tw:touch:leading-11 tw:text-faint-foreground tw:tabular-nums tw:before:content-['\200b']">
      {measure}
    </span>
  </>
)

/** In the first column, for places that have no number. */
export const LedgerIcon = ({ icon }: { icon: IconId }) => (
  <UiIcon icon={icon} className="tw:block tw:group-aria-[current]/row:text-primary-text" />
)

interface LedgerLinkProps extends LedgerCells, Omit<ComponentProps<'button'>, 'children'> {
  /** Where the writer is; the mark lies on the side of the page. */
  current?: boolean
}

/** A row that leads to what it names. */
export const LedgerLink = ({ first, written, measure, current = false, className, ...props }: LedgerLinkProps) => (
  <button
    type="button"
    aria-current={current ? 'location' : undefined}
    data-long={isLong(first) || undefined}
    className={cn(
      row,
      ringInside,
      isLong(first) && 'tw:grid-cols-[var(--ledger-first,auto)_1fr_auto]',
      'tw:group/row tw:w-full tw:text-left tw:transition-colors tw:hover:text-foreground',
      current &&
        'tw:text-foreground tw:after:absolute tw:after:inset-y-0.75 tw:after:right-0 tw:after:w-0.75 tw:after:bg-mark',
      className,
    )}
    {...props}
  >
    <Cells {...{ first, written, measure }} />
  </button>
)
