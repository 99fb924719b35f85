/*
 * Puts a popover with suggestions under a text field. Each change dispatches a search under
 * `searchId`, and the results come back through the subscription with the same id. The parent
 * holds the text and decides what a chosen item does to it; only `isTyping` is kept here, and it
 * says whether the list may open.
 */
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react'
import { event, view } from '#page/core'
import { UiTextField, type UiTextFieldProps } from '../fields/text-field'
import { UiAnchoredPopover } from '../popover/popover'
import type { Found, SearchKey } from '../search/fuzzy-search'
import { valueOfKey } from '../search/fuzzy-search'
import { Listbox, leavesBackwards, optionId, useListPosition } from './listbox'

interface UiAutocompleteInputProps extends Omit<UiTextFieldProps, 'onChange' | 'value' | 'valueKey' | 'initialValue'> {
  /** The search that answers each text; see the table `searches`. */
  searchId: string
  value: string
  onChange: (text: string) => void
  /** A suggestion was taken. */
  onChoose: (item: unknown) => void
  labelKey?: SearchKey<Found>
  renderItem?: (item: unknown) => ReactNode
}

/** A field whose suggestions come from a search elsewhere. */
export const UiAutocompleteInput = view<UiAutocompleteInputProps>(
  'kit/ui-autocomplete-input',
  ({ searchId, value, onChange, onChoose, labelKey = 'label', renderItem, ...field }, context) => {
    const { subscribe, dispatch, translate } = context
    const listId = useId()
    const anchor = useRef<HTMLDivElement>(null)
    // What was found before somebody types here was looked for elsewhere.
    const [isTyping, setTyping] = useState(false)
    // Until the search has answered this is empty. A single result with score 1 is dropped below,
    // which closes the list; two results stay, even if one of them scores 1.
    const found = subscribe('pick-list-results', searchId) ?? []
    // What is typed already needs no suggestion.
    const matches = found.length === 1 && found[0]?.score === 1 ? [] : found
    const { active, setPosition, move } = useListPosition(matches.length)
    // `isTyping` keeps earlier results from opening the list before anything is typed here, and an
    // emptied field closes it even if results are still there.
    const open = isTyping && value !== '' && matches.length > 0
    // Serves both the keyboard and the pointer. An index without a match does nothing; after a
    // choice the list stays closed until the text changes again.
    const choose = (index: number) => {
      const item = matches[index]?.item
      if (item === undefined) return
      onChoose(item)
      setTyping(false)
    }
    // Keys of an unfinished composition, Shift+Tab and the arrows of an open list end here and
    // don't reach the caller's `onKeyDown`. With the list closed `move` isn't called, so the
    // arrows keep their usual effect in the field.
    const press = (event: KeyboardEvent<HTMLInputElement>) => {
      if (event.nativeEvent.isComposing || leavesBackwards(event) || (open && move(event))) return
      if (open && (event.key === 'Enter' || event.key === 'Tab')) {
        // Keeps Tab from moving the focus on and Enter from submitting a form around the field.
        event.preventDefault()
        event.stopPropagation()
        choose(active)
      } else if (open && event.key === 'Escape') {
        // The first Escape closes only the list and goes no further up; the next one finds it
        // closed and reaches the caller's `onKeyDown`.
        event.stopPropagation()
        setTyping(false)
      } else field.onKeyDown?.(event)
    }
    return (
      <div ref={anchor}>
        <UiTextField
          placeholder={translate('pick.type', 'Type to search...')}
          {...field}
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={open}
          aria-controls={listId}
          aria-activedescendant={open ? optionId(listId, active) : undefined}
          autoComplete="off"
          value={value}
          onChange={(text) => {
            setTyping(true)
            dispatch(event('pick-list-search', { searchId, query: String(text ?? '') }))
            onChange(String(text ?? ''))
          }}
          onBlur={(text) => {
            // A click on a suggestion doesn't come through here first: `Listbox` prevents the
            // default of the mouse press, so the field keeps its focus and the list is still there
            // for the click.
            setTyping(false)
            field.onBlur?.(text)
          }}
          onKeyDown={press}
        />
        <UiAnchoredPopover open={open} anchor={anchor} keepFocus sameWidth onClose={() => setTyping(false)}>
          <Listbox
            id={listId}
            count={matches.length}
            active={active}
            onPoint={setPosition}
            onChoose={choose}
            renderOption={(index) => {
              const item = matches[index]?.item
              return renderItem ? renderItem(item) : String(valueOfKey(item as Found, labelKey) ?? '')
            }}
          />
        </UiAnchoredPopover>
      </div>
    )
  },
)
