import { event, view } from '#page/core'
import { colorLabel, UiAccountAvatar, UiPopoverToggle } from '#page/kit'
import type { Membership, PublicAccount } from '#protocol'

export const collaboratorColors = ['blue', 'magenta', 'green', 'purple', 'brown', 'teal', 'red'] as const

export const colorFlag = (membershipId: string) => ['collaborator-color', membershipId]

interface CollaboratorAvatarProps {
  membership: Membership
  account: PublicAccount | undefined
  /** The viewer may give people other colours. */
  manager: boolean
}

/** Somebody in the colour of their caret. Those who manage the work choose it here. */
export const CollaboratorAvatar = view<CollaboratorAvatarProps>('sharing/collaborator-avatar', (props, context) => {
  const { membership, account, manager } = props
  const { dispatch, translate } = context
  const person = { ...account, id: membership.accountId }
  const avatar = <UiAccountAvatar account={{ ...person, color: membership.color }} />
  if (!manager) return avatar
  const flagKey = colorFlag(membership.id)
  const label = translate('share.change-color', 'Change color')
  const choose = (color: string) => {
    dispatch(event('close-ui-flag', { key: flagKey }))
    dispatch(event('change-collaborator-color', { membershipId: membership.id, color }))
  }
  return (
    <UiPopoverToggle
      flagKey={flagKey}
      className="tw:p-2"
      trigger={
        <button
          type="button"
          aria-label={`${label}: ${account?.name ?? ''}`}
          title={label}
          className="tw:finger tw:rounded-full"
        >
          {avatar}
        </button>
      }
    >
      <div role="radiogroup" aria-label={label} className="tw:flex tw:gap-1.5 tw:touch:gap-5 tw:touch:p-2">
        {collaboratorColors.map((color) => (
          <button
            key={color}
            type="button"
            role="radio"
            aria-checked={color === (membership.color ?? collaboratorColors[0])}
            aria-label={translate(`color.${color}`, colorLabel(color))}
            className="tw:finger tw:rounded-full tw:aria-checked:outline-2 tw:aria-checked:outline-offset-1 tw:aria-checked:outline-foreground"
            onClick={() => choose(color)}
          >
            <UiAccountAvatar account={{ ...person, image: undefined, color }} />
          </button>
        ))}
      </div>
    </UiPopoverToggle>
  )
})
