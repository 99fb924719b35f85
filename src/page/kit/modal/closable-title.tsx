import { event, view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { DialogTitle } from './dialog-content'
import { modalTitleId } from './modal-registry'

/** The `header` of a dialog in which there is nothing to decide. */
export const UiClosableTitle = view<{ title: string }>('kit/ui-closable-title', ({ title }, { translate }) => (
  <div className="tw:flex tw:items-center tw:justify-between">
    <DialogTitle id={modalTitleId}>{title}</DialogTitle>
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/x"
      className="tw:-mr-2"
      tooltip={translate('dialog.close', 'Close')}
      event={event('close-modal')}
    />
  </div>
))
