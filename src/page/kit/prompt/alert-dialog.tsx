/*
 * Lays out a question: an optional icon beside title and description, a body that scrolls when it
 * is too tall, and a footer that stays below it. It holds no state and handles no events; buttons
 * and inputs come in from the caller as nodes.
 */
import type { ReactNode } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { DialogDescription, DialogFooter, DialogTitle, dialogFrame } from '../modal/dialog-content'

interface UiAlertDialogProps {
  title?: ReactNode
  /**
   * Lets other elements name themselves by the title through `aria-labelledby`.
   */
  titleId?: string
  description?: ReactNode
  /**
   * Also decides `data-size`: 'sm' with an icon, 'default' without.
   */
  icon?: IconId
  /**
   * Colours only the box behind the icon, so without an icon it changes nothing.
   */
  tone?: 'default' | 'warn' | 'destructive'
  footer?: ReactNode
  /**
   * When these render nothing, the body is empty and hides itself, margin included.
   */
  children?: ReactNode
}

const tones = {
  default: 'tw:bg-light-ui-off tw:text-icon',
  warn: 'tw:bg-warn-wash tw:text-warn',
  destructive: 'tw:bg-destructive-wash tw:text-destructive',
}

/** The frame of a question. */
export const UiAlertDialog = (props: UiAlertDialogProps) => {
  const { title, titleId, description, icon, tone = 'default', footer, children } = props
  return (
    <div
      data-slot="alert-dialog-content"
      data-size={icon ? 'sm' : 'default'}
      className={cn(dialogFrame, 'tw:max-w-96')}
    >
      <div className="tw:min-h-0 tw:flex-auto tw:overflow-y-auto tw:px-6 tw:pt-5 tw:pb-5">
        <div className="tw:flex tw:gap-4">
          {icon && (
            <span
              data-slot="alert-dialog-media"
              className={cn('tw:grid tw:size-10 tw:shrink-0 tw:place-items-center tw:rounded-md', tones[tone])}
            >
              <UiIcon icon={icon} size={20} />
            </span>
          )}
          <div className="tw:flex tw:min-w-0 tw:flex-col tw:gap-1">
            <DialogTitle id={titleId}>{title}</DialogTitle>
            {description && <DialogDescription>{description}</DialogDescription>}
          </div>
        </div>
        <div data-slot="alert-dialog-body" className="tw:mt-4 tw:flex tw:flex-col tw:gap-4 tw:empty:hidden">
          {children}
        </div>
      </div>
      {footer && <DialogFooter>{footer}</DialogFooter>}
    </div>
  )
}
