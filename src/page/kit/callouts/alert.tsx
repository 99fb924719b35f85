import type { ComponentProps, ReactNode } from 'react'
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

/** A few lines that stand out from what lies around them. */
export const UiAlert = ({ title, label, icon, action, ...props }: UiAlertProps) => (
  <Alert {...props}>
    {icon && <UiIcon icon={icon} />}
    {title && <AlertTitle>{title}</AlertTitle>}
    {label && <AlertDescription>{label}</AlertDescription>}
    {action && <AlertAction>{action}</AlertAction>}
  </Alert>
)
