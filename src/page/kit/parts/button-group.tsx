import { mergeProps } from '@base-ui/react/merge-props'
import { useRender } from '@base-ui/react/use-render'
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'
import { Separator } from './separator'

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

/** Words among the controls; `render` makes them another element, such as a label. */
export const ButtonGroupText = ({ render, className, ...props }: useRender.ComponentProps<'div'>) =>
  useRender({
    render,
    defaultTagName: 'div',
    props: mergeProps<'div'>(
      {
        className: cn(
          'tw:flex tw:items-center tw:gap-2 tw:rounded-md tw:bg-light-ui-off tw:px-2.5 tw:font-medium tw:inset-ring tw:inset-ring-dark-ui-off',
          className,
        ),
      },
      { 'data-slot': 'button-group-text', ...props } as ComponentProps<'div'>,
    ),
  })

/** A line between controls that have no edge of their own. */
export const ButtonGroupSeparator = ({
  orientation = 'vertical',
  className,
  ...props
}: ComponentProps<typeof Separator>) => (
  <Separator
    data-slot="button-group-separator"
    orientation={orientation}
    className={cn(
      'tw:relative tw:m-0! tw:self-stretch tw:bg-dark-ui-off tw:[[data-variant=primary]+&]:bg-primary-foreground/30',
      className,
    )}
    {...props}
  />
)
