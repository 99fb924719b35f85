/*
 * Asks for a name and for the parts of the open script that a new template keeps. The fields write
 * to the 'create-template' form state, and submitting sends an event without data, whose handler
 * reads that same state, checks the name and makes the request. The dialog closes when the request
 * has succeeded, through 'template-saved'.
 */
import type { FormEvent } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import { modalTitleId, UiDialogContent, UiFormToggle, UiTextField } from '#page/kit'

/**
 * Has to be the name that the handler reads and that 'open-create-template' clears; the type of
 * the form is looked up by it too.
 */
const form = 'create-template'

/** Keeps the text or the look of the open script for scripts to come. */
export const CreateTemplateDialog = view('templates/create-template-dialog', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // A cleared form has no flags, and a missing flag means that the part is kept, so everything
  // starts as included.
  const { name, withoutScript, withoutBeats, withoutNotes, withoutFormat, error } = (subscribe('form-state', form) ??
    {}) as Partial<Forms[typeof form]>
  const document = subscribe('document')
  // Parts that the script does not have get no toggle.
  const hasBeats = (document?.outline?.beats?.length ?? 0) > 0
  const hasNotes = (document?.notes?.length ?? 0) > 0
  // Lists the fields whose part is kept, though the names say the opposite. Beats or notes that
  // the script lacks count as left out whatever their flag says. With no beats, no notes and the
  // format switched off, the list is just withoutScript, so isLast locks the Script toggle and the
  // template cannot become empty.
  const chosen = Object.entries({
    withoutScript,
    withoutBeats: withoutBeats || !hasBeats,
    withoutNotes: withoutNotes || !hasNotes,
    withoutFormat,
  }).flatMap(([field, isLeftOut]) => (isLeftOut ? [] : field))
  /** Something has to be in it. */
  const isLast = (field: string) => chosen.length === 1 && chosen[0] === field
  const submit = (formEvent: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    formEvent.preventDefault()
    dispatch(event('save-outline-template'))
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId={modalTitleId}
        title={translate('templates.create-title', 'Create template')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('templates.cancel', 'Cancel'), event: event('close-modal') },
          {
            label: translate('templates.create', 'Create'),
            submit: true,
            loading: subscribe('request-state', 'create-template')?.loading,
          },
        ]}
      >
        <UiTextField
          id="new-template-name"
          label={translate('templates.choose-name', 'Choose a name')}
          placeholder={translate('templates.name-example', 'My Template')}
          autoFocus
          value={name ?? ''}
          error={error}
          onChange={(value) =>
            dispatch(event('set-form-field', { form, field: 'name', value } as ParamsOf<'set-form-field'>))
          }
        />
        <fieldset className="tw:flex tw:flex-col tw:gap-2">
          <legend className="tw:pb-2 tw:font-medium">{translate('templates.included', 'Included elements')}</legend>
          <UiFormToggle
            form={form}
            field="withoutScript"
            inverse
            label={translate('templates.script', 'Script')}
            disabled={isLast('withoutScript')}
          />
          {hasBeats && (
            <UiFormToggle
              form={form}
              field="withoutBeats"
              inverse
              label={translate('templates.beats', 'Beats')}
              disabled={isLast('withoutBeats')}
            />
          )}
          {hasNotes && (
            <UiFormToggle
              form={form}
              field="withoutNotes"
              inverse
              label={translate('templates.notes', 'Notes')}
              disabled={isLast('withoutNotes')}
            />
          )}
          <UiFormToggle
            form={form}
            field="withoutFormat"
            inverse
            label={translate('templates.format', 'Format')}
            disabled={isLast('withoutFormat')}
          />
        </fieldset>
        <p className="tw:text-xs tw:text-faint-foreground">
          {translate(
            'templates.variables-hint',
            'Write {{name}} in the script wherever each new one should have words of its own: you will be asked for them.',
          )}
        </p>
      </UiDialogContent>
    </form>
  )
})
