import type { ReactNode } from 'react'
import { type TooltipOptions, useTooltip } from './tip'

/** Its child with a tooltip. Buttons and icons take a `tooltip` themselves. */
export function UiTooltip({ children, ...options }: TooltipOptions & { children: ReactNode }) {
  return (
    <span className="tw:contents" {...useTooltip(options)}>
      {children}
    </span>
  )
}
