/*
 * Lets somebody pick known people, groups of the current project or plain addresses, and invites
 * them together. The chosen recipients and the names for guests are kept in the form state, which
 * both views here read under the same form name. Whoever already has a share or an open invitation
 * is worked out first and handed to the select as excluded. The names for guests appear below only
 * when guests are wanted and at least one recipient has an address.
 */
import { event, view } from '#page/core'
import { type ContactKey, canBeReached, UiContactSelect, UiTextField } from '#page/kit'
import { guestName } from '../addresses'
import type { MailFields } from '../types'
import { InviteForm } from './invite-form'

const form = 'invite-by-email'

/** What those are called who come without an account. */
const GuestNames = view<{ emails: readonly string[] }>('sharing/guest-names', ({ emails }, context) => {
  const { subscribe, dispatch, translate } = context
  const { names = {} } = (subscribe('form-state', form) ?? {}) as MailFields
  // A stored name wins over the suggested one even when it is empty, so a field can be cleared.
  // Each change writes the whole record again with one address replaced; without the spread the
  // other names would be lost.
  return (
    <fieldset className="tw:mt-2 tw:min-w-0 tw:flex tw:flex-col tw:gap-2">
      <legend className="tw:pb-1 tw:text-xs tw:text-muted-foreground">
        {translate('share.guest-names', 'Names for guests')}
      </legend>
      {emails.map((email) => (
        <div key={email} className="tw:flex tw:items-center tw:gap-3">
          <label htmlFor={`guest--${email}`} className="tw:written tw:min-w-0 tw:flex-1 tw:truncate tw:text-xs">
            {email}
          </label>
          <UiTextField
            id={`guest--${email}`}
            className="tw:w-44"
            placeholder={translate('share.guest-name', 'Name of guest')}
            value={names[email] ?? guestName(email)}
            onChange={(name) =>
              dispatch(
                event('set-form-field', { form, field: 'names', value: { ...names, [email]: String(name ?? '') } }),
              )
            }
          />
        </div>
      ))}
    </fieldset>
  )
})

/** People who are known, and addresses of those who aren't. */
export const MailForm = view('sharing/mail-form', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const target = subscribe('share-target')
  const { recipients = [], guests = false } = (subscribe('form-state', form) ?? {}) as MailFields
  const { membershipIds = [], hiddenForIds = [] } = (target && subscribe('members', target.kind, target.id)) ?? {}
  // Accounts that have a share already. Those for whom it is hidden are taken out and so can be
  // picked again, and memberships that aren't found or have no account fall away.
  const there = new Set(
    membershipIds
      .filter((id) => !hiddenForIds.includes(id))
      .flatMap((id) => subscribe('membership', id)?.accountId ?? []),
  )
  const invited = target ? subscribe('open-invitations', target.kind, target.id) : []
  // May hold gaps for unknown accounts and for links, which have no address; they are filtered out
  // where the list is handed over.
  const addresses = [
    ...Array.from(there, (id) => subscribe('account-by-id', id)?.email),
    ...invited.map((id) => subscribe('invitation', id)?.email),
  ]
  // Recipients without an address, such as groups, add nothing here.
  const emails = recipients.flatMap(({ email }) => email ?? [])
  const projectId = subscribe('current-project-id')
  const groups = (projectId && subscribe('project-groups', projectId)) || []
  // One event both adds and removes, so the select uses it for either.
  const toggle = (recipient: ContactKey) => dispatch(event('toggle-recipient', { recipient }))
  // The length is tested on its own because every() is true for an empty list, which would leave
  // the button enabled with nobody chosen.
  return (
    <InviteForm
      form={form}
      label={translate('share.by-email', 'Invite by email')}
      requestKey="send-invitations"
      submit={translate('share.send', 'Send Invite')}
      disabled={recipients.length === 0 || !recipients.every(canBeReached)}
      after={guests && emails.length > 0 && <GuestNames emails={emails} />}
    >
      <UiContactSelect
        choices={[
          ...subscribe('known-people'),
          ...groups.map(({ id, name, members }) => ({ groupId: id, name, members })),
        ]}
        autoFocus
        selection={recipients}
        excludedAccountIds={there}
        excludedEmails={addresses.filter((email) => email !== undefined)}
        onAdd={toggle}
        onRemove={toggle}
      />
      {recipients.some(({ groupId }) => groupId !== undefined) && (
        <p className="tw:text-xs tw:text-muted-foreground">
          {target?.schedule
            ? translate(
                'share.group-schedule',
                "Adding someone to this group later won't give them access to this schedule.",
              )
            : translate(
                'share.group-script',
                "Adding someone to this group later won't give them access to this script.",
              )}
        </p>
      )}
    </InviteForm>
  )
})
