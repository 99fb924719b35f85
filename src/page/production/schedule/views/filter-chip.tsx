/*
 * Draws one filter of the open view as a chip: what it looks at as plain text, then a dropdown for
 * the operator and one for the values. The chip keeps no state of its own. Its menu entries carry
 * events with the filterId, and the handlers in filtering.ts build the changed filter from them.
 * The value menu starts with the entry that removes the filter.
 */
import type { Id } from '#domain/ids'
import type { SavedViewKind, ViewFilter } from '#domain/schedule'
import { event, type Translate, type ViewContext, view } from '#page/core'
import { cn, type MenuItem, type MenuItems, UiDropdown } from '#page/kit'
import { resourcesOf } from './filter-menu'

interface FilterChipProps {
  kind: SavedViewKind
  filterId: Id
  filter: ViewFilter
}

type Operator = ViewFilter['operator']

/**
 * The Record type asks for a name for every operator, so one added to ViewFilter fails the type
 * check until it is named here. '=' and 'is' share one translation, as do 'not=' and 'is-not'.
 */
const operatorNames = (translate: Translate): Record<Operator, string> => ({
  contains: translate('schedule.contains', 'contains'),
  'contains-not': translate('schedule.contains-not', 'does not contain'),
  has: translate('schedule.has', 'has'),
  'has-not': translate('schedule.has-not', 'has no'),
  '=': translate('schedule.is', 'is'),
  'not=': translate('schedule.is-not', 'is not'),
  is: translate('schedule.is', 'is'),
  'is-not': translate('schedule.is-not', 'is not'),
})

/** A filter stays what it was made as: one of presence, or one of values. */
const operatorPairs: readonly (readonly Operator[])[] = [
  ['contains', 'contains-not'],
  ['has', 'has-not'],
  ['=', 'not='],
  ['is', 'is-not'],
]

/**
 * A column that the registry doesn't list for this kind of view is shown by its bare key, and a
 * resource filter whose category isn't found is shown as 'Resources', so the chip always has a
 * subject.
 */
function subjectOf({ subscribe, translate, system }: ViewContext, kind: SavedViewKind, filter: ViewFilter): string {
  if (filter.filterKind === 'tag') return translate('schedule.category', 'Category')
  if (filter.filterKind === 'column')
    return system.registry('scheduleViews')[kind]?.columns?.[filter.column]?.label(translate) ?? filter.column
  const category = subscribe('breakdown-tags').find(({ id }) => id === filter.categoryId)
  return category?.label ?? translate('schedule.resources', 'Resources')
}

/**
 * What the second dropdown shows. written is set where the label is a resource's name or a
 * column's value, and left out for the page's own translated words.
 */
interface Value {
  label: string
  written?: boolean
  items: MenuItems
}

/**
 * Works out label and menu entries by the kind of filter. Resources and categories can be ticked
 * several at a time, while a column holds a single value and gets radio entries.
 */
function chosenIn(context: ViewContext, kind: SavedViewKind, filterId: Id, filter: ViewFilter): Value {
  const { subscribe, translate } = context
  // The event names only the item and not whether it is to be on or off: the handler flips
  // whatever is chosen by then.
  const item = (id: Id, label: string, chosen: Readonly<Record<Id, true>>): MenuItem => ({
    key: id,
    label,
    checked: chosen[id] === true,
    event: event('toggle-view-filter-value', { filterId, item: id }),
  })
  switch (filter.filterKind) {
    case 'resource': {
      const resources = resourcesOf(context, filter.categoryId)
      const count = Object.keys(filter.resourceIds).length
      // A name is shown only when exactly one resource is chosen and still listed. Three chosen
      // ids read '3 resources'; a single id whose resource is deleted finds no name and falls back
      // to the count.
      const only = count === 1 ? resources.find(({ id }) => filter.resourceIds[id])?.name : undefined
      return {
        label: only ?? translate('schedule.count-resources', '%1 resources', [count]),
        written: only !== undefined,
        items: [
          ...resources.map(({ id, name }) => ({ ...item(id, name, filter.resourceIds), written: true })),
          { label: translate('schedule.any', 'Any'), event: event('set-filter-any', { filterId }) },
        ],
      }
    }
    case 'tag': {
      const categories = subscribe('breakdown-tags')
      // Counts only categories that still exist. With two chosen ids of which one is gone, the
      // label is the name of the other rather than 'any of 2'.
      const chosen = categories.filter(({ id }) => filter.tagIds[id])
      return {
        label: chosen.length === 1 ? chosen[0]!.label : translate('schedule.any-of', 'any of %1', [chosen.length]),
        items: categories.map(({ id, label }) => item(id, label, filter.tagIds)),
      }
    }
    case 'column': {
      const { column, operator, value } = filter
      // Only '=' and 'not=' compare with a value, so the column's values are subscribed to for
      // these two alone. For 'has' and 'has-not' the menu is left with its remove entry.
      const values = operator === '=' || operator === 'not=' ? subscribe('column-values', kind, column) : []
      return {
        label: value ?? translate('schedule.value', 'value'),
        written: value !== undefined,
        items: values.map((each) => ({
          key: each,
          label: each,
          written: true,
          radio: true,
          checked: each === value,
          event: event('toggle-view-filter-value', { filterId, value: each }),
        })),
      }
    }
  }
}

/**
 * The filter option turns on from 13 entries, and the remove entry and the separator count too:
 * ten resources with 'Any' make 11, and those two bring it to 13.
 */
const Part = ({ label, written = false, items }: Value) => (
  <UiDropdown
    items={items}
    filter={items.length > 12}
    trigger={
      <button type="button" className={cn('tw:px-1.5 tw:text-foreground', written && 'tw:written tw:text-xs')}>
        {label}
      </button>
    }
  />
)

/** One filter: what it looks at, how, and for what. */
export const FilterChip = view<FilterChipProps>('production/filter-chip', ({ kind, filterId, filter }, context) => {
  const { translate } = context
  const names = operatorNames(translate)
  // Only the wording on the chip depends on this: with two resources 'contains' reads 'contains
  // any of', while the stored operator and the names in its menu stay the same.
  const isSeveral = filter.filterKind === 'resource' && Object.keys(filter.resourceIds).length > 1
  const operator =
    filter.operator === 'contains' && isSeveral
      ? translate('schedule.contains-any', 'contains any of')
      : names[filter.operator]
  const value = chosenIn(context, kind, filterId, filter)
  const remove = {
    label: translate('schedule.remove-filter', 'Remove filter...'),
    event: event('remove-view-filter', { filterId }),
  }
  // Offers only the operator and its opposite, so '=' can become 'not=' but not 'has'. The rest of
  // the filter then still fits its operator.
  const pair = operatorPairs.find((each) => each.includes(filter.operator)) ?? []
  return (
    <span className="tw:inline-flex tw:h-6 tw:items-baseline tw:rounded-md tw:bg-light-ui-off tw:pl-2 tw:leading-6 tw:whitespace-nowrap tw:text-muted-foreground">
      <span>{subjectOf(context, kind, filter)}</span>
      <Part
        label={operator}
        items={pair.map((each) => ({
          label: names[each],
          radio: true,
          checked: each === filter.operator,
          event: event('toggle-view-filter-value', { filterId, operator: each }),
        }))}
      />
      <Part {...value} items={[remove, value.items.length > 0 && { label: '', separator: true }, ...value.items]} />
    </span>
  )
})
