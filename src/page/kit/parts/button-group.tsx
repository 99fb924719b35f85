import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'

/**
 * Joins controls into one: only the outer corners stay round, and neighbours share an edge. What a select leaves behind
 * its trigger has no slot and doesn't count.
 */
export const buttonGroupVariants = cva(
  'tw:isolate tw:flex tw:w-fit tw:items-stretch tw:touch:*:min-h-11 tw:has-[>[data-slot=button-group]]:gap-2 tw:*:focus-visible:relative tw:*:focus-visible:z-10 tw:[&>input]:flex-1',
  {
    variants: {
      orientation: {
        horizontal:
          'tw:[&>[data-slot]:has(~[data-slot])]:rounded-r-none tw:[&>[data-slot]~[data-slot]]:-ml-px tw:[&>[data-slot]~[data-slot]]:rounded-l-none',
        vertical:
          'tw:flex-col tw:[&>[data-slot]:has(~[data-slot])]:rounded-b-none tw:[&>[data-slot]~[data-slot]]:-mt-px tw:[&>[data-slot]~[data-slot]]:rounded-t-none',
      },
    },
    defaultVariants: { orientation: 'horizontal' },
  },
)

type Orientation = VariantProps<typeof buttonGroupVariants>

/** Controls that belong together, side by side or under each other. */
export const ButtonGroup = ({ orientation, className, ...props }: ComponentProps<'div'> & Orientation) => (
  <div
    role="group"
    data-slot="button-group"
    data-orientation={orientation}
    className={cn(buttonGroupVariants({ orientation }), className)}
    {...props}
  />
)
