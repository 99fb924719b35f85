/*
 * Builds the breadcrumb of the schedule page: the kind of view, the saved view if one is open, and
 * whatever crumbs that kind registers. The last of the first two carries a menu for switching
 * between saved views and starting a new one. While a view is being named, a text field takes the
 * place of all crumbs.
 */
import type { Id } from '#domain/ids'
import { type SavedViewKind, savedKind } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { type BreadcrumbItem, type MenuItems, UiBreadcrumb, UiTextField } from '#page/kit'

const NameField = view('production/view-name', (_props, { dispatch, translate }) => (
  <UiTextField
    id="schedule-edit-name-input"
    size="sm"
    className="tw:written tw:w-48"
    aria-label={translate('schedule.untitled-view', 'Untitled View')}
    placeholder={translate('schedule.untitled-view', 'Untitled View')}
    autoFocus
    onFocus={({ target }) => target.select()}
    valueKey="view-name"
    onKeyDown={({ key, nativeEvent }) => {
      // While an input method is composing, Enter and Escape belong to it and must neither save
      // nor cancel.
      if (nativeEvent.isComposing) return
      if (key === 'Enter') dispatch(event('save-view', {}))
      if (key === 'Escape') dispatch(event('cancel-view-name'))
    }}
  />
))

/**
 * `||` instead of `??`, so that a view whose name is empty also gets the placeholder name.
 */
const viewName = ({ subscribe, translate }: ViewContext, viewId: Id) =>
  subscribe('paragraph-text', viewId)?.text || translate('schedule.untitled-view', 'Untitled View')

/**
 * Undefined for any other kind, which leaves the entry for a new view out of its menu.
 */
function newViewLabel({ translate }: ViewContext, kind: SavedViewKind): string | undefined {
  if (kind === 'board') return translate('schedule.new-board-view-title', 'New Board Display View')
  if (kind === 'dood') return translate('schedule.new-dood-view-title', 'New DOOD View')
  return kind === 'calendar' ? translate('schedule.new-calendar-view-title', 'New Calendar View') : undefined
}

function viewMenu(context: ViewContext, kind: SavedViewKind): MenuItems {
  const { subscribe, translate } = context
  // Undefined stands for the default view, so "Default" is checked exactly when no saved view is
  // open.
  const open = subscribe('view-id', kind)
  const saved = subscribe('saved-views', kind)
  const label = subscribe('can-edit-topic?') ? newViewLabel(context, kind) : undefined
  // Parts that don't apply are left in as `false`, and the caller has to filter them out. The
  // separator comes only if there is something on both sides of it.
  return [
    saved.length > 0 && {
      label: translate('schedule.default-view', 'Default'),
      radio: true,
      checked: open === undefined,
      event: event('open-schedule-view', { kind }),
    },
    ...saved.map((viewId) => ({
      key: viewId,
      label: viewName(context, viewId),
      written: true,
      radio: true,
      checked: viewId === open,
      event: event('open-schedule-view', { kind, viewId }),
    })),
    saved.length > 0 && label !== undefined && { label: '', separator: true },
    label !== undefined && { label, event: event('new-board-view-prompt', { kind }) },
  ]
}

/** Kind of view, view; the board stands in the bar above. */
export const ViewCrumbs = view('production/view-crumbs', (_props, context) => {
  const { subscribe, translate, system } = context
  if (subscribe('current-board-id') === undefined) return null
  const kind = subscribe('schedule-view')
  const naming = subscribe('view-naming')
  const { name, crumbs } = system.registry('scheduleViews')[kind] ?? {}
  const kindName = name?.(translate) ?? ''
  // The unscheduled list has neither saved views nor a menu, so it is kept away from both lookups.
  const viewId = kind === 'unscheduled' ? undefined : subscribe('view-id', kind)
  const menu = kind === 'unscheduled' ? [] : viewMenu(context, savedKind(kind)).filter(Boolean)
  // With a saved view open there are two crumbs, and pressing the kind goes back to its default
  // view. Without one, the kind is the only crumb of the two and carries the menu itself. An empty
  // menu is left off.
  const views: readonly (BreadcrumbItem | false)[] = [
    viewId !== undefined && { label: kindName, event: event('open-schedule-view', { kind }) },
    {
      label: viewId === undefined ? kindName : viewName(context, viewId),
      ...(viewId !== undefined && { className: 'tw:written' }),
      ...(menu.length > 0 && { menu }),
    },
  ]
  return (
    <UiBreadcrumb
      aria-label={translate('schedule.crumbs', 'Schedule breadcrumbs')}
      className="tw:ml-2"
      items={naming ? [{ label: <NameField /> }] : [...views, ...(crumbs?.(context) ?? [])]}
    />
  )
})
