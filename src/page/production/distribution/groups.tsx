import { useState } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { KeptField, UiKitButton, UiLoader, UiSelect, UiTextField } from '#page/kit'
import type { DistributionGroup } from '#protocol'
import { RemovalButton } from '../contacts'

const Group = view<{ group: DistributionGroup }>('production/distribution-group', ({ group }, context) => {
  const { dispatch, translate } = context
  const { id: groupId, project: projectId, members } = group
  const [name, setName] = useState('')
  const [email, setEmail] = useState('')
  return (
    <section aria-label={group.name} className="tw:grid tw:gap-2 tw:border-b tw:border-border tw:py-3">
      <KeptField
        whenLeft
        label={translate('distribution.group-name', 'Group name')}
        value={group.name}
        onSave={(value) =>
          dispatch(
            event('change-distribution-groups', {
              request: ['rename-distribution-group', { groupId, name: String(value ?? '') }],
            }),
          )
        }
      />
      <ul>
        {members.map((member) => (
          <li key={member.id} className="tw:flex tw:items-center tw:gap-2">
            <span className="tw:min-w-0 tw:flex-1 tw:truncate">
              {member.name} <span className="tw:text-muted-foreground">{member.email}</span>
            </span>
            <UiKitButton
              variant="quiet"
              size="xs"
              icon="phosphor/x"
              tooltip={translate('distribution.remove-member', 'Remove %1', [member.name])}
              event={event('change-distribution-groups', {
                request: ['remove-group-member', { groupId, memberId: member.id }],
              })}
            />
          </li>
        ))}
      </ul>
      <div className="tw:grid tw:grid-cols-[1fr_1fr_auto_auto] tw:items-end tw:gap-2 tw:phone:grid-cols-1">
        <UiTextField
          label={translate('contacts.name', 'Name')}
          value={name}
          onChange={(value) => setName(String(value ?? ''))}
        />
        <UiTextField
          type="email"
          label={translate('contacts.email', 'Email')}
          value={email}
          onChange={(value) => setEmail(String(value ?? ''))}
        />
        <UiKitButton
          variant="outline"
          label={translate('distribution.add-member', 'Add Member')}
          disabled={!name.trim() || !email.trim()}
          onClick={() => {
            const request = ['add-group-member', { groupId, name, email }] as const
            dispatch(event('change-distribution-groups', { request }))
            setName('')
            setEmail('')
          }}
        />
        <RemovalButton
          variant="quiet"
          label={translate('distribution.delete-group', 'Delete Group')}
          event={event('change-distribution-groups', {
            request: ['delete-distribution-group', { projectId, groupId }],
          })}
        />
      </div>
    </section>
  )
})

/** Those who get papers together, one group at a time: the one that was looked at last. */
export const RecipientGroups = view<{ projectId: Id }>('production/recipient-groups', ({ projectId }, context) => {
  const { subscribe, dispatch, translate } = context
  const groups = subscribe('project-groups', projectId)
  const { lastGroupId } = subscribe('distribution-settings') ?? {}
  const ownId = subscribe('own-group-id')
  // Others choose for the script, too. That takes nobody away from the group that they fill in.
  const [firstId, setFirstId] = useState(lastGroupId)
  if (firstId === undefined && lastGroupId !== undefined) setFirstId(lastGroupId)
  if (!groups) return <UiLoader />
  const shown = [ownId, firstId, lastGroupId].flatMap((id) => groups.find((group) => group.id === id) ?? [])[0]
  const name = translate('distribution.new-group-name', 'New group')
  return (
    <section className="tw:grid tw:gap-2">
      <header className="tw:flex tw:items-center tw:gap-2">
        <h3 className="tw:flex-1 tw:font-semibold">{translate('distribution.recipients-title', 'Recipients')}</h3>
        {groups.length > 0 && (
          <UiSelect
            className="tw:w-56"
            aria-label={translate('distribution.group', 'Recipient group')}
            placeholder={translate('distribution.select-group', 'Select a group...')}
            value={shown?.id}
            options={groups.map((group) => ({ value: group.id, label: group.name, written: true }))}
            onChange={(groupId) => dispatch(event('select-distribution-group', { groupId }))}
          />
        )}
        <UiKitButton
          variant="outline"
          icon="phosphor/plus"
          label={translate('distribution.new-group', 'New group')}
          event={event('create-distribution-group', { projectId, name })}
        />
      </header>
      {shown && <Group key={shown.id} group={shown} />}
    </section>
  )
})
