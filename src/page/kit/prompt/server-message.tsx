/*
 * Shows the message that stands in the state as an alert dialog, and nothing while there is none.
 * A press on a button first takes the message away and then sends whatever the button carries.
 */
import { event, view } from '#page/core'
import { dispatchAll } from '../action'
import { UiKitButton } from '../button/kit-button'
import { modalTitleId } from '../modal/modal-registry'
import { UiAlertDialog } from './alert-dialog'

/** A message that the server or a handler placed in the state. */
export const UiServerMessageDialog = view('kit/ui-server-message-dialog', (_props, context) => {
  const { subscribe, dispatch } = context
  const message = subscribe('server-message')
  if (!message) return null
  // An empty list counts like a missing one, so the dialog has at least one button to leave by.
  const buttons = message.buttons?.length ? message.buttons : [{ label: 'OK', primary: true }]
  return (
    <UiAlertDialog
      titleId={modalTitleId}
      title={message.title}
      description={message.message}
      footer={buttons.map((button, index) => (
        <UiKitButton
          key={`${button.label}--${index}`}
          variant={button.primary ? 'primary' : 'outline'}
          label={button.label}
          data-autofocus={button.primary || undefined}
          onClick={() => {
            // Closing goes first: sent last, it could take away a new message that the button's
            // events had just placed.
            dispatch(event('close-server-message'))
            dispatchAll(dispatch, button.events)
            if (button.event) dispatch(button.event)
          }}
        />
      ))}
    />
  )
})
