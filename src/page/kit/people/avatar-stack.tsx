import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { cn } from '../class-names'
import { type AvatarAccount, UiAccountAvatar } from './account-avatar'
import type { AvatarSize } from './avatar'

interface StackLook {
  size?: AvatarSize
  /** From how many people on not all are seen. */
  max?: number
  /** A number of all of them goes first. */
  count?: boolean
  className?: string
}

const sizes: Record<AvatarSize, string> = {
  xs: 'tw:h-4 tw:min-w-4',
  sm: 'tw:h-6 tw:min-w-6',
  default: 'tw:h-8 tw:min-w-8',
  lg: 'tw:h-10 tw:min-w-10',
}

const Count = ({ size, children }: { size: AvatarSize; children: ReactNode }) => (
  <span
    data-slot="avatar-group-count"
    className={cn(
      'tw:grid tw:place-items-center tw:rounded-full tw:bg-ui-off tw:px-1 tw:text-xs tw:font-medium tw:text-muted-foreground tw:tabular-nums',
      sizes[size],
    )}
  >
    {children}
  </span>
)

interface FacesProps extends StackLook {
  people: readonly AvatarAccount[]
  /** Faces and number together. */
  places?: number | undefined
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
    <div
      data-slot="avatar-group"
      className={cn(
        'tw:flex tw:items-center tw:-space-x-1 tw:[&_[data-slot=avatar]]:ring-2 tw:[&_[data-slot=avatar]]:ring-(--stack-ground,var(--background))',
        className,
      )}
    >
      {count && people.length > 0 && <Count size={size}>{people.length}</Count>}
      {shown.map((account, index) => (
        <UiAccountAvatar key={account.id ?? index} account={account} size={size} />
      ))}
      {more > 0 && !count && <Count size={size}>+ {more}</Count>}
    </div>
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
  'editor.components.ui.avatar/stack',
  ({ accountIds, excludeSelf = false, ...look }, { subscribe }) => {
    const self = excludeSelf ? subscribe('current-account')?.id : undefined
    const people = accountIds.filter((id) => id !== self).map((id) => ({ ...subscribe('account-by-id', id), id }))
    return <Faces people={people} {...look} places={look.max} />
  },
)
