/*
 * Frames a column as a labelled section with a heading, a count and a checkbox, and offers the
 * list styling and the clearing button to go with it. State stays with the caller: the checkbox
 * and the button report back through callbacks. `CastProps` is the one bundle from which the
 * dialog draws both characters and voices.
 */
import type { ReactNode } from 'react'
import { view } from '#page/core'
import { UiCheckbox, UiKitButton } from '#page/kit'
import type { Voice } from '#protocol'
import type { VoiceRole } from './types'

/** Everybody who is heard, and all who could be heard in their place. */
export interface CastProps {
  roles: readonly VoiceRole[]
  voices: readonly Voice[] | undefined
  narrator: Voice | undefined
  /** Heard where nobody has chosen another narrator. */
  usual: Voice | undefined
  /**
   * A row id, not a name, because the narrator's row belongs to no entry of `roles`.
   */
  selected: string
  onSelect: (rowId: string) => void
}

interface ColumnProps {
  title: string
  count: number
  toggle: { label: string; checked: boolean; onChange: (checked: boolean) => void }
  children: ReactNode
}

export const Column = ({ title, count, toggle, children }: ColumnProps) => (
  <section aria-label={title} className="tw:flex tw:min-h-0 tw:flex-col tw:gap-2">
    <header className="tw:flex tw:h-7 tw:items-center tw:justify-between">
      <h3 className="tw:flex-1 tw:font-semibold">
        {title} <span className="tw:font-normal tw:text-faint-foreground tw:tabular-nums">{count}</span>
      </h3>
      <div>
        <UiCheckbox {...toggle} />
      </div>
    </header>
    {children}
  </section>
)

/**
 * `min-h-0` lets the list shrink below its content, so that it scrolls by itself instead of
 * stretching the column.
 */
export const columnList = 'tw:-mx-2 tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:p-0.5'

/** Clears what a column is searched and filtered by. */
export const ClearButton = view<{ isOn: boolean; onClear: () => void }>(
  'table-read/voices-clear-button',
  ({ isOn, onClear }, { translate }) => (
    <UiKitButton
      variant="quiet"
      icon="phosphor/x-circle"
      disabled={!isOn}
      tooltip={translate('voices.clear-filters', 'Clear filters')}
      onClick={onClear}
    />
  ),
)
