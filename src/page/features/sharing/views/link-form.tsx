/*
 * Shows a button that opens into a form for a new link. Whether it is open, the name and the copy
 * choice all sit in the form state under one form name, so a press only writes there and the next
 * drawing takes the other branch.
 */
import { event, view } from '#page/core'
import { UiFormToggle, UiIcon, UiTextField } from '#page/kit'
import type { LinkFields } from '../types'
import { InviteForm } from './invite-form'

const form = 'invite-link'

/** One line until somebody wants a link. */
export const LinkForm = view('sharing/link-form', (_props, { subscribe, dispatch, translate }) => {
  // Before anything is stored there is no state, and these defaults give a closed form with an
  // empty name.
  const { shown = false, name = '', copy = false } = (subscribe('form-state', form) ?? {}) as LinkFields
  const label = translate('share.new-link', 'Create new link')
  if (!shown)
    return (
      <button
        type="button"
        className="tw:-mx-2 tw:flex tw:h-9 tw:items-center tw:gap-3 tw:rounded-md tw:px-2 tw:text-left tw:text-muted-foreground tw:hover:bg-light-ui-off tw:hover:text-foreground tw:touch:h-11"
        onClick={() => dispatch(event('fill-form', { form, values: { shown: true } }))}
      >
        <UiIcon icon="phosphor/link-simple" className="tw:mx-1 tw:text-icon" />
        {label}
      </button>
    )
  // The copy toggle is left out when a project is shared. Once it is on, the form is told to go
  // without a role.
  return (
    <InviteForm
      form={form}
      label={label}
      requestKey="send-invitations by-link"
      submit={translate('share.create-link', 'Create link')}
      withoutRole={copy}
    >
      <UiTextField
        autoFocus
        aria-label={translate('share.link-name', 'Name of the link')}
        placeholder={label}
        value={name}
        onChange={(value) => dispatch(event('set-form-field', { form, field: 'name', value: String(value ?? '') }))}
      />
      {subscribe('share-target')?.kind !== 'project' && (
        <UiFormToggle
          form={form}
          field="copy"
          label={translate('share.copy-instead', 'Set invite to copy Draft instead')}
        />
      )}
    </InviteForm>
  )
})
