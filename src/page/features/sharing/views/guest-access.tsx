import { view } from '#page/core'
import { UiSelect, UiTextField } from '#page/kit'
import { addresses, guestName } from '../addresses'

const form = 'invite-guests'

/** Whether those who are invited need an account; whoever has none gets a name here. */
export const GuestAccess = view('editor.components.share/guests', (_props, { subscribe, dispatch, translate }) => {
  const guests = subscribe('form-field', form, 'guests') === true
  const names = (subscribe('form-field', form, 'names') ?? {}) as Readonly<Record<string, string>>
  const emails = addresses(subscribe('form-field', 'invite-by-email', 'emails') as string | undefined)
  return (
    <div className="tw:col-span-full tw:flex tw:flex-col tw:gap-2">
      <UiSelect
        look="bare"
        className="tw:-ml-2 tw:self-start"
        aria-label={translate('share.access', 'Access')}
        value={guests ? 'guest' : 'account'}
        onChange={(choice) => dispatch(['set-form-field', { form, field: 'guests', value: choice === 'guest' }])}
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
      {guests && emails.length > 0 && (
        <fieldset className="tw:flex tw:flex-col tw:gap-2">
          <legend className="tw:pb-1 tw:font-medium">{translate('share.guest-names', 'Names for guests')}</legend>
          {emails.map((email) => (
            <UiTextField
              key={email}
              id={`guest--${email}`}
              label={email}
              placeholder={translate('share.guest-name', 'Name of guest')}
              value={names[email] ?? guestName(email)}
              onChange={(name) =>
                dispatch(['set-form-field', { form, field: 'names', value: { ...names, [email]: String(name ?? '') } }])
              }
            />
          ))}
        </fieldset>
      )}
    </div>
  )
})
