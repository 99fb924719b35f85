import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { type AvatarAccount, UiAccountAvatar } from './account-avatar'
import { AvatarGroup, AvatarGroupCount, type AvatarSize } from './avatar'

interface StackLook {
  size?: AvatarSize
  /** From how many people on not all are seen. */
  max?: number
  /** A number of all of them goes first. */
  count?: boolean
  className?: string
}

interface FacesProps extends StackLook {
  people: readonly AvatarAccount[]
  /** Faces and number together. */
  places?: number
}

/** Those who came last are seen; where they are too many, the very last place is the number's. */
function facesOf({ people, max = people.length, places = people.length + 1, count }: FacesProps) {
  const end = count ? people.length : people.length - 1
  return count || max < people.length ? people.slice(Math.max(0, end - (places - 1)), end) : people
}

const Faces = (props: FacesProps) => {
  const { people, size = 'sm', count, className } = props
  const shown = facesOf(props)
  const more = people.length - shown.length
  return (
    <AvatarGroup className={className}>
      {count && people.length > 0 && <AvatarGroupCount>{people.length}</AvatarGroupCount>}
      {shown.map((account, index) => (
        <UiAccountAvatar key={account.id ?? index} account={account} size={size} />
      ))}
      {more > 0 && !count && <AvatarGroupCount>+ {more}</AvatarGroupCount>}
    </AvatarGroup>
  )
}

/** People side by side, overlapping: `max` faces, and a number for the others. */
export const UiCollaboratorStack = (props: StackLook & { people: readonly AvatarAccount[] }) => (
  <Faces {...props} places={props.max === undefined ? undefined : props.max + 1} />
)

interface UiAvatarStackProps extends StackLook {
  accountIds: readonly Id[]
  excludeSelf?: boolean
}

/** The same for accounts that are known by their ids; here the number is one of the `max`. */
export const UiAvatarStack = view<UiAvatarStackProps>(
  'kit/ui-avatar-stack',
  ({ accountIds, excludeSelf = false, ...look }, { subscribe }) => {
    const self = excludeSelf ? subscribe('current-account')?.id : undefined
    const people = accountIds.filter((id) => id !== self).map((id) => ({ ...subscribe('account-by-id', id), id }))
    return <Faces people={people} {...look} places={look.max} />
  },
)
