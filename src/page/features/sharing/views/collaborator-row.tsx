import { useState } from 'react'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { type AppEvent, event, view } from '#page/core'
import { UiDropdown, UiKitButton } from '#page/kit'
import { backToPeople } from '../collaborators'
import { CollaboratorAvatar, colorFlag } from './collaborator-avatar'
import { RoleSelect, roleLabel } from './role-select'
import { scopeLabel } from './scope-label'

interface CollaboratorRowProps {
  membershipId: Id
  /** What else the person has a share in. */
  others: readonly Id[]
  /** The viewer may change what others may do. */
  manager: boolean
}

/** So many places are named only when somebody asks. */
const many = 3

const Others = view<{ membershipIds: readonly Id[] }>('sharing/others', ({ membershipIds }, context) => {
  const { subscribe, translate } = context
  const [open, setOpen] = useState(membershipIds.length < many)
  if (!open)
    return (
      <UiKitButton
        variant="link"
        className="tw:ml-1 tw:text-xs"
        label={`+${membershipIds.length}`}
        onClick={() => setOpen(true)}
      />
    )
  return membershipIds.map((id) => {
    const share = subscribe('membership', id)
    return (
      share && (
        <span key={id} className="tw:block tw:truncate">
          {scopeLabel(context, share)} · {roleLabel(share.role, translate)}
        </span>
      )
    )
  })
})

/** One person who shares the work. The owner's row can't be changed by anybody. */
export const CollaboratorRow = view<CollaboratorRowProps>('sharing/collaborator-row', (props, context) => {
  const { membershipId, others, manager } = props
  const { subscribe, dispatch, translate } = context
  const membership = subscribe('membership', membershipId)
  if (!membership || membership.removedAt !== undefined) return null
  const account = subscribe('account-by-id', membership.accountId)
  const { role } = membership
  const own = membership.accountId === subscribe('current-account')?.id
  const removable = role !== 'owner' && (own || (manager && roleAtLeast('admin', role)))
  const name = account?.name ?? account?.email ?? ''
  const isProject = 'projectId' in membership
  const leave = isProject
    ? translate('share.leave-project', 'Remove myself from project')
    : subscribe('share-target')?.schedule
      ? translate('share.leave-schedule', 'Remove myself from schedule')
      : translate('share.leave-script', 'Remove myself from script')
  const message = own
    ? isProject
      ? translate('share.sure-leave-project', 'Leave this project?')
      : translate('share.sure-leave-script', 'Leave this script?')
    : isProject
      ? translate('share.sure-project', 'Remove %1 from this project?', [name])
      : translate('share.sure-script', 'Remove %1 from this script?', [name])
  const removal: AppEvent =
    membership.byLink && !own
      ? event('open-prompt', {
          message,
          info: translate('share.came-by-link', 'They came by a link, and can come back by it as long as it is open.'),
          buttons: [
            {
              label: translate('share.remove-only', 'Only remove them'),
              event: event('remove-collaborator', { membershipId }),
            },
            {
              label: translate('share.remove-with-link', 'Remove them and end the link'),
              event: event('remove-collaborator', { membershipId, withLink: true }),
              primary: true,
            },
          ],
          cancelEvent: backToPeople,
        })
      : event('open-prompt', {
          message,
          okLabel: own ? translate('share.leave', 'Leave') : translate('share.remove', 'Remove'),
          okEvent: event('remove-collaborator', { membershipId, ownRow: own }),
          cancelEvent: backToPeople,
        })
  return (
    <li className="tw:flex tw:min-h-12 tw:items-center tw:gap-3">
      <CollaboratorAvatar membership={membership} account={account} manager={manager} />
      <span className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
        <span className="tw:truncate tw:font-medium">{name}</span>
        <span className="tw:truncate tw:text-xs tw:text-muted-foreground">
          {scopeLabel(context, membership)}
          {others.length > 0 && <Others membershipIds={others} />}
        </span>
      </span>
      {manager && role !== 'owner' ? (
        <RoleSelect
          value={role}
          onChange={(next) => dispatch(event('change-collaborator-role', { membershipId, role: next }))}
        />
      ) : (
        <span className="tw:px-2 tw:text-muted-foreground">{roleLabel(role, translate)}</span>
      )}
      <span className="tw:w-7">
        {(manager || removable) && (
          <UiDropdown
            align="end"
            tooltip={translate('share.more', 'More actions')}
            items={[
              manager && {
                label: translate('share.change-color', 'Change color'),
                event: event('open-ui-flag', { key: colorFlag(membershipId) }),
              },
              removable && {
                label: own ? leave : translate('share.revoke', 'Revoke'),
                event: removal,
                destructive: true,
              },
            ]}
          />
        )}
      </span>
    </li>
  )
})
