/*
 * Shows an account as a round avatar with its name as title and label. The initials on a coloured
 * ground are rendered whether or not there is a picture; the picture is laid over them, and needs
 * both an id and a file name for its address. Presence goes into the label as a word and, when
 * online, onto the avatar as a badge.
 */
import { assistantAccountId } from '#domain/ids'
import { view } from '#page/core'
import { colorValue } from '../color/colors'
import { Avatar, AvatarBadge, AvatarFallback, AvatarImage, type AvatarSize } from './avatar'

export interface AvatarAccount {
  id?: string
  name?: string
  email?: string
  /** File name of the profile picture. */
  image?: string
  /** The collaborator's colour. */
  color?: string
  /** Says whether the person is there now; absent: not known. */
  online?: boolean
}

export interface UiAccountAvatarProps {
  account: AvatarAccount
  size?: AvatarSize
  noColor?: boolean
  className?: string
}

const fallbackColor = 'blue'
/**
 * Each of these needs a CSS variable named --avatar- plus the name; other colours go through
 * colorValue.
 */
const collaboratorColors = new Set(['blue', 'red', 'green', 'magenta', 'purple', 'brown', 'teal', 'neutral'])

/** First letters of the first and last name, or of the address. */
export function accountInitials({ name, email }: AvatarAccount): string {
  // A blank name gives way to the part of the address before the @. Ida Maria Quill and ida.quill
  // both give IQ; with neither name nor address it is a question mark.
  const words = (name?.trim() || email?.split('@')[0] || '?').split(/[\s._-]+/).filter(Boolean)
  const letters = words.length > 1 ? [words[0], words.at(-1)] : [words[0]]
  // Spreading splits by code point, so a first character outside the basic plane isn't cut in
  // half.
  return letters
    .map((word) => [...(word ?? '')][0] ?? '')
    .join('')
    .toUpperCase()
}

const background = (color = fallbackColor) =>
  collaboratorColors.has(color) ? `var(--avatar-${color})` : colorValue(color, 80)

/** A person as a picture, or as initials on their colour. */
export const UiAccountAvatar = view<UiAccountAvatarProps>(
  'kit/ui-account-avatar',
  ({ account, size = 'sm', noColor = false, className }, { translate, env }) => {
    const { online } = account
    const name = account.name || account.email || '?'
    // Unknown presence adds nothing, whereas false says Offline.
    const presence =
      online === undefined
        ? ''
        : `, ${online ? translate('people.online', 'Online') : translate('people.offline', 'Offline')}`
    const files = env.clientConfig?.filesUrl ?? ''
    // The assistant is purple whatever colour its account has.
    const color = account.id === assistantAccountId ? 'purple' : account.color
    return (
      <Avatar size={size} role="img" title={name} aria-label={name + presence} className={className}>
        {account.image && account.id && (
          <AvatarImage src={`${files}/images/profiles/${account.id}/${encodeURIComponent(account.image)}`} alt="" />
        )}
        <AvatarFallback style={noColor ? undefined : { background: background(color), color: '#fff' }}>
          {accountInitials(account)}
        </AvatarFallback>
        {online && <AvatarBadge />}
      </Avatar>
    )
  },
)
