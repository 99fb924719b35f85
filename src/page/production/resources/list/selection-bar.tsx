import type { Id } from '#domain/ids'
import { entityById, shownName } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { type MenuItem, StepButtons, UiDropdown, UiKitButton, UiPopoverToggle } from '#page/kit'
import { useOf } from '../use'
import { MergeForm } from './merge-form'

/** What a day, a strip, a set or a role is called where the list is narrowed to it. */
export function choiceName({ subscribe, translate }: ViewContext, id: Id): string {
  const day = subscribe('day-entry', id)
  if (day) return translate('schedule.day-number', 'Day %1', [day.number])
  const texts = subscribe('strip-entry', id) && subscribe('strip-texts', id)
  if (texts) return `${translate('schedule.strip', 'Strip %1', [texts.number])} · ${texts.set}`
  const resource = subscribe('resource', id)
  return resource ? shownName(resource) : ''
}

/** Everything that the list can be narrowed to, under what it is. */
function filterItems(context: ViewContext, boardId: Id): MenuItem[] {
  const { subscribe, translate } = context
  const filter = subscribe('resource-filter')
  const choices = subscribe('resource-filter-choices', boardId)
  const items = (type?: string) =>
    choices
      .filter((id) => subscribe('resource', id)?.tagType === type)
      .map((id) => ({
        key: id,
        label: choiceName(context, id),
        checked: filter[id] === true,
        event: event('set-resource-filter', { id }),
      }))
  return [
    { label: translate('resources.days-and-strips', 'Days & Strips'), header: true },
    {
      label: translate('resources.all-strips', 'All strips'),
      checked: Object.keys(filter).length === 0,
      event: event('set-resource-filter', {}),
    },
    ...items(),
    { label: translate('resources.set', 'Set'), header: true },
    ...items('tag/set'),
    { label: translate('resources.cast', 'Cast'), header: true },
    ...items('tag/cast'),
  ]
}

const filterKey = 'resource-filter'

const FilterPicker = view<{ boardId: Id }>('production/resource-filter-picker', ({ boardId }, context) => {
  const { subscribe, translate } = context
  const chosen = Object.keys(subscribe('resource-filter'))
  const choices = subscribe('resource-filter-choices', boardId)
  const [one] = chosen
  const label =
    chosen.length > 1
      ? translate('resources.selected', '%1 selected', [chosen.length])
      : one === undefined
        ? translate('resources.all-strips', 'All strips')
        : choiceName(context, one)
  const place = one === undefined ? 0 : choices.indexOf(one) + 1
  const step = (by: 1 | -1, tooltip: string, disabled: boolean) => ({
    tooltip,
    disabled: chosen.length > 1 || disabled,
    event: event('step-resource-filter', { by }),
  })
  return (
    <span className="tw:flex tw:min-w-0 tw:items-center tw:gap-1">
      <UiDropdown
        flagKey={filterKey}
        className="tw:max-w-56"
        aria-label={translate('resources.filter-label', 'Filter resources by days, strips, sets, or cast')}
        label={label}
        filter={translate('resources.filter-search', 'Search days, strips, sets, or cast...')}
        keepOpen
        items={subscribe('ui-flag-open?', filterKey) ? filterItems(context, boardId) : []}
      />
      <StepButtons
        back={step(-1, translate('resources.previous-filter', 'Previous filter'), place === 0)}
        forth={step(1, translate('resources.next-filter', 'Next filter'), place === choices.length)}
      />
    </span>
  )
})

/** All strips by their numbers, with a mark at those that need these resources already. */
function stripItems(context: ViewContext, boardId: Id, resourceIds: readonly Id[]): MenuItem[] {
  const { strips = {} } = context.subscribe('board-index', boardId) ?? {}
  return Object.entries(strips)
    .toSorted(([, a], [, b]) => a.number.localeCompare(b.number, undefined, { numeric: true }))
    .map(([stripId, strip]) => ({
      key: stripId,
      label: choiceName(context, stripId),
      checked: resourceIds.every((id) => strip.resourceIds.includes(id)),
      event: event('assign-resources-to-strip', { resourceIds, stripId }),
    }))
}

const assignKey = 'assign-resources'

const AssignMenu = view<{ boardId: Id; ids: readonly Id[] }>('production/assign-menu', ({ boardId, ids }, context) => {
  const { subscribe, translate } = context
  const hasStrips = subscribe('board-rows', boardId).length + subscribe('unscheduled-ids', boardId).length > 0
  return (
    <UiDropdown
      flagKey={assignKey}
      label={translate('resources.assign', 'Assign')}
      disabled={!hasStrips}
      filter={translate('resources.search-strips', 'Search strips...')}
      items={subscribe('ui-flag-open?', assignKey) ? stripItems(context, boardId, ids) : []}
    />
  )
})

/** Over the list of resources: what it is narrowed to, and what can be done with those that are chosen. */
export const SelectionBar = view<{ boardId: Id }>('production/selection-bar', ({ boardId }, context) => {
  const { subscribe, translate } = context
  const ids = subscribe('chosen-resources')
  const canEdit = subscribe('can-edit-topic?')
  const document = subscribe('document')
  const chosen = ids.flatMap((id) => (document && entityById(document, 'production/resource', id)) ?? [])
  const [first] = chosen
  const isOneKind = chosen.every(({ category }) => category === first?.category)
  const categories = subscribe('resource-categories').filter(({ id }) => !isOneKind || id !== first?.category)
  const mergeKey = 'merge-resources'
  const canMerge = isOneKind && subscribe('merge-targets').length > 0
  return (
    <div className="tw:no-scrollbar tw:flex tw:h-9 tw:shrink-0 tw:items-center tw:gap-1 tw:overflow-x-auto tw:px-2 tw:text-sm tw:*:shrink-0">
      <FilterPicker boardId={boardId} />
      {canEdit && first && !first.deleted && (
        <>
          {ids.length > 1 && (
            <span className="tw:px-2 tw:text-muted-foreground tw:tabular-nums">
              {translate('resources.selected', '%1 selected', [ids.length])}
            </span>
          )}
          <UiPopoverToggle
            flagKey={mergeKey}
            disabled={!canMerge}
            trigger={
              <UiKitButton
                variant="quiet"
                size="sm"
                label={translate('resources.merge', 'Merge...')}
                disabled={!canMerge}
              />
            }
          >
            <MergeForm boardId={boardId} closeEvent={event('close-ui-flag', { key: mergeKey })} />
          </UiPopoverToggle>
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('resources.split', 'Split…')}
            disabled={ids.length !== 1 || useOf(subscribe, boardId, first.id).stripIds.length < 2}
            event={event('open-resource-split', { resourceId: first.id })}
          />
          <UiDropdown
            label={translate('resources.change-category', 'Change category')}
            disabled={categories.length === 0}
            items={categories.map(({ id, label, color }) => ({
              label,
              color,
              event: event('change-resources-category', { resourceIds: ids, categoryId: id }),
            }))}
          />
          <AssignMenu boardId={boardId} ids={ids} />
        </>
      )}
      {canEdit && (
        <UiKitButton
          className="tw:ml-auto"
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          label={translate('resources.new', 'New Resource')}
          event={event('open-new-resource', {
            categoryId: subscribe('resource-place') === 'deleted' ? undefined : subscribe('resource-place'),
          })}
        />
      )}
    </div>
  )
})
