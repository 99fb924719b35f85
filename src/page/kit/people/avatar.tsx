/*
 * Provides the layers of a round avatar and the row that several of them form. Avatar is the
 * positioned frame, in which the fallback fills the circle, the image covers it once loaded, and
 * the badge sits in the lower right corner. The size is chosen on Avatar alone; the badge and the
 * number in a group read it from data-size in CSS.
 */
import { type ComponentProps, useState } from 'react'
import { cn } from '../class-names'

export type AvatarSize = 'xs' | 'sm' | 'default' | 'lg'

/**
 * AvatarGroupCount repeats these heights in its own classes, for example size-6 here and h-6 there
 * for sm, so both must change together.
 */
const sizes: Record<AvatarSize, string> = {
  xs: 'tw:size-4 tw:text-[7px]',
  sm: 'tw:size-6 tw:text-[10px]',
  default: 'tw:size-8 tw:text-xs',
  lg: 'tw:size-10 tw:text-sm',
}

/**
 * The relative position anchors the image and the badge, and data-size tells the badge and a
 * surrounding group how large the faces are.
 */
export const Avatar = ({ size = 'sm', className, ...props }: ComponentProps<'span'> & { size?: AvatarSize }) => (
  <span
    data-slot="avatar"
    data-size={size}
    className={cn(
      'tw:group/avatar tw:relative tw:flex tw:shrink-0 tw:rounded-full tw:font-semibold tw:select-none',
      sizes[size],
      className,
    )}
    {...props}
  />
)

/** Lies over the fallback as soon as it is there. */
export const AvatarImage = ({ className, alt, ...props }: ComponentProps<'img'>) => {
  // Until the picture has loaded it is invisible, so the initials show through, and after an error
  // they show again. Callers' props are spread after the handlers: an onLoad of their own would
  // replace this one and leave the picture hidden.
  const [isThere, setThere] = useState(false)
  return (
    <img
      data-slot="avatar-image"
      alt={alt}
      className={cn(
        'tw:absolute tw:inset-0 tw:size-full tw:rounded-full tw:bg-background tw:object-cover',
        !isThere && 'tw:invisible',
        className,
      )}
      onLoad={() => setThere(true)}
      onError={() => setThere(false)}
      {...props}
    />
  )
}

export const AvatarFallback = ({ className, ...props }: ComponentProps<'span'>) => (
  <span
    data-slot="avatar-fallback"
    className={cn(
      'tw:grid tw:size-full tw:place-items-center tw:rounded-full tw:bg-ui-off tw:text-muted-foreground',
      className,
    )}
    {...props}
  />
)

/** Faces side by side, each with a ring in the colour of the ground. */
export const AvatarGroup = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="avatar-group"
    className={cn(
      'tw:group/avatar-group tw:flex tw:items-center tw:-space-x-0.5 tw:*:ring-2 tw:*:ring-(--stack-ground,var(--background))',
      className,
    )}
    {...props}
  />
)

/** A number among the faces, as large as they are. */
export const AvatarGroupCount = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="avatar-group-count"
    className={cn(
      'tw:relative tw:grid tw:h-8 tw:min-w-8 tw:shrink-0 tw:place-items-center tw:rounded-full tw:bg-background tw:bg-linear-to-r tw:from-ui-off tw:to-ui-off tw:px-1 tw:text-xs tw:font-medium tw:whitespace-nowrap tw:text-muted-foreground tw:tabular-nums',
      'tw:group-has-data-[size=lg]/avatar-group:h-10 tw:group-has-data-[size=lg]/avatar-group:min-w-10 tw:group-has-data-[size=sm]/avatar-group:h-6 tw:group-has-data-[size=sm]/avatar-group:min-w-6 tw:group-has-data-[size=xs]/avatar-group:h-4 tw:group-has-data-[size=xs]/avatar-group:min-w-4',
      className,
    )}
    {...props}
  />
)

/**
 * Hidden from screen readers, so whoever shows it must also put the presence into words, as
 * UiAccountAvatar does in its label.
 */
export const AvatarBadge = ({ className, ...props }: ComponentProps<'span'>) => (
  <span
    data-slot="avatar-badge"
    aria-hidden
    className={cn(
      'tw:absolute tw:right-0 tw:bottom-0 tw:size-2 tw:rounded-full tw:bg-success tw:ring-2 tw:ring-background tw:group-data-[size=lg]/avatar:size-2.5',
      className,
    )}
    {...props}
  />
)
