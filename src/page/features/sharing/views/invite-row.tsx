/*
 * Draws one open invitation as a list row, for e-mails and links alike. Whether there is an
 * address decides the icon, the name, the copy button and the wording of the removal. The row
 * looks the invitation up by its id and sends its actions out as events that carry the same id.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiCopyButton, UiDropdown, UiIcon } from '#page/kit'
import { roleLabel } from './role-select'
import { scopeLabel } from './scope-label'

/** A link that lets people in, or somebody who was asked by e-mail and hasn't come yet. */
export const InviteRow = view<{ invitationId: Id }>('sharing/invite-row', ({ invitationId }, context) => {
  const { subscribe, translate } = context
  const invitation = subscribe('invitation', invitationId)
  // An id whose invitation can't be found draws nothing, so a list may pass its ids on unchecked.
  if (!invitation) return null
  const { email, token, options, mail } = invitation
  // Shown only beside an address: the line below the name drops it for links.
  const place =
    mail === 'failed'
      ? translate('share.never-arrived', 'The email never arrived')
      : translate('share.invited', 'Invited')
  // The second line keeps only the parts that apply. A guest asked by e-mail to a project reads
  // "Invited · Guest · Project", a plain link to the same project just "Project". An empty link
  // name falls back to "Link".
  return (
    <li className="tw:flex tw:h-12 tw:items-center tw:gap-3">
      <UiIcon icon={email ? 'phosphor/envelope-simple' : 'phosphor/link-simple'} className="tw:mx-1 tw:text-icon" />
      <span className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
        <span className="tw:written tw:truncate">{email ?? (options.name || translate('share.link', 'Link'))}</span>
        <span className="tw:truncate tw:text-xs tw:text-muted-foreground">
          {[email && place, options.guest && translate('share.guest', 'Guest'), scopeLabel(context, invitation)]
            .filter(Boolean)
            .join(' · ')}
        </span>
      </span>
      {!email && (
        <UiCopyButton
          variant="link"
          icon={undefined}
          label={translate('share.copy-link', 'Copy link')}
          text={`${window.location.origin}/collaborate/${token}`}
        />
      )}
      <span className="tw:px-2 tw:text-muted-foreground">
        {options.copy ? translate('share.copy', 'Copy') : roleLabel(options.role, translate)}
      </span>
      <UiDropdown
        align="end"
        tooltip={translate('share.more', 'More actions')}
        loading={subscribe('request-state', `revoke-invite ${invitationId}`)?.loading}
        items={[
          mail === 'failed' && {
            label: translate('share.send-again', 'Send again'),
            event: event('send-invite-again', { invitationId }),
          },
          {
            label: email
              ? translate('share.remove-invitation', 'Remove invitation')
              : translate('share.revoke', 'Revoke'),
            event: event('revoke-invite', { invitationId }),
            destructive: true,
          },
        ]}
      />
    </li>
  )
})
