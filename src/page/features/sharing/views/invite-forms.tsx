/*
 * Draws two one-line forms in a shared grid, one that invites by e-mail and one that makes a named
 * link. What is typed and the chosen role live in the application's form state under the form's
 * name, not in the component, so a change goes out as an event and comes back through a
 * subscription. Sending passes on only whether a link is wanted, not the fields themselves.
 */
import type { FormEvent } from 'react'
import type { Role } from '#domain/roles'
import { type AppEvent, view } from '#page/core'
import { UiKitButton, UiTextField } from '#page/kit'
import { GuestAccess } from './guest-access'
import { RoleSelect } from './role-select'

interface InviteFormProps {
  form: 'invite-link' | 'invite-by-email'
  field: 'name' | 'emails'
  requestKey: string
  placeholder: string
  submit: string
  /**
   * Also keeps the button disabled while the text is blank: three spaces trim to nothing and count
   * as empty.
   */
  required?: boolean
}

/** What to type, what it allows, and the button: the same line for links and for e-mails. */
const InviteForm = view<InviteFormProps>('editor.components.share/invite-form', (props, { subscribe, dispatch }) => {
  const { form, field, requestKey, placeholder, submit, required } = props
  const text = String(subscribe('form-field', form, field) ?? '')
  // Until somebody chooses, author is shown; this fallback isn't written to the form state.
  const role = (subscribe('form-field', form, 'role') as Role | undefined) ?? 'author'
  const send = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault()
    dispatch(['send-invitations', { link: form === 'invite-link' }])
  }
  const store = (name: string, value: unknown) => dispatch(['set-form-field', { form, field: name, value }] as AppEvent)
  // With display contents the form has no box of its own, so field, select and button become cells
  // of the parent's grid and line up across both forms.
  return (
    <form className="tw:contents" onSubmit={send}>
      <UiTextField
        className="tw:max-md:col-span-full"
        aria-label={placeholder}
        placeholder={placeholder}
        required={required}
        value={text}
        onChange={(value) => store(field, value)}
      />
      <RoleSelect size="default" label={placeholder} value={role} onChange={(value) => store('role', value)} />
      <UiKitButton
        submit
        variant="outline"
        label={submit}
        loading={subscribe('request-state', requestKey)?.loading}
        disabled={required && text.trim() === ''}
      />
    </form>
  )
})

export const InviteForms = view('editor.components.share/invite-forms', (_props, { subscribe, translate }) => (
  <div className="tw:grid tw:grid-cols-[1fr_auto_auto] tw:items-center tw:gap-2 tw:max-md:grid-cols-[1fr_auto]">
    <InviteForm
      form="invite-by-email"
      field="emails"
      requestKey="send-invitations"
      placeholder={translate('share.emails', 'Email addresses')}
      submit={translate('share.send', 'Send Invite')}
      required
    />
    <InviteForm
      form="invite-link"
      field="name"
      requestKey="create-invite-link"
      placeholder={translate('share.link-name', 'Name of a new link')}
      submit={translate('share.create-link', 'Create link')}
    />
    {subscribe('share-target')?.kind !== 'project' && !subscribe('current-project-id') && <GuestAccess />}
  </div>
))
