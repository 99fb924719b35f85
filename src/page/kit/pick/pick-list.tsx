/*
 * Draws a filter field with a list below it and turns keys and clicks into choosing, creating or
 * closing. `PickListPanel` gets the query and the filtered entries from its caller and keeps only
 * the keyboard position. `LocalList` is such a caller: it holds the query and runs
 * `filterPickOptions` on each render. The entry at an index is what the drawn rows, the keyboard
 * and the pointer have in common, so `entries` must be in the order shown.
 */
import { type KeyboardEvent, type ReactNode, useId, useState } from 'react'
import type { RichText } from '#domain/document/types'
import { type AppEvent, view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { isIconId } from '../icon/icon-id'
import { popupFrame } from '../menu/look'
import { type Match, valueOfKey } from '../search/fuzzy-search'
import { MatchedText } from '../text/matched-text'
import { RichTextView } from '../text/rich-text-view'
import { FilterInput } from './filter-input'
import { Listbox, leavesBackwards, useListPosition } from './listbox'
import { filterPickOptions, type PickEntry, type PickOptions } from './matches'

interface PickListLook<T> {
  onSelect?: (item: T) => void
  /** With the item after a choice, without one on Escape. */
  onClose: (item?: T) => void
  /**
   * A choice then doesn't call `onClose`. Together with `isChosen` it also announces the list as
   * one where several entries can be selected.
   */
  keepOpen?: boolean
  onCreate?: (created: { label: string }) => void
  /** What is created: "annotation". */
  kindName?: string
  highlightMatches?: boolean
  placeholder?: string
  width?: number | string
  maxHeight?: number | string
  itemClassName?: string
  /** Roomier entries, whose label may take two lines. */
  large?: boolean
  /** How many lines a label may take. */
  lineClamp?: number
  /** Marks entries that are chosen already. */
  isChosen?: (item: T) => boolean
  'aria-label'?: string
  /** What stands there when nothing is found. */
  empty?: ReactNode
  /**
   * Replaces only the label; the icon, the detail and the check mark are still drawn around it.
   * Where it returns null or undefined the usual label is shown.
   */
  renderItem?: (item: T) => ReactNode
}

export interface UiPickListProps<T = unknown> extends PickListLook<T>, PickOptions<T> {
  items: readonly T[]
}

/**
 * Optional fields that are read from the items themselves. Their type is not checked against `T`,
 * so an item that happens to have a field of such a name gets it drawn.
 */
interface Extras {
  id?: string
  key?: string
  icon?: string
  detail?: ReactNode
  itemAction?: { icon: string; event: AppEvent; label?: string }
}

/**
 * The check for null is needed because `typeof null` is 'object', too.
 */
const isRich = (label: unknown): label is RichText =>
  typeof label === 'object' && label !== null && typeof (label as RichText).text === 'string'

interface PanelProps extends PickListLook<unknown>, Pick<PickOptions<unknown>, 'labelKey'> {
  query: string
  onQuery: (query: string) => void
  /**
   * Already filtered and cut to length; the panel neither searches nor sorts. The offer to create
   * something is an entry of its own, without an item.
   */
  entries: readonly PickEntry<unknown>[]
  more?: ReactNode
  inputId?: string
  /** Backspace with nothing typed leaves, too. */
  closesEmpty?: boolean
}

export const PickListPanel = view<PanelProps>('kit/pick-list-panel', (props, { translate }) => {
  const { query, onQuery, entries, labelKey, onSelect, onClose, keepOpen, onCreate, kindName, ...more } = props
  const {
    highlightMatches,
    width = 288,
    maxHeight,
    itemClassName,
    large = false,
    lineClamp = large ? 2 : 1,
    closesEmpty,
  } = more
  // The offer to make a new one is no item.
  const isChosen = props.isChosen && ((item: unknown) => item !== undefined && props.isChosen!(item))
  const listId = useId()
  // Without entries `active` is -1, and `choose` then finds no entry and does nothing.
  const { active, setPosition, move } = useListPosition(entries.length)
  const placeholder = props.placeholder ?? translate('pick.filter', 'Type to filter...')

  // Shared by Enter, Tab and clicks. Closing comes before `onSelect` or `onCreate`, so a caller's
  // `onClose` must not clear what those still need. For a new item `onClose` gets undefined, just
  // as on Escape, and the label is the query as typed, with its spaces.
  const choose = (index: number) => {
    const entry = entries[index]
    if (!entry) return
    if (!keepOpen) onClose(entry.item)
    if (entry.create) onCreate?.({ label: query })
    else onSelect?.(entry.item)
  }
  // The order matters: keys of an unfinished composition and Shift+Tab are left alone, then `move`
  // takes the arrows. Only what remains can close the panel or choose.
  const press = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || leavesBackwards(event) || move(event)) return
    if (event.key === 'Enter' || event.key === 'Tab' || event.key === 'Escape') {
      // Keeps Tab from leaving the field and Enter from submitting a form, and keeps a popover or
      // dialog around the panel from acting on the same key.
      event.preventDefault()
      event.stopPropagation()
    }
    // Backspace isn't prevented above, so it still edits the field. A query of spaces counts as
    // empty here, and the panel closes while they are there.
    if (event.key === 'Escape' || (event.key === 'Backspace' && closesEmpty && query.trim() === '')) onClose()
    else if (event.key === 'Enter' || event.key === 'Tab') choose(active)
  }
  // Only texts and rich texts can be highlighted. Other values become a string, and a missing one
  // becomes an empty label. `indexes` is there only for entries that come from a search; before
  // anything is typed there is nothing to mark.
  const label = ({ item, indexes }: Match<unknown>) => {
    const found = valueOfKey(item, labelKey)
    if (highlightMatches && (isRich(found) || typeof found === 'string'))
      return <MatchedText text={found} indexes={indexes} />
    return isRich(found) ? <RichTextView text={found} /> : String(found ?? '')
  }
  // The check mark of an entry that isn't chosen is made invisible and not left out, so it keeps
  // its room and the row doesn't shift when it is ticked.
  const draw = (index: number) => {
    const entry = entries[index]
    if (!entry) return null
    if (entry.create)
      return (
        <>
          <UiIcon icon="phosphor/plus" className="tw:text-icon" />
          <span className="tw:truncate">
            {translate('pick.create', "Create new %1: '%2'", [kindName ?? '', query]).replace('  ', ' ')}
          </span>
        </>
      )
    // Items may be plain texts, which have none of these fields; the empty object stands in for
    // them.
    const { icon, detail, itemAction } = (typeof entry.item === 'object' ? entry.item : {}) as Extras
    // A name that is no known icon draws nothing.
    const picture = isIconId(icon) && <UiIcon icon={icon} className="tw:text-icon" />
    return (
      <>
        {itemAction && isIconId(itemAction.icon) && (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon={itemAction.icon}
            tooltip={itemAction.label}
            event={itemAction.event}
            stopPropagation
          />
        )}
        <span className="tw:line-clamp-1 tw:min-w-0 tw:flex-1" style={{ WebkitLineClamp: lineClamp }}>
          {props.renderItem?.(entry.item) ?? label(entry as Match<unknown>)}
        </span>
        {picture}
        {detail && <span className="tw:text-xs tw:text-faint-foreground">{detail}</span>}
        {isChosen && (
          <UiIcon icon="phosphor/check" className={cn('tw:text-mark', !isChosen(entry.item) && 'tw:invisible')} />
        )}
      </>
    )
  }
  return (
    <div className={cn(popupFrame, 'tw:max-w-full tw:overflow-hidden')} style={{ width }}>
      <FilterInput
        id={props.inputId}
        listId={listId}
        active={active}
        label={props['aria-label'] ?? placeholder}
        placeholder={placeholder}
        value={query}
        onChange={onQuery}
        onKeyDown={press}
      />
      <Listbox
        id={listId}
        multiple={isChosen && keepOpen}
        aria-label={placeholder}
        count={entries.length}
        active={active}
        maxHeight={maxHeight}
        optionClassName={cn(large && 'tw:py-2', itemClassName)}
        optionKey={(index) => {
          // An own key or id lets React keep a row with its item while the filter moves it to
          // another index. Texts and the offer to create have neither and go by their index.
          const { key, id } = (entries[index]?.item ?? {}) as Extras
          return key ?? id ?? String(index)
        }}
        {...(isChosen && { isSelected: (index: number) => isChosen(entries[index]?.item) })}
        renderOption={draw}
        onPoint={setPosition}
        onChoose={choose}
      />
      {entries.length === 0 && (
        <p className="tw:flex tw:h-9 tw:items-center tw:px-2.5 tw:text-faint-foreground">
          {props.empty ?? translate('pick.nothing', 'Nothing found')}
        </p>
      )}
      {props.more && <p className="tw:px-2.5 tw:py-2 tw:text-xs tw:text-faint-foreground">{props.more}</p>}
    </div>
  )
})

const LocalList = view<UiPickListProps>('kit/local-list', (props, { translate }) => {
  // `labelKey` is not taken out of the props here, so it stays in `look`: the panel needs it to
  // draw the labels, as the filter needs it to search them.
  const { items, searchKey, limit, initialCount, creatable, matchOptions, ...look } = props
  const [query, setQuery] = useState('')
  const options = { labelKey: props.labelKey, searchKey, limit, initialCount, creatable, matchOptions }
  // With 50 items and an `initialCount` of 10 the hint stands below the list until something is
  // typed. Once there is a query, `initialCount` no longer counts and only `limit` cuts the
  // matches.
  const cut = query.trim() === '' && initialCount !== undefined && initialCount < items.length
  return (
    <PickListPanel
      {...look}
      query={query}
      onQuery={setQuery}
      entries={filterPickOptions(query, options, items)}
      more={cut && translate('pick.more', 'Search to show more results.')}
    />
  )
})

/** A panel with a field that filters what lies below it. Show it in a popover or a dialog. */
export const UiPickList = LocalList as unknown as <T>(props: UiPickListProps<T>) => ReactNode
