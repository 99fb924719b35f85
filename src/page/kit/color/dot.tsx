import { cn } from '../class-names'
import { colorValue } from './colors'

interface ColorSwatchProps {
  color: string | undefined
  /** Pixels. */
  size?: number
  className?: string
}

/** A colour that somebody picked. */
export const ColorSwatch = ({ color, size = 8, className }: ColorSwatchProps) => (
  <span
    aria-hidden
    className={cn(
      'tw:inline-block tw:shrink-0 tw:rounded-full',
      color === 'white' && 'tw:inset-ring tw:inset-ring-input',
      className,
    )}
    style={{ width: size, height: size, background: colorValue(color) }}
  />
)
