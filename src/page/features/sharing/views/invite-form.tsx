import type { FormEvent, ReactNode } from 'react'
import { event, type ParamsOf, view } from '#page/core'
import { UiKitButton, UiSelect } from '#page/kit'
import type { RequestKey } from '#page/sync'
import type { InviteFields } from '../types'
import { RoleSelect } from './role-select'

export type InviteFormKey = 'invite-link' | 'invite-by-email'

/** Whether those who are invited need an account. */
const AccessSelect = view<{ guests: boolean; onChange: (guests: boolean) => void }>(
  'sharing/access-select',
  ({ guests, onChange }, { translate }) => (
    <UiSelect
      aria-label={translate('share.access', 'Access')}
      value={guests ? 'guest' : 'account'}
      onChange={(choice) => onChange(choice === 'guest')}
      options={[
        {
          value: 'account',
          label: translate('share.require-account', 'Require Account'),
          description: translate('share.require-account-hint', 'Needs to be logged in'),
        },
        {
          value: 'guest',
          label: translate('share.guest', 'Guest'),
          description: translate('share.guest-hint', 'Can edit and/or comment without an account'),
        },
      ]}
    />
  ),
)

interface InviteFormProps {
  form: InviteFormKey
  label: string
  requestKey: RequestKey
  submit: string
  disabled?: boolean
  /** What the invitation offers is a copy: there is nothing to allow in the original. */
  withoutRole?: boolean
  /** Below the buttons. */
  after?: ReactNode
  children: ReactNode
}

/** Whom to invite, what they may do, and the buttons: the same for links and for mail. */
export const InviteForm = view<InviteFormProps>('sharing/invite-form', (props, context) => {
  const { form, label, requestKey, submit, disabled, withoutRole, after, children } = props
  const { subscribe, dispatch, translate } = context
  const { role = 'author', guests = false } = (subscribe('form-state', form) ?? {}) as InviteFields
  const store = (field: keyof InviteFields, value: unknown) =>
    dispatch(event('set-form-field', { form, field, value } as ParamsOf<'set-form-field'>))
  const forGuests = subscribe('share-target')?.kind !== 'project' && !subscribe('current-project-id')
  const send = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    if (!disabled) dispatch(event('send-invitations', { link: form === 'invite-link' }))
  }
  return (
    <form aria-label={label} className="tw:flex tw:flex-col tw:gap-2" onSubmit={send}>
      {children}
      <div className="tw:flex tw:flex-wrap tw:items-center tw:gap-2">
        {!withoutRole && (
          <RoleSelect look="field" size="default" value={role} onChange={(next) => store('role', next)} />
        )}
        {!withoutRole && forGuests && <AccessSelect guests={guests} onChange={(next) => store('guests', next)} />}
        <span className="tw:ml-auto tw:flex tw:gap-2">
          <UiKitButton
            variant="quiet"
            label={translate('share.cancel', 'Cancel')}
            event={event('clear-form', { form })}
          />
          <UiKitButton
            submit
            variant={form === 'invite-link' ? 'outline' : 'primary'}
            label={submit}
            loading={subscribe('request-state', requestKey)?.loading}
            disabled={disabled}
          />
        </span>
      </div>
      {after}
    </form>
  )
})
