import type { ComponentProps } from 'react'
import { cn } from '../class-names'

/** One key as a cap; in a tooltip it takes the tooltip's colours. */
export const Kbd = ({ className, ...props }: ComponentProps<'kbd'>) => (
  <kbd
    data-slot="kbd"
    className={cn(
      'tw:inline-flex tw:h-5 tw:min-w-5 tw:items-center tw:justify-center tw:gap-1 tw:rounded-sm tw:bg-light-ui-off tw:px-1 tw:font-ui tw:text-xs tw:leading-none tw:font-medium tw:text-faint-foreground tw:select-none',
      'tw:in-data-highlighted:text-muted-foreground tw:in-data-[slot=tooltip-content]:bg-ui-off tw:in-data-[slot=tooltip-content]:text-muted-foreground',
      className,
    )}
    {...props}
  />
)

/** The keys of one combination. */
export const KbdGroup = ({ className, ...props }: ComponentProps<'kbd'>) => (
  <kbd data-slot="kbd-group" className={cn('tw:inline-flex tw:items-center tw:gap-0.5', className)} {...props} />
)
