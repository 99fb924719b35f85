import type { ReactNode } from 'react'
import { event, view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { DialogTitle, dialogFrame } from './dialog-content'
import { modalTitleId } from './modal-registry'

interface UiDetailsDialogProps {
  title: ReactNode
  subtitle?: ReactNode
  className?: string
  children?: ReactNode
}

/** The frame of a dialog that shows one thing and can be left at any time. */
export const UiDetailsDialog = view<UiDetailsDialogProps>(
  'kit/ui-details-dialog',
  ({ title, subtitle, className, children }, { translate }) => (
    <div data-slot="dialog-content" className={cn(dialogFrame, 'tw:relative tw:max-w-128', className)}>
      <div className="tw:flex tw:shrink-0 tw:flex-col tw:gap-1 tw:py-5 tw:pr-14 tw:pl-6">
        <DialogTitle id={modalTitleId}>{title}</DialogTitle>
        {subtitle && <p className="tw:text-muted-foreground">{subtitle}</p>}
      </div>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/x"
        className="tw:absolute tw:top-4 tw:right-4"
        tooltip={translate('dialog.close', 'Close')}
        // What is being typed is kept when its field loses the keyboard.
        onClick={() => (document.activeElement as HTMLElement | null)?.blur()}
        event={event('close-modal')}
      />
      <div className="tw:min-h-0 tw:overflow-y-auto tw:px-6 tw:pb-6">{children}</div>
    </div>
  ),
)
