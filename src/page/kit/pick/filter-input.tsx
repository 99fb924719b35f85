import type { KeyboardEvent, ReactNode } from 'react'
import { optionId } from './listbox'

interface FilterInputProps {
  id?: string
  listId: string
  active: number
  label: string
  placeholder: string
  value: string
  onChange: (text: string) => void
  onKeyDown: (event: KeyboardEvent<HTMLInputElement>) => void
}

/** The field above a list that it filters; it has the keyboard from the start and keeps it. */
export const FilterInput = ({ id, listId, active, label, value, onChange, ...rest }: FilterInputProps): ReactNode => (
  <input
    id={id}
    role="combobox"
    aria-expanded
    aria-controls={listId}
    aria-autocomplete="list"
    aria-activedescendant={active < 0 ? undefined : optionId(listId, active)}
    aria-label={label}
    autoComplete="off"
    // biome-ignore lint/a11y/noAutofocus: the list was opened to type into it
    autoFocus
    data-autofocus
    value={value}
    onChange={({ target }) => onChange(target.value)}
    className="tw:written tw:h-9 tw:w-full tw:touch:h-11 tw:border-b tw:border-border tw:px-2.5 tw:text-base tw:outline-none tw:focus-visible:border-ring"
    {...rest}
  />
)
