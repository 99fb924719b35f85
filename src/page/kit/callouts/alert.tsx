import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'

const tones = {
  default: { box: 'tw:bg-light-ui-off', icon: 'tw:text-icon' },
  info: { box: 'tw:bg-info-wash', icon: 'tw:text-info' },
  success: { box: 'tw:bg-success-wash', icon: 'tw:text-success' },
  warn: { box: 'tw:bg-warn-wash', icon: 'tw:text-warn' },
  destructive: { box: 'tw:bg-destructive-wash', icon: 'tw:text-destructive' },
}

export interface UiAlertProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode
  /** What there is to say about it. */
  label?: ReactNode
  variant?: keyof typeof tones
  icon?: IconId
  /** At the right: a button or a link. */
  action?: ReactNode
}

/** A few lines that stand out from what lies around them. */
export const UiAlert = ({ title, label, variant = 'default', icon, action, className, ...props }: UiAlertProps) => (
  <div
    role="alert"
    data-slot="alert"
    className={cn('tw:flex tw:w-full tw:items-start tw:gap-3 tw:rounded-lg tw:p-3', tones[variant].box, className)}
    {...props}
  >
    {icon && <UiIcon icon={icon} className={cn('tw:mt-0.5', tones[variant].icon)} />}
    <div className="tw:min-w-0 tw:flex-1">
      {title && (
        <div data-slot="alert-title" className="tw:font-medium tw:text-balance">
          {title}
        </div>
      )}
      {label && (
        <div
          data-slot="alert-description"
          className="tw:text-pretty tw:text-muted-foreground tw:[&_a]:underline tw:[&_a]:underline-offset-3"
        >
          {label}
        </div>
      )}
    </div>
    {action && (
      <div data-slot="alert-action" className="tw:shrink-0">
        {action}
      </div>
    )}
  </div>
)
