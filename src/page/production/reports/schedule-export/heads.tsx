import type { Id } from '#domain/ids'
import { boardStrips } from '#domain/reports/papers'
import { entitiesOf, shownName } from '#domain/schedule'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import { type IconId, type MenuItem, UiCombobox, UiDropdown, UiKitButton, UiSelect } from '#page/kit'
import type { RelatedType } from './types'

const Row = ({ children }: { children: React.ReactNode }) => (
  <div className="tw:flex tw:shrink-0 tw:flex-wrap tw:items-center tw:gap-2 tw:px-6 tw:py-3">{children}</div>
)

/** Whose days are shown. */
export const CategoryHead = view('production/category-head', (_props, { subscribe, dispatch, translate }) => {
  const { categoryId = '' } = subscribe('schedule-export') ?? {}
  const categories = subscribe('paper-source')?.categories ?? []
  return (
    <Row>
      <UiCombobox
        className="tw:w-64"
        aria-label={translate('papers.category', 'Category')}
        value={categoryId}
        options={[
          { value: '', label: translate('papers.all-categories', 'All categories') },
          ...categories.map(({ id, label, color }) => ({ value: id, label, color })),
        ]}
        onChange={(value) => dispatch(event('schedule-export-set-scope', value ? { categoryId: String(value) } : {}))}
      />
    </Row>
  )
})

/** The days and strips of the open board as things that can be chosen. */
function boardItems(
  { subscribe, translate }: ViewContext,
  {
    chosen,
    toggle,
    withStrips,
  }: { chosen: Readonly<Record<Id, true>>; toggle: (id: Id) => AppEvent; withStrips: boolean },
): MenuItem[] {
  const boardId = subscribe('current-board-id')
  const board = boardId === undefined ? undefined : subscribe('board-index', boardId)
  if (!board) return []
  const item = (id: Id, label: string): MenuItem => ({
    key: id,
    label,
    checked: chosen[id] === true,
    event: toggle(id),
  })
  const stripItem = (id: Id) => {
    const { number = '', set = '' } = subscribe('strip-texts', id) ?? {}
    // Indented: it stands under its day.
    return item(id, `\u2003${[translate('schedule.strip', 'Strip %1', [number]), set].filter(Boolean).join(' · ')}`)
  }
  const strips = withStrips ? boardStrips(board) : []
  return [
    ...board.dayIds.flatMap((id) => {
      const { number, count } = board.days[id]!
      return [
        item(id, translate('schedule.day-of', 'Day %1 of %2', [number, count])),
        ...strips.filter((strip) => board.strips[strip]!.dayId === id).map(stripItem),
      ]
    }),
    ...strips.filter((strip) => board.strips[strip]!.dayId === undefined).map(stripItem),
  ]
}

const countOf = (items: readonly MenuItem[]) => items.filter(({ checked }) => checked).length

interface FilterProps {
  icon: IconId
  type: RelatedType
  label: string
  all: string
  search: string
}

const Filter = view<FilterProps>('production/report-filter', ({ icon, type, label, all, search }, context) => {
  const { subscribe, translate } = context
  const { relatedIds = {} } = subscribe('schedule-export') ?? {}
  const document = subscribe('document')
  const toggle = (id: Id) => event('schedule-export-toggle-resource', { id })
  const items =
    type === 'board'
      ? boardItems(context, { chosen: relatedIds, toggle, withStrips: true })
      : entitiesOf(document!, 'production/resource', document?.production?.['resources'])
          .filter(({ tagType, deleted }) => tagType === type && !deleted)
          .toSorted((a, b) => (a.categoryNumber ?? 0) - (b.categoryNumber ?? 0))
          .map((resource) => ({
            key: resource.id,
            label: shownName(resource) || translate('schedule.unnamed', 'Unnamed resource'),
            written: true,
            checked: relatedIds[resource.id] === true,
            event: toggle(resource.id),
          }))
  const count = countOf(items)
  const name = count > 0 ? translate('papers.filter-count', '%1 (%2 selected)', [label, count]) : label
  return (
    <UiDropdown
      icon={icon}
      tooltip={name}
      caret={false}
      variant={count > 0 ? 'outline' : 'quiet'}
      filter={search}
      keepOpen
      contentClassName="tw:w-64"
      items={[
        { label: all, checked: count === 0, event: event('schedule-export-toggle-resource', { type }) },
        ...items,
      ]}
    />
  )
})

const ResourceScope = view('production/resource-scope', (_props, { subscribe, dispatch, translate }) => {
  const { categoryId, resourceId } = subscribe('schedule-export') ?? {}
  const { categories = [], document } = subscribe('paper-source') ?? {}
  const resources = document ? entitiesOf(document, 'production/resource', document.production?.['resources']) : []
  const isCategory = (id: Id) => categories.some((category) => category.id === id)
  return (
    <UiCombobox
      className="tw:w-72"
      aria-label={translate('papers.category-or-resource', 'Category or resource')}
      filterPlaceholder={translate('papers.search-resources', 'Search categories or resources...')}
      value={resourceId ?? categoryId ?? ''}
      options={[
        { value: '', label: translate('papers.all-resources', 'All resources') },
        ...categories.flatMap(({ id, label, color }) => [
          { value: id, label, color },
          ...resources
            .filter(({ category, deleted }) => category === id && !deleted)
            .map((resource) => ({
              value: resource.id,
              label: shownName(resource) || translate('schedule.unnamed', 'Unnamed resource'),
              written: true,
            })),
        ]),
      ]}
      onChange={(value) => {
        const id = String(value ?? '')
        dispatch(
          event('schedule-export-set-scope', !id ? {} : isCategory(id) ? { categoryId: id } : { resourceId: id }),
        )
      }}
    />
  )
})

const FormatSelect = view('production/paper-format', (_props, { subscribe, dispatch, translate }) => (
  <UiSelect
    className="tw:w-24"
    aria-label={translate('export.format', 'Format')}
    value={subscribe('schedule-export')?.format ?? 'pdf'}
    options={[
      { value: 'pdf', label: 'PDF' },
      { value: 'csv', label: 'CSV' },
    ]}
    onChange={(format) => dispatch(event('schedule-export-set-format', { format: format === 'csv' ? 'csv' : 'pdf' }))}
  />
))

const BoardScope = view('production/board-scope', (_props, context) => {
  const { subscribe, translate } = context
  const { kind, scopeIds = {} } = subscribe('schedule-export') ?? {}
  const isOfDays = kind === 'day-report'
  const name = isOfDays ? translate('papers.days', 'Days') : translate('papers.days-or-strips', 'Days or strips')
  const all = isOfDays ? translate('papers.all-days', 'All days') : translate('papers.all-strips', 'All strips')
  const items = boardItems(context, {
    chosen: scopeIds,
    toggle: (entityId) => event('schedule-export-toggle-scope', { entityId }),
    withStrips: !isOfDays,
  })
  const chosen = items.filter(({ checked }) => checked)
  const label =
    chosen.length === 0
      ? all
      : chosen.length === 1
        ? String(chosen[0]!.label).trim()
        : translate('papers.count-selected', '%1 selected', [chosen.length])
  return (
    <UiDropdown
      variant="outline"
      size="default"
      label={label}
      aria-label={`${name}: ${label}`}
      keepOpen
      filter={
        isOfDays
          ? translate('papers.search-days', 'Search days...')
          : translate('papers.search-days-strips', 'Search days and strips...')
      }
      contentClassName="tw:w-80"
      items={[{ label: all, checked: chosen.length === 0, event: event('schedule-export-toggle-scope', {}) }, ...items]}
    />
  )
})

/** What a report is about. */
export const ReportHead = view('production/report-head', (_props, { subscribe, translate }) => {
  const { kind, relatedIds = {} } = subscribe('schedule-export') ?? {}
  return (
    <Row>
      {kind === 'resources' ? (
        <>
          <ResourceScope />
          <FormatSelect />
        </>
      ) : (
        <BoardScope />
      )}
      <span className="tw:flex-1" />
      <Filter
        icon="phosphor/calendar"
        type="board"
        label={translate('papers.filter-board', 'Filter by Day/Strip')}
        all={translate('papers.all-days-strips', 'All days and strips')}
        search={translate('papers.search-days-strips', 'Search days and strips...')}
      />
      <Filter
        icon="phosphor/map-pin"
        type="tag/set"
        label={translate('papers.filter-location', 'Filter by Location')}
        all={translate('papers.all-locations', 'All locations')}
        search={translate('papers.search-locations', 'Search locations...')}
      />
      <Filter
        icon="phosphor/user"
        type="tag/cast"
        label={translate('papers.filter-character', 'Filter by Character')}
        all={translate('papers.all-characters', 'All characters')}
        search={translate('papers.search-characters', 'Search characters...')}
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        label={translate('papers.clear', 'Clear')}
        tooltip={translate('papers.clear-filters', 'Clear all filters')}
        disabled={Object.keys(relatedIds).length === 0}
        event={event('schedule-export-clear-filters')}
      />
    </Row>
  )
})
