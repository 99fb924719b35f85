/*
 * Shows the toolbox beside a call sheet: tabs, undo and redo, the tiles of the chosen tab, and the
 * settings below them. A tile can be dragged onto the page or clicked, and a click makes the piece
 * and sends it off as an insertion. The chosen tab and the work in progress are read from
 * subscriptions, so the views keep no state of their own. Without work in progress the toolbox
 * stays mounted, but is invisible and can't be used.
 */
import { event, view } from '#page/core'
import { cn, dragSource, UiIcon, UiKitButton, UiTabs } from '#page/kit'
import { nameOfPiece, placeBehind } from './placing'
import { Settings } from './settings'
import { type TileKey, tileKeys, tileKind, tileNames, tiles } from './tiles'
import type { ToolboxTab } from './types'

const Tile = view<{ tile: TileKey }>('production/call-sheet-tile', ({ tile }, context) => {
  const { dispatch, translate, system } = context
  const name = tileNames(translate)[tile]
  // A click has no drop position, so the place is worked out from the layout, the selected widget
  // and the name of the new piece. Without a selection, undefined is handed over for it.
  const add = () => {
    const piece = tiles[tile].make()
    const layout = system.read('shown-call-sheet-layout')
    const place = placeBehind(layout, system.read('call-sheet-work')?.selectedId, nameOfPiece(piece))
    // The new piece is selected in the same event, so the next click on a tile starts from this
    // one.
    dispatch(event('edit-call-sheet', { edit: ['insert', piece, place], select: piece.id }))
  }
  // A drag carries the key of the tile and no finished piece. Whatever takes the drop has to make
  // the piece from that key.
  return (
    <li>
      <button
        type="button"
        {...dragSource(context, { kind: tileKind, id: tile, name, effect: 'copy' })}
        className="tw:flex tw:h-7 tw:w-full tw:cursor-grab tw:items-center tw:gap-2 tw:rounded-md tw:px-2 tw:text-left tw:font-medium tw:text-muted-foreground tw:transition-colors tw:hover:bg-light-ui-off tw:hover:text-foreground tw:touch:h-11"
        onClick={add}
      >
        <UiIcon icon={tiles[tile].icon} className="tw:text-icon" />
        <span className="tw:truncate">{name}</span>
      </button>
    </li>
  )
})

/**
 * Applies while the toolbox, which is the container, is at most 20rem wide. The line under the
 * selected tab is inset by the same 1.5 as the padding, so that it stays as wide as the label.
 */
const narrowTab = 'tw:@max-[20rem]:px-1.5 tw:@max-[20rem]:aria-selected:after:inset-x-1.5'

/** What a page is put together from, and the settings of what is selected on it. */
export const Toolbox = view('production/call-sheet-toolbox', (_props, { subscribe, dispatch, translate }) => {
  const tab = subscribe('call-sheet-state')?.toolbox ?? 'all'
  // Composing is what opens the toolbox: there is work from its beginning until it is removed from
  // the state.
  const isOpen = subscribe('call-sheet-work') !== undefined
  const tabs: { value: ToolboxTab; label: string }[] = [
    { value: 'all', label: translate('call-sheet.all', 'All') },
    { value: 'widgets', label: translate('call-sheet.widgets', 'Widgets') },
    { value: 'tables', label: translate('call-sheet.tables', 'Tables') },
    { value: 'layout', label: translate('call-sheet.layout', 'Layout') },
  ]
  // Opacity alone would leave the buttons within reach of the keyboard, so a closed toolbox is
  // also inert.
  return (
    <aside
      aria-label={translate('call-sheet.toolbox', 'Toolbox')}
      inert={!isOpen}
      className={cn(
        'tw:@container tw:flex tw:flex-1 tw:flex-col tw:overflow-x-hidden tw:overflow-y-auto tw:transition-opacity tw:phone:hidden',
        // They come with "Edit", and the page stays where it is.
        isOpen ? 'tw:min-w-[min(18rem,45%)]' : 'tw:min-w-0 tw:opacity-0',
      )}
    >
      <div className="tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:pr-4 tw:pl-1">
        <UiTabs
          aria-label={translate('call-sheet.toolbox', 'Toolbox')}
          className="tw:h-(--tool-row) tw:min-w-0 tw:flex-1"
          value={tab}
          onChange={(value) => dispatch(event('show-call-sheet-tools', { tab: value }))}
          items={tabs.map((item) => ({ ...item, className: narrowTab }))}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrow-counter-clockwise"
          tooltip={translate('format.undo', 'Undo')}
          disabled={!subscribe('can-undo-call-sheet?')}
          event={event('undo-call-sheet')}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrow-clockwise"
          tooltip={translate('format.redo', 'Redo')}
          disabled={!subscribe('can-redo-call-sheet?')}
          event={event('redo-call-sheet')}
        />
      </div>
      <ul className="tw:grid tw:grid-cols-2 tw:px-2 tw:pt-2 tw:pb-3 tw:@min-[27rem]:grid-cols-[repeat(3,minmax(0,auto))]">
        {tileKeys
          .filter((tile) => tab === 'all' || tiles[tile].tab === tab)
          .map((tile) => (
            <Tile key={tile} tile={tile} />
          ))}
      </ul>
      <Settings />
    </aside>
  )
})
