/*
 * Lets one option be chosen from a list that typing filters, either in a popover behind a trigger
 * or inline. `useChoice` gives the options, the selected one and the function that applies a
 * choice; `FilterList` narrows the options and reports the one taken. Whether the popover is open
 * is a UI flag outside the component, changed through events. For forms, a transparent input
 * carries the selected value.
 */
import { type FunctionComponent, type KeyboardEvent, useEffect, useId, useState } from 'react'
import { event, type UiKey, view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { UiPopoverToggle } from '../popover/popover'
import { fuzzySearch, prepareSearch } from '../search/fuzzy-search'
import { UiSelectItemContent, type UiSelectProps } from '../select/select'
import type { SelectItem, SelectValue } from '../select/select-options'
import { UiSelectTrigger } from '../select/select-trigger'
import { useChoice } from '../select/use-choice'
import { FilterInput } from './filter-input'
import { Listbox, useListPosition } from './listbox'

export interface UiComboboxProps<V extends SelectValue = SelectValue> extends UiSelectProps<V> {
  filterPlaceholder?: string
  /** The field and the list stand in their place, without a button. */
  inline?: boolean
  /** What Escape does in the inline form. */
  onEscape?: () => void
}

interface FilterListProps {
  items: readonly SelectItem[]
  selected: SelectItem | undefined
  onChoose: (item: SelectItem) => void
  placeholder: string | undefined
  groupLabel: string | undefined
  onEscape: (() => void) | undefined
}

/**
 * An item is searched by its own `text` and by the `description` of its `option`. Preparing and
 * searching both use this one constant, so they can't differ in their keys.
 */
const searched = ['text', ['option', 'description']] as const

const FilterList = view<FilterListProps>('kit/filter-list', (props, { translate }) => {
  const { items, selected, onChoose, groupLabel, onEscape } = props
  const placeholder = props.placeholder ?? translate('select.filter', 'Filter...')
  const [query, setQuery] = useState('')
  const listId = useId()
  // Runs again whenever `items` is another array, even one with equal content. What
  // `prepareSearch` returns is handed to React as the cleanup of the effect.
  useEffect(() => prepareSearch(searched, items), [items])
  const wanted = query.trim()
  // Spaces alone count as nothing typed: then all items stand in their own order. Otherwise the
  // order is that of the search.
  const found = wanted ? fuzzySearch(wanted, searched, items).map(({ item }) => item) : items
  // The keyboard begins at the selected item: if that is the fourth, at 3. Without a selection
  // `indexOf` gives -1, which `useListPosition` raises to 0. This is only the initial position; a
  // later change of the selection doesn't move it.
  const { active, setPosition, move } = useListPosition(found.length, { first: items.indexOf(selected!) })
  // While text is being composed, Enter belongs to the input method and must not choose anything.
  // `move` comes next and takes the arrows.
  const press = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || move(event)) return
    if (event.key === 'Enter') {
      // Comes before the check of the item, so Enter doesn't submit a form around the field even
      // when nothing is found or the entry is disabled.
      event.preventDefault()
      const item = found[active]
      // The arrows do stop at disabled entries, so Enter has to pass over them here; for clicks
      // `Listbox` checks the same through `isDisabled`.
      if (item && !item.option.disabled) onChoose(item)
    } else if (event.key === 'Escape' && onEscape) {
      // Stopped only when there is a handler. In the popover form none is passed, and Escape goes
      // on to what lies around the list.
      event.stopPropagation()
      onEscape()
    }
  }
  return (
    <div className="tw:flex tw:min-h-0 tw:flex-col">
      <FilterInput
        listId={listId}
        active={active}
        label={props.placeholder ?? translate('select.filter-label', 'Filter options')}
        placeholder={placeholder}
        value={query}
        onChange={(text) => {
          setQuery(text)
          // Goes back to the first result. Otherwise the old position would be wrapped into the
          // new count: position 5 with two results left would land on 5 % 2 = 1, the second one.
          setPosition(0)
        }}
        onKeyDown={press}
      />
      {groupLabel && <p className="tw:px-2.5 tw:pt-2 tw:text-xs tw:text-faint-foreground">{groupLabel}</p>}
      <Listbox
        id={listId}
        count={found.length}
        active={active}
        optionKey={(index) => found[index]!.itemKey}
        isDisabled={(index) => found[index]?.option.disabled === true}
        isSelected={(index) => found[index] === selected}
        onPoint={setPosition}
        onChoose={(index) => onChoose(found[index]!)}
        renderOption={(index) => {
          const item = found[index]
          if (!item) return null
          return (
            <>
              <UiSelectItemContent option={item.option} />
              <UiIcon icon="phosphor/check" className={cn('tw:text-mark', item !== selected && 'tw:invisible')} />
            </>
          )
        }}
      />
      {found.length === 0 && (
        <p className="tw:px-2.5 tw:pb-2.5 tw:text-faint-foreground">
          {translate('select.nothing', 'No results found.')}
        </p>
      )}
    </div>
  )
})

/** One choice out of many: the list is filtered by typing. */
const ComboboxView = view<UiComboboxProps>('kit/combobox-view', (props, { dispatch }) => {
  const { placeholder, groupLabel, align, look, size, disabled, className, contentClassName, inline, onEscape } = props
  // Either of them is enough to draw the form input. With a name the value is sent; with
  // `required` alone nothing is sent, but the browser still holds the form back while the value is
  // empty.
  const { name, required } = props
  const ownId = useId()
  // The trigger carries this id, the flag is built from it, and the form input uses it to pass its
  // focus on to the trigger.
  const id = props.id ?? ownId
  // The toggle and the events that open and close it must use this same key; the id in it keeps
  // several comboboxes on a page apart.
  const flag: UiKey = ['select', id]
  const { choosable, selected, choose } = useChoice(props)
  const list = (
    <FilterList
      items={choosable}
      selected={selected}
      onChoose={(item) => {
        // The inline form has no popover, so there is no flag to take back.
        if (!inline) dispatch(event('close-ui-flag', { key: flag }))
        choose(item)
      }}
      placeholder={props.filterPlaceholder}
      groupLabel={groupLabel}
      onEscape={inline ? onEscape : undefined}
    />
  )
  // What a form around it sends, and what the browser asks for before it lets it go.
  const formValue = (name !== undefined || required) && (
    <input
      tabIndex={-1}
      aria-hidden
      className="tw:pointer-events-none tw:absolute tw:bottom-0 tw:left-0 tw:h-px tw:w-full tw:opacity-0"
      {...{ name, required, disabled }}
      value={String(selected?.option.value ?? '')}
      onChange={() => {}}
      onFocus={() => document.getElementById(id)?.focus()}
    />
  )
  if (inline)
    return (
      <div className={cn('tw:relative', contentClassName)}>
        {list}
        {formValue}
      </div>
    )
  const toggle = (
    <UiPopoverToggle
      flagKey={flag}
      disabled={disabled ?? false}
      align={align ?? 'start'}
      className={cn('tw:min-w-[min(max(var(--anchor-width),12rem),var(--available-width))]', contentClassName)}
      trigger={
        <UiSelectTrigger
          role="combobox"
          data-slot="combobox-trigger"
          {...{ id, look, size, disabled, className }}
          aria-label={props['aria-label']}
          aria-labelledby={props['aria-labelledby']}
          aria-required={required}
          onKeyDown={(keyboardEvent) => {
            // Other keys are left to the trigger itself. The default of the arrows is prevented
            // because they would scroll the page.
            if (keyboardEvent.key !== 'ArrowDown' && keyboardEvent.key !== 'ArrowUp') return
            keyboardEvent.preventDefault()
            dispatch(event('open-ui-flag', { key: flag }))
          }}
        >
          {selected ? (
            <UiSelectItemContent option={selected.option} hideDescription />
          ) : (
            <span className="tw:text-faint-foreground">{placeholder ?? props.blank?.label}</span>
          )}
        </UiSelectTrigger>
      }
    >
      {list}
    </UiPopoverToggle>
  )
  // The span is there only for the form input, which is placed absolutely and needs a positioned
  // parent to lie along the lower edge of the trigger.
  if (!formValue) return toggle
  return (
    <span className="tw:relative tw:inline-flex">
      {toggle}
      {formValue}
    </span>
  )
})

/**
 * The cast changes only the type: it ties `props` to the caller's own value type `V`, which
 * `ComboboxView` doesn't know.
 */
export const UiCombobox = ComboboxView as unknown as <V extends SelectValue>(
  props: UiComboboxProps<V>,
) => ReturnType<FunctionComponent>
