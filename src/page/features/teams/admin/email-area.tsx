/*
 * Lets an admin collect addresses for a team or organization and submit them. The text lives in
 * the page's database under `id`, not in this component, so the submit event needs to carry no
 * addresses. Dropped and chosen files both go through `take`, which reads them and hands the
 * result over as `team-emails-read`.
 */
import { useEffect } from 'react'
import { type AppEvent, event, view } from '#page/core'
import { FileDropArea, UiFileButton, UiKitButton, type UiKitButtonProps, UiTextarea } from '#page/kit'
import { readAddressFiles } from '../addresses'

interface EmailAreaProps {
  /** The team or organization that they are for. */
  id: string
  /**
   * Has to be unique in the document: the hint's id is derived from it, and the effect below finds
   * the textarea by it.
   */
  elementId: string
  submit: { label: string; event: AppEvent }
  /** Another thing to do with the same addresses. */
  other?: UiKitButtonProps
  variant?: 'primary' | 'outline'
  /**
   * Holds for both buttons, but `other` is spread after it and may bring its own value.
   */
  disabled?: boolean
}

const files = '.csv,.txt'

/** A list of addresses: typed, pasted, or from files. */
export const EmailArea = view<EmailAreaProps>('teams/email-area', (props, { subscribe, dispatch, translate }) => {
  const { id, elementId, submit, other, variant = 'primary', disabled = false } = props
  const value = subscribe('typed-addresses', id)
  const take = async (chosen: readonly File[]) => {
    const addresses = await readAddressFiles(chosen)
    // Files in which nothing looks like an address give an empty text, and the field is left
    // alone.
    if (addresses) dispatch(event('team-emails-read', { id, addresses }))
  }
  // All of it was taken: the next list can follow.
  useEffect(() => {
    // An empty string means that the field was emptied; undefined means that nothing was kept for
    // this id, and moves no focus.
    const field = value === '' ? document.getElementById(elementId) : null
    // Takes the focus only if it is already within this area, for instance on the submit button,
    // so that someone working elsewhere is not pulled away.
    if (field?.closest('[data-slot=file-drop-area]')?.contains(document.activeElement)) field.focus()
  }, [value, elementId])
  return (
    <FileDropArea
      accept={files}
      onFiles={take}
      className="tw:flex tw:flex-col tw:gap-3 tw:rounded-md tw:data-dragging:outline-2 tw:data-dragging:outline-offset-4 tw:data-dragging:outline-ring"
    >
      <UiTextarea
        id={elementId}
        rows={6}
        aria-label={translate('teams.email', 'Enter email')}
        placeholder={translate('teams.email', 'Enter email')}
        aria-describedby={`${elementId}-hint`}
        className="tw:h-20 tw:@3xl:h-auto"
        autoComplete="off"
        spellCheck={false}
        value={value ?? ''}
        keys={{ 'M-Enter': submit.event }}
        onChange={(text) => dispatch(event('type-addresses', { id, text }))}
      />
      <p id={`${elementId}-hint`} className="tw:text-xs tw:text-muted-foreground">
        {translate(
          'teams.email-hint',
          'You can enter multiple email addresses or drop a .csv/.txt file onto this area',
        )}
      </p>
      <div className="tw:flex tw:flex-wrap tw:items-center tw:justify-end tw:gap-2">
        <UiFileButton
          variant="link"
          className="tw:mr-auto"
          accept={files}
          label={translate('teams.choose-file', 'Choose file')}
          onFile={(file) => take([file])}
        />
        {other && <UiKitButton variant="outline" disabled={disabled} {...other} />}
        <UiKitButton variant={variant} disabled={disabled} {...submit} />
      </div>
    </FileDropArea>
  )
})
