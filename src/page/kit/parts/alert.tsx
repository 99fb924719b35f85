import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'

const alertVariants = cva(
  'tw:group/alert tw:grid tw:w-full tw:grid-cols-[1fr_auto] tw:items-start tw:gap-x-3 tw:rounded-lg tw:p-3 tw:has-[>svg]:grid-cols-[auto_1fr_auto] tw:[&>svg]:row-span-2 tw:[&>svg]:mt-0.5',
  {
    variants: {
      variant: {
        default: 'tw:bg-light-ui-off tw:[&>svg]:text-icon',
        info: 'tw:bg-info-wash tw:[&>svg]:text-info',
        success: 'tw:bg-success-wash tw:[&>svg]:text-success',
        warn: 'tw:bg-warn-wash tw:[&>svg]:text-warn',
        destructive: 'tw:bg-destructive-wash tw:[&>svg]:text-destructive',
      },
    },
    defaultVariants: { variant: 'default' },
  },
)

export type AlertVariant = NonNullable<VariantProps<typeof alertVariants>['variant']>

/** A few lines that stand out: an icon, a title, what there is to say, and one action at the right. */
export const Alert = ({ variant, className, ...props }: ComponentProps<'div'> & { variant?: AlertVariant }) => (
  <div role="alert" data-slot="alert" className={cn(alertVariants({ variant }), className)} {...props} />
)

export const AlertTitle = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="alert-title"
    className={cn(
      'tw:col-start-1 tw:min-w-0 tw:font-medium tw:text-balance tw:group-has-[>svg]/alert:col-start-2',
      className,
    )}
    {...props}
  />
)

export const AlertDescription = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="alert-description"
    className={cn(
      'tw:col-start-1 tw:min-w-0 tw:text-pretty tw:text-muted-foreground tw:group-has-[>svg]/alert:col-start-2 tw:[&_a]:underline tw:[&_a]:underline-offset-3 tw:[&_a:hover]:text-foreground',
      className,
    )}
    {...props}
  />
)

export const AlertAction = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="alert-action"
    className={cn(
      'tw:col-start-2 tw:row-span-2 tw:row-start-1 tw:group-has-[>svg]/alert:col-start-3',
      // Beside few words there is no room for it.
      'tw:max-sm:col-start-1 tw:max-sm:row-span-1 tw:max-sm:row-start-3 tw:max-sm:mt-2 tw:max-sm:group-has-[>svg]/alert:col-start-2',
      className,
    )}
    {...props}
  />
)
