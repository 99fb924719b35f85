/*
 * Lays out a dialog in the shared `dialogFrame`: a head with a closable title and an optional
 * subtitle keeps its height, and the body below scrolls when the content outgrows the frame.
 */
import type { ReactNode } from 'react'
import { cn } from '../class-names'
import { UiClosableTitle } from './closable-title'
import { dialogFrame } from './dialog-content'

interface UiDetailsDialogProps {
  title: ReactNode
  subtitle?: ReactNode
  className?: string
  /**
   * For the scrolling part; `className` goes to the outer frame instead.
   */
  bodyClassName?: string
  children?: ReactNode
}

/** The frame of a dialog that shows one thing and can be left at any time. */
export const UiDetailsDialog = ({ title, subtitle, className, bodyClassName, children }: UiDetailsDialogProps) => (
  <div data-slot="dialog-content" className={cn(dialogFrame, 'tw:max-w-128', className)}>
    <div className="tw:flex tw:shrink-0 tw:flex-col tw:gap-1 tw:px-6 tw:py-4">
      <UiClosableTitle title={title} />
      {subtitle && <p className="tw:pr-8 tw:text-muted-foreground">{subtitle}</p>}
    </div>
    <div className={cn('tw:min-h-0 tw:overflow-y-auto tw:px-6 tw:pb-6', bodyClassName)}>{children}</div>
  </div>
)
