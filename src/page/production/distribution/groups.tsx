import { useState } from 'react'
import { type Id, newId } from '#domain/ids'
import { event, view } from '#page/core'
import { KeptField, UiCollapsible, UiKitButton, UiTextField } from '#page/kit'
import type { DistributionGroup } from '#protocol'

const Group = view<{ group: DistributionGroup }>('production/distribution-group', ({ group }, context) => {
  const { dispatch, translate } = context
  const { id: groupId, project: projectId, members } = group
  const [name, setName] = useState('')
  const [email, setEmail] = useState('')
  const [isSure, setSure] = useState(false)
  return (
    <section aria-label={group.name} className="tw:grid tw:gap-2 tw:border-b tw:border-border tw:py-3">
      <KeptField
        whenLeft
        label={translate('distribution.group-name', 'Group Name')}
        value={group.name}
        onSave={(value) =>
          dispatch(
            event('change-distribution-groups', {
              projectId,
              request: ['rename-distribution-group', { groupId, name: String(value ?? '') }],
            }),
          )
        }
      />
      <ul>
        {members.map((member) => (
          <li key={member.id}>
            {member.name} <span className="tw:text-muted-foreground">{member.email}</span>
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
            dispatch(event('change-distribution-groups', { projectId, request }))
            setName('')
            setEmail('')
          }}
        />
        <UiKitButton
          variant={isSure ? 'destructive' : 'quiet'}
          label={
            isSure
              ? translate('contacts.remove-sure', 'Confirm removal?')
              : translate('distribution.delete-group', 'Delete Group')
          }
          onBlur={() => setSure(false)}
          onClick={() => {
            if (!isSure) return setSure(true)
            const request = ['delete-distribution-group', { projectId, groupId }] as const
            return dispatch(event('change-distribution-groups', { projectId, request }))
          }}
        />
      </div>
    </section>
  )
})

interface GroupsProps {
  projectId: Id
  groups: readonly DistributionGroup[]
}

/** Those who get papers together. */
export const Groups = view<GroupsProps>('production/distribution-groups', ({ projectId, groups }, context) => {
  const { subscribe, dispatch, translate } = context
  const flag = 'distribution-groups'
  const name = translate('distribution.new-group-name', 'New Group')
  return (
    <UiCollapsible
      open={subscribe('ui-flag-open?', flag) === true}
      onChange={() => dispatch(event('toggle-ui-flag', { key: flag }))}
      header={translate('distribution.groups', 'Groups')}
    >
      {groups.map((group) => (
        <Group key={group.id} group={group} />
      ))}
      <UiKitButton
        className="tw:mt-3"
        variant="outline"
        size="sm"
        icon="phosphor/plus"
        label={translate('distribution.new-group', 'New group')}
        event={event('change-distribution-groups', {
          projectId,
          request: ['create-distribution-group', { id: newId(), projectId, name }],
        })}
      />
    </UiCollapsible>
  )
})
