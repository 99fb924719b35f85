/*
 * Turns a variant and a size into a class list and puts it on a native button. The switched-off
 * look hangs on the `data-off` attribute and not on `:disabled`, so a caller can grey a button out
 * and still let it take the focus. The attribute has to be absent, not `false`, when the button is
 * on, because the `data-off:` classes ask only whether it is there. The remaining props are spread
 * last and so override the type and the data attributes; `className` is taken out first, so it
 * adds to the classes of the variant and does not replace them.
 */
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'

/** What makes something look like a button; also for links and triggers that are none. */
export const buttonVariants = cva(
  [
    'tw:inline-flex tw:shrink-0 tw:items-center tw:justify-center tw:gap-1.5 tw:rounded-md tw:text-sm tw:font-medium tw:whitespace-nowrap tw:select-none',
    'tw:transition-colors tw:[&_svg]:pointer-events-none',
    'tw:aria-disabled:cursor-default',
  ],
  {
    variants: {
      variant: {
        primary: [
          'tw:bg-primary tw:text-primary-foreground tw:hover:bg-primary-hover tw:active:bg-primary-pressed',
          'tw:data-off:bg-primary-wash tw:data-off:text-faint-foreground tw:data-off:[&_svg]:opacity-50',
        ],
        outline: [
          'tw:bg-page tw:text-foreground tw:inset-ring tw:inset-ring-dark-ui-off tw:hover:tint tw:active:tint-strong tw:data-popup-open:tint',
          'tw:data-off:bg-transparent tw:data-off:bg-none tw:data-off:text-faint-foreground tw:data-off:inset-ring-border tw:data-off:[&_svg]:opacity-50',
        ],
        quiet: [
          'tw:text-muted-foreground tw:hover:bg-light-ui-off tw:hover:text-foreground tw:active:bg-ui-off tw:data-popup-open:bg-light-ui-off tw:data-popup-open:text-foreground',
          'tw:data-off:bg-transparent tw:data-off:text-faint-foreground tw:data-off:[&_svg]:opacity-50',
        ],
        link: 'tw:text-primary-text tw:underline-offset-3 tw:hover:underline tw:data-off:text-faint-foreground tw:data-off:no-underline',
        destructive: [
          'tw:bg-destructive-fill tw:text-white tw:hover:tint tw:active:tint-strong',
          'tw:data-off:bg-destructive-wash tw:data-off:bg-none tw:data-off:text-faint-foreground tw:data-off:[&_svg]:opacity-50',
        ],
      },
      size: {
        xs: 'tw:h-6 tw:px-2 tw:text-xs tw:touch:finger-y tw:touch:h-9 tw:touch:min-w-11 tw:phone:px-3 tw:phone:text-sm',
        sm: 'tw:h-7 tw:px-2 tw:touch:finger-y tw:touch:h-9 tw:touch:min-w-11 tw:phone:px-3',
        default: 'tw:h-8 tw:px-3 tw:touch:h-11',
        lg: 'tw:h-10 tw:px-4 tw:touch:h-11',
        'icon-xs': 'tw:size-6 tw:touch:size-11',
        'icon-sm': 'tw:size-7 tw:touch:size-11',
        icon: 'tw:size-8 tw:touch:size-11',
        'icon-lg': 'tw:size-10 tw:touch:size-11',
        'icon-touch': 'tw:size-11',
        text: 'tw:h-5 tw:touch:finger',
      },
    },
    compoundVariants: [
      {
        variant: 'quiet',
        size: ['icon-xs', 'icon-sm', 'icon', 'icon-lg', 'icon-touch'],
        className: 'tw:text-icon',
      },
    ],
    defaultVariants: { variant: 'primary', size: 'default' },
  },
)

/**
 * Follows the table above by itself: today it is primary, outline, quiet, link or destructive.
 * `NonNullable` takes away the null and undefined that cva allows for each variant.
 */
export type ButtonVariant = NonNullable<VariantProps<typeof buttonVariants>['variant']>

/**
 * With both left out cva picks primary and default, which gives `tw:h-8 tw:px-3`. The
 * `data-variant` below repeats that fallback by hand, so the two must change together.
 */
type ButtonProps = ComponentProps<'button'> & VariantProps<typeof buttonVariants>

/** The bare part; views use `UiKitButton`. */
export const Button = ({ variant, size, className, ...props }: ButtonProps) => (
  <button
    type="button"
    data-slot="button"
    data-variant={variant ?? 'primary'}
    data-off={props.disabled || undefined}
    className={cn(buttonVariants({ variant, size }), className)}
    {...props}
  />
)
