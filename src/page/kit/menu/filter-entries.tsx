/*
 * Shows a menu as a text field above a list that the field filters. `FilterEntries` keeps the path
 * of opened submenus and draws either the content a submenu brings or a `FilterLevel` for its
 * entries. The level owns the query and the active row; the keyboard focus stays with the field,
 * whose key presses move through the list, enter or leave submenus and choose. Without a query a
 * level lists its own entries with their headers and lines; with one it searches its submenus as
 * well.
 */
import { type KeyboardEvent, type ReactNode, useId, useState } from 'react'
import { view } from '#page/core'
import { dispatchAll } from '../action'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { FilterInput } from '../pick/filter-input'
import { Listbox, leavesBackwards, useListPosition } from '../pick/listbox'
import { fuzzySearch } from '../search/fuzzy-search'
import { ItemContent } from './item-content'
import { canBeChosen, chooseItem, hasPicture, hasSubmenu, type MenuItem, type MenuItems, present } from './menu-item'

export interface FilterEntriesProps {
  items: MenuItems
  placeholder: string | undefined
  keepOpen: boolean
  /** The field at the bottom, the first entry next to it: for menus that open upwards. */
  reverse: boolean
  close: () => void
}

const searched = ['label', 'description'] as const

const standsBetween = ({ separator, header }: MenuItem) => separator === true || header === true

interface Searched extends Pick<MenuItem, 'label' | 'description'> {
  item: MenuItem
}

/** All that can be found: also what stands in submenus, each time with the name of its own. */
function everything(items: MenuItems, parent?: MenuItem): Searched[] {
  // Each entry comes directly before what its submenu holds. Headers and lines are left out, as
  // they can't be chosen.
  const found = present(items).flatMap((item): Searched[] => {
    if (standsBetween(item)) return []
    // An entry without a description shows the label of its submenu: "Red" under "Colour" is drawn
    // with "Colour". The search gets the entry's own description, so typing "Colour" doesn't bring
    // up all that stands in there.
    const { label, description = parent?.label } = item
    return [
      { label, description: item.description, item: { ...item, description } },
      ...everything(item.items ?? [], item),
    ]
  })
  // What stands in several of them is one thing.
  const places = new Map(found.map(({ item: { key } }, place) => [key, place] as const).reverse())
  // A later pair overwrites an earlier one in a `Map`, so the reversed order leaves the first
  // place of each key: for a, b, a it keeps 0 for a and drops place 2. Entries without a key can't
  // be compared and all stay.
  return found.filter(({ item: { key } }, place) => key === undefined || places.get(key) === place)
}

/** The headers and lines directly above an entry. */
const Between = ({ items, above }: { items: readonly MenuItem[]; above: MenuItem | undefined }): ReactNode => {
  // Found by identity, so `above` has to be an object out of `items` and not a copy such as
  // `everything` makes.
  const end = above ? items.indexOf(above) : 0
  // Goes back to the entry before. For entry, line, header, entry the last one has `end` 3 and
  // `start` 1, which gives the line and the header. With no entry before it, -1 + 1 starts at 0.
  const start = items.slice(0, end).findLastIndex((item) => !standsBetween(item)) + 1
  return items.slice(start, end).map((item, index) =>
    item.header ? (
      <p key={index} className="tw:truncate tw:px-1.5 tw:py-1.5 tw:text-xs tw:font-medium tw:text-faint-foreground">
        {item.label}
      </p>
    ) : (
      <hr key={index} className="tw:-mx-1 tw:my-1 tw:h-px tw:border-0 tw:bg-border" />
    ),
  )
}

/**
 * Elsewhere in the text the right arrow has to move the caret and not open a submenu.
 */
const atEnd = ({ currentTarget }: KeyboardEvent) =>
  currentTarget instanceof HTMLInputElement && currentTarget.selectionStart === currentTarget.value.length

const BackTo = ({ parent, leave }: { parent: MenuItem; leave: () => void }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    icon="phosphor/caret-left"
    label={parent.label}
    keepFocus
    onClick={leave}
    className="tw:mx-1 tw:mt-1 tw:justify-start"
  />
)

interface LevelProps extends FilterEntriesProps {
  /** The entry whose submenu this is. */
  parent: MenuItem | undefined
  enter: (item: MenuItem) => void
  leave: () => void
}

/** The field and what it leaves of the entries. */
const FilterLevel = view<LevelProps>('kit/filter-level', (props, context) => {
  const { items, keepOpen, reverse, close, parent, enter, leave } = props
  const { translate } = context
  const placeholder = props.placeholder ?? translate('menu.filter', 'Filter...')
  const listId = useId()
  const [query, setQuery] = useState('')
  const listed = present(items)
  const all = listed.filter((item) => !standsBetween(item))
  // Spaces alone don't filter, so headers and lines stay.
  const filtered = query.trim() !== ''
  const shown = !filtered
    ? all
    : fuzzySearch(query.trim(), searched as never, everything(items)).map(({ item }) => item.item)
  // Asked of the whole level and not of what was found, or labels would shift sideways while one
  // types.
  const iconColumn = all.some(hasPicture)
  const { active, setPosition, move } = useListPosition(shown.length, { upwards: reverse })

  const choose = (item: MenuItem | undefined) => {
    if (!item || !canBeChosen(item)) return
    // Comes before closing: a submenu takes the place of the entries within the open menu.
    if (hasSubmenu(item)) return enter(item)
    // An entry with `checked`, be it true or false, leaves the menu open, so that several can be
    // ticked in a row.
    if (!keepOpen && !item.keepOpen && item.checked === undefined) close()
    chooseItem(context, item, undefined)
  }
  const press = (event: KeyboardEvent) => {
    // While an input method composes, Enter and the arrows belong to it. The two calls after that
    // may handle the key themselves; a true result ends the matter here.
    if (event.nativeEvent.isComposing || leavesBackwards(event) || move(event)) return
    const { key } = event
    const item = shown[active]
    if (key === 'ArrowRight' && item && hasSubmenu(item) && atEnd(event)) {
      event.preventDefault()
      return choose(item)
    }
    // Asks for a truly empty field, not a trimmed one: with a space in it Backspace still has
    // something to delete. At the top level there is nothing to go back to.
    if (parent && query === '' && (key === 'Backspace' || key === 'ArrowLeft')) {
      event.preventDefault()
      return leave()
    }
    // Other keys go on to the field as typing. Enter and Tab are held back even if nothing was
    // found; `choose` then gets undefined and does nothing.
    if (event.key !== 'Enter' && event.key !== 'Tab') return
    event.preventDefault()
    event.stopPropagation()
    choose(item)
  }
  return (
    <div
      className={cn(
        'tw:flex tw:min-h-0 tw:flex-col',
        reverse && 'tw:flex-col-reverse tw:[&>input]:border-t tw:[&>input]:border-b-0',
      )}
    >
      <FilterInput
        listId={listId}
        active={active}
        label={placeholder}
        placeholder={placeholder}
        value={query}
        onChange={(text) => {
          setQuery(text)
          // The old place would point at some other entry of the new list.
          setPosition(0)
        }}
        onKeyDown={press}
      />
      {parent && <BackTo parent={parent} leave={leave} />}
      <Listbox
        id={listId}
        className={reverse ? 'tw:flex tw:flex-col-reverse' : undefined}
        multiple={all.some(({ checked, radio }) => checked !== undefined && !radio)}
        count={shown.length}
        active={active}
        optionKey={(index) => shown[index]?.key ?? String(filtered ? index : all.indexOf(shown[index]!))}
        isDisabled={(index) => !canBeChosen(shown[index]!)}
        isSelected={(index) => shown[index]?.checked === true}
        onPoint={setPosition}
        onHover={(index) => dispatchAll(context.dispatch, shown[index]?.hoverEvent)}
        onChoose={(index) => choose(shown[index])}
        renderAbove={(index) => !filtered && <Between items={listed} above={all[index]} />}
        renderOption={(index) => {
          const item = shown[index]
          return (
            item && (
              <>
                <ItemContent item={item} iconColumn={iconColumn} />
                {hasSubmenu(item) && <UiIcon icon="phosphor/caret-right" size={12} className="tw:text-icon" />}
                {item.checked !== undefined && (
                  <UiIcon icon="phosphor/check" className={item.checked ? 'tw:text-mark' : 'tw:invisible'} />
                )}
              </>
            )
          )
        }}
      />
      {shown.length === 0 && (
        <p className="tw:px-2.5 tw:pb-2.5 tw:text-faint-foreground">{translate('menu.nothing', 'Nothing found')}</p>
      )}
    </div>
  )
})

/** The entries, or in their place those of the submenu that was opened; each time the menu opens it begins anew. */
export const FilterEntries = view<FilterEntriesProps>('kit/filter-entries', (props, { dispatch }) => {
  // The submenus that were entered, the innermost last; empty at the top level. A submenu found by
  // the search is added directly, without those around it, so going back leads to the level where
  // it was found.
  const [opened, setOpened] = useState<readonly MenuItem[]>([])
  const parent = opened.at(-1)
  const leave = () => setOpened(opened.slice(0, -1))
  // Content of its own takes the place of field and list alike, so the button is what leads back
  // from here.
  if (parent?.content)
    return (
      <div className="tw:flex tw:min-h-0 tw:flex-col">
        <BackTo parent={parent} leave={leave} />
        {parent.content}
      </div>
    )
  return (
    <FilterLevel
      // The field of another level begins empty.
      key={opened.length}
      {...props}
      items={parent?.items ?? props.items}
      parent={parent}
      leave={leave}
      enter={(item) => {
        // Sent on entering, as the ordinary menu does when a submenu opens, so that its entries
        // can be prepared.
        dispatchAll(dispatch, item.openEvent)
        setOpened([...opened, item])
      }}
    />
  )
})
