import { type ReactNode, useState } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { Kbd } from '../parts/kbd'
import type { SearchKey } from '../search/fuzzy-search'
import { filterPickOptions } from './matches'
import { PickListPanel } from './pick-list'

export interface UiAutocompleterProps<T = { id: Id }> {
  items: readonly T[]
  labelKey: SearchKey<T>
  onSelect: (item: T) => void
  onClose: (item?: T) => void
  /** Offers to make a new item out of the typed text. */
  onCreate?: (label: string) => void
  /** One of them: "tag". */
  createKind?: string
  /** All of them: "collaborators". */
  kindName?: string
  selectedIds?: ReadonlySet<Id>
  /** One choice ends it; otherwise several can be ticked. */
  closeAfterChoosing?: boolean
  placeholder?: string
  maxHeight?: number | string
}

const Autocompleter = view<UiAutocompleterProps>('kit/autocompleter', (props, { translate }) => {
  const { items, labelKey, onSelect, onClose, onCreate, createKind, kindName, selectedIds, ...more } = props
  const { closeAfterChoosing = false, placeholder, maxHeight } = more
  const [query, setQuery] = useState('')
  const options = { labelKey: labelKey as SearchKey<{ id: Id }>, creatable: onCreate !== undefined }
  const hint = (): string => {
    if (query === '' && onCreate)
      return translate('pick.add-new', 'Type to add new %1', [createKind ?? translate('pick.item', 'item')])
    if (kindName) return translate('pick.none-found', 'No %1 found for this search', [kindName])
    return translate('pick.nothing-found', 'Nothing found for this search.')
  }
  return (
    <PickListPanel
      inputId="autocompleter-input"
      query={query}
      onQuery={setQuery}
      entries={filterPickOptions(query, options, items)}
      labelKey={labelKey as SearchKey<unknown>}
      keepOpen={!closeAfterChoosing}
      closesEmpty
      onSelect={(item) => onSelect(item as { id: Id })}
      onClose={(item) => onClose(item as { id: Id } | undefined)}
      onCreate={({ label }) => {
        onCreate?.(label)
        setQuery('')
      }}
      kindName={createKind ?? ''}
      placeholder={placeholder ?? translate('pick.search-kind', 'Search %1...', [kindName ?? ''])}
      {...(maxHeight !== undefined && { maxHeight })}
      empty={hint()}
      more={
        <span className="tw:flex tw:items-center tw:gap-1.5">
          <Kbd>↵</Kbd> {translate('pick.select', 'Select')}
        </span>
      }
      // The entry that makes a new one stands for none yet.
      {...(selectedIds && { isChosen: (item: unknown) => selectedIds.has((item as { id: Id } | undefined)?.id ?? '') })}
    />
  )
})

/** Searches what is there, ticks several of them and makes new ones. Show it in a popover. */
export const UiAutocompleter = Autocompleter as unknown as <T extends { id: Id }>(
  props: UiAutocompleterProps<T>,
) => ReactNode
