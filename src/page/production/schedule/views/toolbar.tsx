/*
 * Builds the row of tools above an open schedule view: the view's own tools, then inspecting the
 * board, filters, display settings and a menu for the rest. What appears depends on the kind of
 * view, on the right to edit and on what features put into the registries. The buttons change
 * nothing themselves; they carry events that are handled elsewhere.
 */
import type { Id } from '#domain/ids'
import { filtersInOrder, type SavedViewKind, savedKind } from '#domain/schedule'
import { event, view } from '#page/core'
import { UiDropdown, UiKitButton, UiPopoverToggle } from '#page/kit'
import { filterMenu } from './filter-menu'
import { itemsOf } from './menus'
import { ViewSettingsPanel } from './view-settings'

/**
 * Typed as strings so that `has` takes any kind of view, also those that can't be filtered.
 */
const filteredKinds: ReadonlySet<string> = new Set(['board', 'sheet', 'calendar'])

const Filters = view<{ kind: SavedViewKind }>('production/filters', (props, context) => {
  const { subscribe, translate } = context
  // Counts unsaved filters too, since the subscription prefers them to the saved ones. At 0 the
  // button has just its icon; at 2 it is pressed and its label carries the number.
  const count = filtersInOrder(subscribe('view-filters', props.kind)).length
  const name = translate('schedule.filters', 'Filters')
  return (
    <UiDropdown
      align="end"
      icon="phosphor/funnel"
      tooltip={name}
      caret={false}
      pressed={count > 0}
      {...(count > 0 && { label: translate('schedule.filters-count', 'Filters (%1)', [count]) })}
      items={filterMenu(context, props.kind)}
      filter
    />
  )
})

const MoreMenu = view<{ boardId: Id }>('production/view-menu', ({ boardId }, context) => {
  const { subscribe, translate } = context
  const kind = subscribe('schedule-view')
  const viewId = subscribe('view-id', savedKind(kind))
  const canEdit = subscribe('can-edit-topic?')
  // Strips without a day have a menu registry of their own; the other kinds share one.
  const added = itemsOf(context, kind === 'unscheduled' ? 'inboxMenu' : 'scheduleViewMenu', { boardId, kind })
  // Conditions that fail leave false or undefined in the list, which the filter at its end
  // removes, so that the length below counts real entries. Renaming the view needs a saved one to
  // be open; the usual view has no id to rename.
  const names = [
    canEdit &&
      kind !== 'dood' &&
      kind !== 'resource' && {
        label: translate('schedule.rename-version', 'Rename board'),
        event: event('rename-schedule-version', { boardId }),
      },
    canEdit &&
      kind !== 'unscheduled' &&
      viewId !== undefined && {
        label: translate('schedule.rename-view', 'Rename view'),
        event: event('rename-schedule-view', { viewId }),
      },
  ].filter(Boolean)
  // Without this, somebody who can't edit and has no added entries would get a button that opens
  // an empty menu.
  if (names.length + added.length === 0) return null
  // The separator stands between the two groups just when both have entries; otherwise false takes
  // its place.
  return (
    <UiDropdown
      align="end"
      tooltip={translate('schedule.more', 'More')}
      items={[...names, names.length > 0 && added.length > 0 && { label: '', separator: true }, ...added]}
    />
  )
})

/** What can be done with the view that is open. */
export const ViewTools = view('production/view-tools', (_props, { subscribe, translate, system }) => {
  const boardId = subscribe('current-board-id')
  // While a name is being typed the whole toolbar gives way, not just the menu that started it.
  if (boardId === undefined || subscribe('view-naming')) return null
  const kind = subscribe('schedule-view')
  // A kind without a registered view, or without tools of its own, starts with the inspect button.
  const Tools = system.registry('scheduleViews')[kind]?.tools
  return (
    <div
      role="toolbar"
      aria-label={translate('schedule.toolbar', 'Schedule toolbar')}
      className="tw:flex tw:items-center tw:gap-0.5"
    >
      {Tools && <Tools />}
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/info"
        tooltip={translate('schedule.inspect-board', 'Inspect this board')}
        event={[
          event('focus-schedule-entity', { entityId: boardId }),
          event('show-right-sidebar-tab', { tab: 'inspector' }),
        ]}
      />
      {filteredKinds.has(kind) && <Filters kind={savedKind(kind)} />}
      {subscribe('can-edit-topic?') && (
        <UiPopoverToggle
          align="end"
          trigger={
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/sliders-horizontal"
              tooltip={translate('schedule.display-settings', 'Display Settings')}
            />
          }
          aria-label={translate('schedule.display-settings', 'Display Settings')}
        >
          <ViewSettingsPanel />
        </UiPopoverToggle>
      )}
      <MoreMenu boardId={boardId} />
    </div>
  )
})
