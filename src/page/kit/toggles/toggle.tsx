import { Toggle as Primitive } from '@base-ui/react/toggle'
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'

export const toggleVariants = cva(
  [
    'tw:inline-flex tw:shrink-0 tw:items-center tw:justify-center tw:gap-1.5 tw:rounded-md tw:px-2 tw:font-medium tw:whitespace-nowrap tw:text-muted-foreground tw:transition-colors tw:hover:tint tw:hover:text-foreground tw:focus-visible:z-10',
    'tw:data-pressed:bg-primary-wash tw:data-pressed:text-primary-text tw:data-disabled:text-faint-foreground tw:data-disabled:[&_svg]:opacity-50',
  ],
  {
    variants: {
      variant: {
        default: '',
        outline: 'tw:bg-page tw:inset-ring tw:inset-ring-dark-ui-off',
      },
      size: {
        sm: 'tw:h-7 tw:touch:h-11 tw:touch:min-w-11',
        default: 'tw:h-8 tw:touch:h-11 tw:touch:min-w-11',
        lg: 'tw:h-10 tw:touch:h-11 tw:touch:min-w-11',
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
)

export type ToggleLook = VariantProps<typeof toggleVariants>

type ToggleProps = Omit<ComponentProps<typeof Primitive>, 'className'> & ToggleLook & { className?: string }

/** The bare part of whatever is on or off; a tool in a bar is a `UiKitButton` with `pressed`. */
export const Toggle = ({ variant, size, className, ...props }: ToggleProps) => (
  <Primitive data-slot="toggle" className={cn(toggleVariants({ variant, size }), className)} {...props} />
)
