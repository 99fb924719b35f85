import type { ReactNode } from 'react'
import { cn } from '../class-names'

interface SettingsRowProps {
  id?: string
  label: ReactNode
  description?: ReactNode
  /** What chooses, flush right. */
  children?: ReactNode
  /** Of the control that the label names. */
  htmlFor?: string
  /** Names a control that has no id, by `aria-labelledby`. */
  labelId?: string
  className?: string
}

/** A setting in a line: its name at the left, the choice at the right. On a phone what is wide stands below its name. */
export const SettingsRow = ({ id, label, description, children, htmlFor, labelId, className }: SettingsRowProps) => (
  <div
    id={id}
    data-slot="settings-row"
    className={cn(
      'tw:flex tw:min-h-10 tw:items-center tw:justify-between tw:gap-4 tw:py-1 tw:phone:flex-wrap tw:phone:gap-y-1',
      className,
    )}
  >
    <div className="tw:min-w-0 tw:phone:min-w-min tw:phone:flex-1">
      <label id={labelId} htmlFor={htmlFor} className="tw:block tw:font-medium">
        {label}
      </label>
      {description && (
        <p className="tw:text-xs tw:text-faint-foreground tw:text-pretty tw:phone:min-w-28">{description}</p>
      )}
    </div>
    <div className="tw:flex tw:shrink-0 tw:items-center tw:gap-2 tw:phone:ml-auto tw:phone:max-w-full tw:phone:flex-wrap tw:phone:justify-end">
      {children}
    </div>
  </div>
)
