import { type ComponentProps, useState } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'

/** A picture that keeps its place, and says so, when there is none at its address. */
export const Picture = view<ComponentProps<'img'>>('kit/picture', (props, { translate }) => {
  const [missing, setMissing] = useState<string>()
  const { src, alt, className, style } = props
  if (src === undefined || missing !== src) return <img {...props} alt={alt} onError={() => setMissing(src)} />
  return (
    <span
      role="img"
      aria-label={alt}
      className={cn(
        className,
        'tw:grid tw:min-h-16 tw:min-w-24 tw:place-items-center tw:rounded-md tw:bg-light-ui-off tw:font-ui tw:text-sm tw:text-faint-foreground',
      )}
      style={style}
    >
      {translate('image.none', 'No image')}
    </span>
  )
})
