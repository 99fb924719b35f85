/*
 * Shows chosen items as tokens in a field and offers the others as entries to search. The parent
 * owns `selection`; choosing and removing only report an id and clear the typed text, and the item
 * changes sides when the new set arrives. `ItemsPicker` does the work, while the exported pickers
 * add an icon, texts and the rule for when the rest is listed.
 */
import { type ReactNode, useState } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { fuzzySearch } from '../search/fuzzy-search'
import { TokenField } from './token-field'

interface PickableItem {
  id: Id
  title: string
}

export interface UiItemsPickerProps {
  /** All that can be chosen, in their order. */
  items: readonly PickableItem[]
  selection: ReadonlySet<Id>
  onAdd: (id: Id) => void
  onRemove: (id: Id) => void
  /**
   * Also hides the tokens of what is chosen, so that only the placeholder describes the state.
   */
  disabled?: boolean
  /** Only one can be chosen. */
  single?: boolean
  placeholder?: string
  maxHeight?: number | string
}

/**
 * What the exported pickers settle themselves; their callers can override only the placeholder.
 */
interface PickerTexts {
  icon: IconId
  inputId: string
  placeholder: string
  /** Also offers the rest once something is chosen. */
  listsAll: boolean
  empty: ReactNode
  untitled: string
}

const ItemsPicker = view<UiItemsPickerProps & PickerTexts>('kit/items-picker', (props) => {
  const { items, selection, onAdd, onRemove, disabled = false, single = false, icon, untitled } = props
  // Also decides where the keyboard begins. With nothing typed that is entry 0; with four matches,
  // reversed below, the best one lies at index 3, and `startAt` is 4 - 1 = 3.
  const [query, setQuery] = useState('')
  // Empty titles are replaced before the search, so such an item can also be found by the word
  // shown for it. The items are copied, and the caller's stay as they are.
  const named = items.map((item) => ({ ...item, title: item.title || untitled }))
  // Tokens follow the order of `items`, not the order of choosing, and an id in `selection`
  // without an item gets no token.
  const chosen = named.filter(({ id }) => selection.has(id))
  const open = named.filter(({ id }) => !selection.has(id))
  // The better an item matches, the nearer it lies to the end, where the keyboard begins.
  const found =
    query.trim() === ''
      ? open
      : fuzzySearch(query, ['title'], open)
          .map(({ item }) => item)
          .reverse()
  // With `single` and one item chosen no entries are offered: its token has to be removed before
  // another can be taken.
  const full = single && chosen.length > 0
  return (
    <TokenField
      inputId={props.inputId}
      icon={icon}
      placeholder={props.placeholder}
      disabled={disabled}
      query={query}
      onQuery={setQuery}
      restsBefore={query !== ''}
      startAt={query.trim() === '' ? 0 : found.length - 1}
      listsAll={props.listsAll || chosen.length === 0}
      maxHeight={props.maxHeight}
      empty={props.empty}
      tokens={
        disabled
          ? []
          : chosen.map(({ id, title }) => ({
              key: id,
              label: <span className="tw:written">{title}</span>,
              // Clearing the text brings back the whole rest, where the removed item appears again
              // once the parent has dropped its id.
              onRemove: () => {
                onRemove(id)
                setQuery('')
              },
            }))
      }
      entries={
        full
          ? []
          : found.map(({ id, title }) => ({
              key: id,
              content: (
                <>
                  <UiIcon icon={icon} className="tw:text-icon" />
                  <span className="tw:written tw:truncate">{title}</span>
                </>
              ),
              // Without clearing, the old text would go on filtering the entries for the next
              // choice.
              onChoose: () => {
                onAdd(id)
                setQuery('')
              },
            }))
      }
    />
  )
})

/** Chooses notes of the open document; give it those that belong to no other note. */
export const UiNotesPicker = view<UiItemsPickerProps>('kit/ui-notes-picker', (props, { translate }) => (
  <ItemsPicker
    {...props}
    icon="phosphor/note"
    inputId="notes-select-input"
    listsAll={false}
    empty={translate('pick.no-results', 'No results')}
    untitled={translate('pick.untitled', 'Untitled')}
    placeholder={
      props.placeholder ??
      (props.disabled
        ? translate('pick.all-notes-excluded', 'All notes will be excluded')
        : translate('pick.exclude-notes', 'Search notes to exclude...'))
    }
  />
))

/**
 * `disabled` wins over `single`. The pair is a translation key and its fallback text, spread as
 * the arguments of `translate`.
 */
const beatPlaceholder = ({ disabled, single }: UiItemsPickerProps): [key: string, text: string] => {
  if (disabled) return ['pick.all-beats-excluded', 'All beats will be excluded']
  return single ? ['pick.include-beat', 'Select the beat to include...'] : ['pick.search-beats', 'Search beats...']
}

/** Chooses beats of the open document. */
export const UiBeatPicker = view<UiItemsPickerProps>('kit/ui-beat-picker', (props, context) => (
  <ItemsPicker
    {...props}
    icon={context.subscribe('prose-edition?') ? 'phosphor/cards' : 'phosphor/kanban'}
    inputId="beat-select-input"
    listsAll={!props.single}
    empty={context.translate('pick.no-results', 'No results')}
    untitled={context.translate('pick.untitled', 'Untitled')}
    placeholder={props.placeholder ?? context.translate(...beatPlaceholder(props))}
  />
))
