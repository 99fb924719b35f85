import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { Alert, AlertAction, AlertDescription, AlertTitle, type AlertVariant } from '../parts/alert'

export interface UiAlertProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode
  /** What there is to say about it. */
  label?: ReactNode
  variant?: AlertVariant
  icon?: IconId
  /** At the right: a button or a link. */
  action?: ReactNode
}

/** A few lines that stand out from what lies around them. Without a title they stand beside the middle of the rest. */
export const UiAlert = ({ title, label, icon, action, className, ...props }: UiAlertProps) => (
  <Alert className={cn(!title && 'tw:items-center tw:[&>svg]:mt-0', className)} {...props}>
    {icon && <UiIcon icon={icon} />}
    {title && <AlertTitle>{title}</AlertTitle>}
    {label && <AlertDescription className={title ? undefined : 'tw:row-span-2'}>{label}</AlertDescription>}
    {action && <AlertAction>{action}</AlertAction>}
  </Alert>
)
