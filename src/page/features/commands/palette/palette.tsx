import { Fragment, type KeyboardEvent, useEffect } from 'react'
import { type AppEvent, event, view } from '#page/core'
import {
  answer,
  consecutiveRanges,
  Listbox,
  loadSearch,
  modalTitleId,
  optionId,
  UiIcon,
  UiKitButton,
  UiShortcutKeys,
} from '#page/kit'
import type { PaletteItem } from '../types'

export const inputId = 'command-input'
const listId = 'command-list'

/** The typed letters stand out among the others. */
function Typed({ text, indexes = [] }: { text: string; indexes?: readonly number[] }) {
  let end = 0
  const typed = consecutiveRanges(indexes).map(([from, to]) => {
    const before = text.slice(end, from)
    end = to
    return (
      <Fragment key={from}>
        {before}
        <b className="tw:font-bold tw:text-foreground">{text.slice(from, to)}</b>
      </Fragment>
    )
  })
  return [...typed, text.slice(end)]
}

const Item = view<{ item: PaletteItem }>('commands/item', ({ item }) => {
  const { label, name, matched, written, hint, indexes, icon = 'phosphor/command', shortcut } = item
  const [before = '', after = ''] = label.split('%1')
  return (
    <>
      <UiIcon icon={icon} className="tw:shrink-0 tw:text-icon" />
      <span className="tw:flex tw:min-w-0 tw:flex-1 tw:items-baseline tw:gap-2">
        <span className={written ? 'tw:written tw:truncate' : 'tw:truncate tw:font-medium'}>
          {name === undefined ? (
            <Typed text={label} indexes={matched ? undefined : indexes} />
          ) : (
            <>
              {before}
              <span className="tw:written tw:font-normal">
                <Typed text={name} indexes={indexes} />
              </span>
              {after}
            </>
          )}
        </span>
        {(matched || hint) && (
          <span className="tw:truncate tw:text-xs tw:text-faint-foreground">
            {matched ? <Typed text={matched} indexes={indexes} /> : hint}
          </span>
        )}
      </span>
      {shortcut && <UiShortcutKeys shortcut={shortcut} className="tw:phone:hidden" />}
    </>
  )
})

const keyEvents: Readonly<Record<string, AppEvent>> = {
  ArrowDown: event('move-palette-selection', { by: 1 }),
  ArrowUp: event('move-palette-selection', { by: -1 }),
  Enter: event('run-palette-item', {}),
}

/** Every command by its name, for hands that stay on the keys. */
export const Palette = view('commands/palette', (_props, { subscribe, dispatch, translate, system }) => {
  const { query = '', results = [], selectedIndex = 0, level } = subscribe('palette') ?? {}
  useEffect(() => {
    // Who types before it is there sees at first only what has the very letters.
    loadSearch().then(
      () => dispatch(event('renew-palette')),
      () => undefined,
    )
  }, [])
  /** The next key belongs to what it brings. */
  const run = (next: AppEvent) => {
    dispatch(next)
    answer(system)
  }
  const press = (keyboardEvent: KeyboardEvent) => {
    const leavesLevel = keyboardEvent.key === 'Backspace' && query === '' && level !== undefined
    const plain = !keyboardEvent.ctrlKey && !keyboardEvent.metaKey && !keyboardEvent.altKey && !keyboardEvent.shiftKey
    const next = leavesLevel ? event('open-palette', {}) : plain ? keyEvents[keyboardEvent.key] : undefined
    if (!next || keyboardEvent.nativeEvent.isComposing) return
    keyboardEvent.preventDefault()
    keyboardEvent.stopPropagation()
    run(next)
  }
  return (
    <div className="tw:mt-[12dvh] tw:phone:mt-0 tw:w-full tw:max-w-144 tw:self-start tw:overflow-hidden tw:rounded-xl tw:bg-popover tw:text-popover-foreground tw:shadow-dialog">
      <h2 id={modalTitleId} className="tw:sr-only">
        {translate('palette.title', 'Search commands')}
      </h2>
      <div className="tw:flex tw:h-12 tw:items-center tw:gap-3 tw:border-b tw:border-border tw:pr-2 tw:pl-4">
        <UiIcon icon="phosphor/magnifying-glass" className="tw:text-icon" />
        {level && (
          <span className="tw:-mr-1 tw:flex tw:shrink-0 tw:gap-2 tw:font-medium tw:text-muted-foreground">
            {level.title}
            <span aria-hidden className="tw:font-normal tw:text-faint-foreground">
              /
            </span>
          </span>
        )}
        <input
          id={inputId}
          data-autofocus
          role="combobox"
          aria-expanded
          aria-controls={listId}
          aria-activedescendant={results.length > 0 ? optionId(listId, selectedIndex) : undefined}
          aria-label={level?.placeholder ?? translate('palette.title', 'Search commands')}
          placeholder={level?.placeholder ?? translate('palette.placeholder', 'Search commands...')}
          autoComplete="off"
          spellCheck={false}
          className="tw:h-full tw:min-w-0 tw:flex-1 tw:bg-transparent tw:written tw:text-base tw:outline-none"
          value={query}
          onChange={({ target }) => {
            dispatch(event('change-palette-query', { query: target.value }))
            // The field shows the state: until that has the letter, the next one would take its place.
            system.flush()
          }}
          onKeyDown={press}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('palette.close', 'Close')}
          event={event('close-palette')}
        />
      </div>
      {results.length === 0 ? (
        <p className="tw:px-4 tw:py-6 tw:text-muted-foreground">{translate('palette.none', 'No results found.')}</p>
      ) : (
        <Listbox
          id={listId}
          aria-label={level?.title ?? translate('palette.commands', 'Commands')}
          count={results.length}
          active={selectedIndex}
          maxHeight="min(37rem, 0.7 * var(--visible-height, 100dvh))"
          className="tw:p-2"
          optionClassName="tw:h-9 tw:gap-3 tw:px-2 tw:text-muted-foreground tw:data-highlighted:text-foreground"
          renderAbove={(index) =>
            index > 0 &&
            results[index]?.kind !== results[index - 1]?.kind && (
              <hr className="tw:-mx-2 tw:my-2 tw:border-t tw:border-border" />
            )
          }
          renderOption={(index) => results[index] && <Item item={results[index]} />}
          onPoint={(index) => dispatch(event('select-palette-item', { index }))}
          onChoose={(index) => run(event('run-palette-item', { index }))}
        />
      )}
    </div>
  )
})
