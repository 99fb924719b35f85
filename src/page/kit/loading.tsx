import { cn } from './class-names'

interface LoadingDotsProps {
  /** Pixels. */
  size?: number
  className?: string
  /** What is being waited for, for those who can't see it turn. */
  label?: string
}

/** Something is under way; takes the colour of its text. */
export const LoadingDots = ({ size = 16, className, label }: LoadingDotsProps) => (
  <span
    {...(label ? { role: 'status', 'aria-label': label } : { 'aria-hidden': true })}
    className={cn('kit-busy tw:inline-block tw:shrink-0', className)}
    style={{ width: size, height: size }}
  />
)
