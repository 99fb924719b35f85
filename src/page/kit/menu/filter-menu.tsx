import { type KeyboardEvent, type ReactElement, useId, useState } from 'react'
import { type UiKey, view } from '#page/core'
import { run } from '../action'
import { FilterInput } from '../pick/filter-input'
import { Listbox, useListPosition } from '../pick/listbox'
import { UiPopoverToggle } from '../popover/popover'
import { fuzzySearch } from '../search/fuzzy-search'
import { ItemContent } from './item-content'
import { canBeChosen, hasPicture, type MenuItem, type MenuItems, present } from './menu-item'

interface FilterMenuProps {
  items: MenuItems
  trigger: ReactElement
  placeholder: string | undefined
  flagKey: UiKey | undefined
  keepOpen: boolean
  disabled: boolean
  align: 'start' | 'center' | 'end' | undefined
  side: 'top' | 'bottom' | 'left' | 'right' | undefined
  className: string | undefined
}

const searched = ['label', 'description'] as const

/** A menu with so many entries that people type to find one. */
export const FilterMenu = view<FilterMenuProps>(
  'editor.components.ui.menu/filter',
  (props, { dispatch, translate }) => {
    const { items, trigger, flagKey, keepOpen, disabled, align, side, className } = props
    const placeholder = props.placeholder ?? translate('menu.filter', 'Filter...')
    const ownKey = ['menu', useId()]
    const key = flagKey ?? ownKey
    const listId = useId()
    const [query, setQuery] = useState('')
    const all = present(items).filter(({ separator, header }) => !separator && !header)
    const shown = query.trim() === '' ? all : fuzzySearch(query.trim(), searched as never, all).map(({ item }) => item)
    const iconColumn = all.some(hasPicture)
    const { active, setPosition, move } = useListPosition(shown.length)

    const choose = (item: MenuItem | undefined) => {
      if (!item || !canBeChosen(item)) return
      if (!keepOpen && !item.keepOpen && item.checked === undefined) {
        dispatch(['close-ui-flag', { key }])
        setQuery('')
      }
      run(dispatch, item, undefined)
    }
    const press = (event: KeyboardEvent) => {
      if (event.nativeEvent.isComposing || move(event)) return
      if (event.key !== 'Enter' && event.key !== 'Tab') return
      event.preventDefault()
      event.stopPropagation()
      choose(shown[active])
    }
    return (
      <UiPopoverToggle
        trigger={trigger}
        flagKey={key}
        disabled={disabled}
        {...(align && { align })}
        {...(side && { side })}
        className={className ?? 'tw:w-72'}
      >
        <FilterInput
          listId={listId}
          active={active}
          label={placeholder}
          placeholder={placeholder}
          value={query}
          onChange={(text) => {
            setQuery(text)
            setPosition(0)
          }}
          onKeyDown={press}
        />
        <Listbox
          id={listId}
          count={shown.length}
          active={active}
          optionKey={(index) => shown[index]?.key ?? String(all.indexOf(shown[index]!))}
          isDisabled={(index) => !canBeChosen(shown[index]!)}
          isSelected={(index) => shown[index]?.checked === true}
          onPoint={setPosition}
          onChoose={(index) => choose(shown[index])}
          renderOption={(index) => shown[index] && <ItemContent item={shown[index]} iconColumn={iconColumn} />}
        />
        {shown.length === 0 && (
          <p className="tw:px-2.5 tw:pb-2.5 tw:text-faint-foreground">{translate('menu.nothing', 'Nothing found')}</p>
        )}
      </UiPopoverToggle>
    )
  },
)
