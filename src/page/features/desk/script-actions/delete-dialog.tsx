/*
 * Asks the writer to type a phrase before a script is deleted. The desk's pendingDelete id opens
 * the dialog and tells the form which script is meant. The typed text lives in the 'delete-script'
 * form of the shared state, so each keystroke goes out as an event and comes back through
 * subscribe. Once the text matches, the button is enabled and submitting dispatches
 * 'delete-script'. Progress and errors return through the request state, under a key made from the
 * script's id.
 */
import type { FormEvent } from 'react'
import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { ModalHost, UiAlertDialog, UiKitButton, UiTextField } from '#page/kit'
import { confirms, deleteRequestKey } from './delete'

const DeleteForm = view<{ scriptId: Id }>('desk/delete-form', ({ scriptId }, context) => {
  const { subscribe, dispatch, translate } = context
  const script = subscribe('known-script', scriptId)
  // Before the first request there is no state under this key, so loading and error are both
  // undefined. The key has to be built with deleteRequestKey, or the dialog would miss what the
  // request reports.
  const { loading, error } = subscribe('request-state', deleteRequestKey(scriptId)) ?? {}
  const title = script ? documentTitle(script, { translate }).trim() : ''
  // For a script titled "Bell Weather" with the default word, the phrase is "delete Bell Weather".
  // The instructions show this same string, so what is asked for and what is compared can't drift
  // apart.
  const phrase = `${translate('delete-script.word', 'delete')} ${title}`
  const typed = String(subscribe('form-field', 'delete-script', 'confirmation') ?? '')
  const isConfirmed = confirms(typed, phrase)
  const submit = (formEvent: FormEvent) => {
    // Without this the browser would send the form itself and load a page.
    formEvent.preventDefault()
    // The check stands here as well as on the button, so a submit without the right phrase does
    // nothing. The event carries no id: its handler takes pendingDelete from the state.
    if (isConfirmed) dispatch(event('delete-script'))
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiAlertDialog
        icon="phosphor/warning"
        tone="destructive"
        titleId="delete-script-title"
        title={translate('delete-script.title', 'Delete Script "%1"', [title])}
        description={translate(
          'delete-script.warning',
          'Nobody can open a deleted script, and after a month it is erased. We recommend archiving it instead.',
        )}
        footer={
          <>
            <UiKitButton
              variant="outline"
              label={translate('delete-script.cancel', 'Cancel')}
              event={event('cancel-delete-script')}
            />
            <UiKitButton
              variant="destructive"
              submit
              label={translate('delete-script.delete', 'Delete')}
              loading={loading}
              disabled={!isConfirmed}
            />
          </>
        }
      >
        <p id="delete-confirm-instructions">
          {translate(
            'delete-script.instructions',
            'Please confirm by typing "%1" below. The text is case sensitive. Do not include the quotation marks or any extra spaces.',
            [phrase],
          )}
        </p>
        <UiTextField
          autoFocus
          autoComplete="off"
          aria-label={translate('delete-script.confirmation', 'Confirmation')}
          aria-describedby="delete-confirm-instructions"
          placeholder={translate('delete-script.confirmation', 'Confirmation')}
          value={typed}
          onChange={(value) =>
            dispatch(
              event('set-form-field', { form: 'delete-script', field: 'confirmation', value: String(value ?? '') }),
            )
          }
          error={
            error &&
            (error.message
              ? translate('delete-script.error', 'Error: %1', [error.message])
              : translate('delete-script.failed', 'Error deleting script, try again later.'))
          }
        />
      </UiAlertDialog>
    </form>
  )
})

/** What can't be undone is asked for in writing. */
export const DeleteScriptDialog = view('desk/delete-script-dialog', (_props, { subscribe }) => {
  // Undefined means closed. The form is mounted only while there is an id, so its scriptId is
  // always set.
  const scriptId = subscribe('desk-ui')?.pendingDelete
  return (
    <ModalHost
      open={scriptId !== undefined}
      role="alertdialog"
      closeEvent={event('cancel-delete-script')}
      aria-labelledby="delete-script-title"
    >
      {scriptId !== undefined && <DeleteForm scriptId={scriptId} />}
    </ModalHost>
  )
})
