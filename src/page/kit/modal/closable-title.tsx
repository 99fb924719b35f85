import type { ReactNode } from 'react'
import { UiCloseButton } from './close-button'
import { DialogTitle } from './dialog-content'
import { modalTitleId } from './modal-registry'

interface UiClosableTitleProps {
  title: ReactNode
  /** What there is to do beside it. */
  children?: ReactNode
}

/** The `header` of a dialog in which there is nothing to decide. */
export const UiClosableTitle = ({ title, children }: UiClosableTitleProps) => (
  <div className="tw:flex tw:items-center tw:gap-2">
    <DialogTitle id={modalTitleId} className="tw:flex-1">
      {title}
    </DialogTitle>
    {children}
    <UiCloseButton className="tw:-mr-2" />
  </div>
)
