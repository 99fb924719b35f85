/*
 * Shows the filters of the current view as chips, followed by the switch between matching all and
 * any. At the end stand the buttons for naming a view while one is being named, and otherwise
 * those for saving or clearing changes. `hasFilterBar` reads the same state and tells whether the
 * bar would have anything to show.
 */
import { filtersInOrder, savedKind } from '#domain/schedule'
import { event, type Subscribe, view } from '#page/core'
import { ButtonGroup, UiDropdown, UiKitButton } from '#page/kit'
import { FilterChip } from './filter-chip'

/** There is something to say about the filters of the view. */
export function hasFilterBar(subscribe: Subscribe): boolean {
  const shown = subscribe('schedule-view')
  // Past this return `shown` can't be "unscheduled", so it is used as a kind of saved view without
  // `savedKind`.
  if (shown === 'unscheduled' || subscribe('current-board-id') === undefined) return false
  const hasFilters = filtersInOrder(subscribe('view-filters', shown)).length > 0
  // A changed view keeps the bar even without filters. After the last chip is removed, that change
  // can still be saved or cleared.
  return hasFilters || subscribe('view-naming') !== undefined || subscribe('view-changed?', shown)
}

const Naming = view('production/naming', (_props, { translate }) => (
  <>
    <UiKitButton
      variant="quiet"
      size="sm"
      label={translate('dialog.cancel', 'Cancel')}
      event={event('cancel-view-name')}
    />
    <UiKitButton
      variant="outline"
      size="sm"
      label={translate('schedule.save-view', 'Save')}
      event={event('save-view', {})}
    />
  </>
))

/** What somebody changed in the view is kept or given up. */
const Saving = view('production/view-saving', (_props, { subscribe, translate }) => {
  const kind = savedKind(subscribe('schedule-view'))
  // Shared by two places: a button of its own if no saved view is open, or the item in the
  // dropdown beside "Save" if one is, since only then is there something to overwrite.
  const saveAsNew = {
    label: translate('schedule.save-view-as-new', 'Save as new...'),
    event: event('new-view-name-prompt'),
  }
  // Limits only the saving. "Clear" is also there for somebody who can't edit, as their changes to
  // the view can be given up as well.
  const canSave = subscribe('can-edit-topic?')
  if (!subscribe('view-changed?', kind)) return null
  return (
    <>
      <UiKitButton
        variant="quiet"
        size="sm"
        label={translate('schedule.clear-view-changes', 'Clear')}
        event={event('clear-view-changes')}
      />
      {canSave && subscribe('view-id', kind) === undefined && (
        <UiKitButton variant="outline" size="sm" {...saveAsNew} />
      )}
      {canSave && subscribe('view-id', kind) !== undefined && (
        <ButtonGroup>
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('schedule.save-view', 'Save')}
            event={event('save-view', {})}
          />
          <UiDropdown
            variant="outline"
            size="sm"
            icon="phosphor/caret-down"
            align="end"
            tooltip={saveAsNew.label}
            items={[saveAsNew]}
          />
        </ButtonGroup>
      )}
    </>
  )
})

/** The filters of the view, one beside the other. */
export const FilterBar = view('production/filter-bar', (_props, { subscribe, translate }) => {
  const kind = savedKind(subscribe('schedule-view'))
  const filtering = subscribe('view-filters', kind)
  const filters = filtersInOrder(filtering)
  // The button names the mode that holds now, and pressing it sends the other: with "and" it reads
  // "Match all filters" and sends "or". Any mode but "and" counts as matching any. With fewer than
  // two filters the button is left out, as both modes would come to the same.
  const isAll = filtering.matchMode === 'and'
  return (
    <div
      role="toolbar"
      aria-label={translate('schedule.filters', 'Filters')}
      className="tw:flex tw:min-h-9 tw:shrink-0 tw:flex-wrap tw:items-center tw:gap-2 tw:pr-2 tw:pb-2 tw:pl-4"
    >
      {filters.map(([filterId, filter]) => (
        <FilterChip key={filterId} kind={kind} filterId={filterId} filter={filter} />
      ))}
      <div className="tw:ml-auto tw:flex tw:items-center tw:gap-1">
        {filters.length > 1 && (
          <UiKitButton
            variant="quiet"
            size="sm"
            label={
              isAll
                ? translate('schedule.match-all', 'Match all filters')
                : translate('schedule.match-any', 'Match any filter')
            }
            event={event('set-view-match', { matchMode: isAll ? 'or' : 'and' })}
          />
        )}
        {subscribe('view-naming') ? <Naming /> : <Saving />}
      </div>
    </div>
  )
})
