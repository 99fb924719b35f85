import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { isOfBoard, type SavedViewKind, type ViewKind } from '#domain/schedule'
import { event, type Registries, view } from '#page/core'
import { chooseItem, Ledger, LedgerIcon, LedgerLink } from '#page/kit'
import { itemsOf } from './views/menus'
import { titleOfScript } from './views/sheets'

interface ViewPlaceProps {
  boardId: Id
  kind: ViewKind
}

const named = (name: ReactNode) => <span className="tw:font-ui tw:text-sm">{name}</span>

/** Those of a kind that have names. */
export const SavedViews = view<{ kind: SavedViewKind }>('production/saved-views', ({ kind }, context) => {
  const { subscribe, dispatch, translate } = context
  return subscribe('saved-views', kind).map((viewId) => (
    <LedgerLink
      key={viewId}
      current={subscribe('schedule-view') === kind && subscribe('view-id', kind) === viewId}
      written={subscribe('paragraph-text', viewId)?.text || translate('schedule.untitled-view', 'Untitled View')}
      onClick={() => dispatch(event('open-schedule-view', { kind, viewId }))}
    />
  ))
})

/** Scenes by script, where there are several. */
const Scripts = view('production/scripts', (_props, context) => {
  const { subscribe, dispatch } = context
  const scripts = subscribe('scheduled-scripts')
  const shown = subscribe('schedule-view') === 'sheet' ? subscribe('shown-sheets-of') : undefined
  if (scripts.length < 2) return null
  return scripts.map((scriptId) => (
    <LedgerLink
      key={scriptId}
      current={shown?.scriptId === scriptId}
      written={titleOfScript(context, scriptId)}
      onClick={() => dispatch(event('open-sheet-view', { scriptId }))}
    />
  ))
})

const ViewPlace = view<ViewPlaceProps>('production/view-place', ({ boardId, kind }, context) => {
  const { subscribe, dispatch, translate, system } = context
  const { icon, name, count } = system.registry('scheduleViews')[kind]!
  const isHere = subscribe('schedule-view') === kind
  const isInside =
    (kind !== 'unscheduled' && subscribe('view-id', kind) !== undefined) ||
    (kind === 'sheet' && subscribe('shown-sheets-of') !== undefined)
  return (
    <>
      <LedgerLink
        current={isHere && !isInside}
        first={<LedgerIcon icon={icon} />}
        written={named(name(translate))}
        measure={count?.(subscribe, boardId) || undefined}
        onClick={() => dispatch(event('open-schedule-view', { kind }))}
      />
      {kind === 'sheet' && <Scripts />}
      {kind !== 'unscheduled' && <SavedViews kind={kind} />}
    </>
  )
})

const viewPlaces = (isHere: (kind: ViewKind) => boolean) =>
  view<{ boardId: Id }>('production/view-places', ({ boardId }, { system }) => {
    const views = Object.entries(system.registry('scheduleViews'))
    return (
      <Ledger>
        {views.map(
          ([kind]) => isHere(kind as ViewKind) && <ViewPlace key={kind} kind={kind as ViewKind} boardId={boardId} />,
        )}
      </Ledger>
    )
  })

const Tools = view<{ boardId: Id }>('production/schedule-tools', ({ boardId }, context) => {
  const items = itemsOf(context, 'scheduleTools', { boardId, kind: context.subscribe('schedule-view') })
  return (
    items.length > 0 && (
      <Ledger>
        {items.map((item) => (
          <LedgerLink
            key={item.key}
            first={item.icon && <LedgerIcon icon={item.icon} />}
            written={named(item.label)}
            disabled={item.disabled}
            onClick={(click) => chooseItem(context, item, click)}
          />
        ))}
      </Ledger>
    )
  )
})

const isOnBoard = (kind: ViewKind) => kind === 'unscheduled' || isOfBoard(kind)

export const schedulePlaces: Registries['schedulePlaces'] = {
  boards: { order: 10, view: viewPlaces(isOnBoard) },
  sheets: { order: 20, view: viewPlaces((kind) => kind === 'sheet') },
  tools: { order: 30, view: Tools },
}

/** Where somebody can go in the schedule: all groups of places, or one. */
const placesPanel = (only?: keyof Registries['schedulePlaces']) =>
  view('production/places', (_props, { subscribe, dispatch, translate, system }) => {
    const boardId = subscribe('current-board-id')
    if (boardId === undefined) return null
    const groups = Object.entries(system.registry('schedulePlaces'))
    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: on a phone they lie over what their buttons lead to
      <nav aria-label={translate('schedule.places', 'Schedule')} onClick={() => dispatch(event('show-document-text'))}>
        {groups
          .filter(([name]) => only === undefined || name === only)
          .map(([name, { view: Group }]) => (
            <Group key={name} boardId={boardId} />
          ))}
      </nav>
    )
  })

export const sidebarTabs: Registries['sidebarTabs'] = {
  'schedule-all': {
    for: 'schedule',
    side: 'left',
    label: 'All',
    order: 10,
    panel: placesPanel(),
    phone: { icon: 'phosphor/list', order: 10 },
  },
  'schedule-boards': {
    for: 'schedule',
    side: 'left',
    label: 'Board',
    order: 20,
    panel: placesPanel('boards'),
  },
  'schedule-sheets': {
    for: 'schedule',
    side: 'left',
    label: 'Sheets',
    order: 30,
    panel: placesPanel('sheets'),
  },
  'schedule-resources': {
    for: 'schedule',
    side: 'left',
    label: 'Resources',
    order: 40,
    panel: placesPanel('resources'),
  },
}
