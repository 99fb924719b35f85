import type { Id } from '#domain/ids'
import { type Entity, entityById, shownName } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { ColorSwatch, cn, type MenuItems, UiDropdown } from '#page/kit'
import { Section } from './parts'

interface LinkedResourcesProps {
  /** What they belong to: a strip, a scene, a day or another resource. */
  entityId: Id
  ids: readonly Id[]
  mainSetId?: Id
  unavailable: readonly Id[]
  empty: string
  /** Which of them can be taken off. */
  canUnlink: (resourceId: Id) => boolean
  canBeMain: boolean
  name?: string
}

type Resource = Entity<'production/resource'>

/** More than fit on a glance stand under the names of their categories. */
const mostTogether = 12

/** By their categories, in the order of these. */
function byCategory({ subscribe }: ViewContext, ids: readonly Id[]) {
  const document = subscribe('document')
  const resources = ids.flatMap((id) => (document && entityById(document, 'production/resource', id)) ?? [])
  const categories = subscribe('breakdown-tags')
  return [...categories, undefined].flatMap((category) => {
    const own = resources.filter((resource) =>
      category ? resource.category === category.id : !categories.some(({ id }) => id === resource.category),
    )
    return own.length > 0 ? [{ category, resources: own }] : []
  })
}

/** What only some strips of a scene need, with their numbers. */
function neededByStrips({ subscribe }: ViewContext, sheetId: Id, known: readonly Id[]): ReadonlyMap<Id, string[]> {
  const found = new Map<Id, string[]>()
  const boardId = subscribe('current-board-id')
  const document = subscribe('document')
  const { strips = {} } = (boardId !== undefined && subscribe('board-index', boardId)) || {}
  if (!document || subscribe('paragraph-kind', sheetId) !== 'schedule/sheet') return found
  for (const [id, { resourceIds, number }] of Object.entries(strips)) {
    if (entityById(document, 'schedule/strip', id)?.sheetId !== sheetId) continue
    for (const each of resourceIds) if (!known.includes(each)) found.set(each, [...(found.get(each) ?? []), number])
  }
  return found
}

interface RowProps extends LinkedResourcesProps {
  resource: Resource
  /** Absent: the scene itself needs it. */
  strips: readonly string[] | undefined
}

const ResourceRow = view<RowProps>('production/resource-row', (props, context) => {
  const { entityId, resource, mainSetId, unavailable, canUnlink, canBeMain, strips } = props
  const { subscribe, dispatch, translate } = context
  const { id, tagType, categoryNumber, category } = resource
  const color = subscribe('breakdown-tags').find((tag) => tag.id === category)?.color
  const note = unavailable.includes(id)
    ? translate('schedule.unavailable', 'Unavailable')
    : id === mainSetId
      ? translate('schedule.main-set', 'Main set')
      : tagType === 'tag/cast'
        ? categoryNumber
        : ''
  const actions: MenuItems = subscribe('can-edit-topic?')
    ? [
        tagType === 'tag/set' &&
          canBeMain &&
          id !== mainSetId && {
            label: translate('schedule.mark-main-set', 'Mark as Main Set'),
            event: event('edit-schedule-field', { entityId, field: 'mainSet', value: id }),
          },
        canUnlink(id) &&
          !strips && {
            label: translate('schedule.unlink', 'Unlink resource'),
            event: event('unlink-resource', { entityId, resourceId: id }),
          },
      ]
    : []
  const name = shownName(resource) || translate('schedule.unnamed', 'Unnamed resource')
  return (
    <li className="tw:group/resource tw:relative tw:-ml-8 tw:grid tw:h-6.5 tw:grid-cols-[20px_1fr_auto] tw:items-center tw:gap-x-3">
      <ColorSwatch color={color ?? 'gray'} className="tw:justify-self-end" />
      <button
        type="button"
        className="tw:written tw:truncate tw:text-left tw:hover:underline"
        title={name}
        onClick={() => dispatch(event('focus-schedule-entity', { entityId: id }))}
      >
        {name}
        {strips && ` (${strips.map((number) => translate('schedule.strip', 'Strip %1', [number])).join(', ')})`}
      </button>
      <span
        className={cn(
          'tw:text-faint-foreground tw:tabular-nums',
          actions.some(Boolean) && 'tw:group-focus-within/resource:opacity-0 tw:group-hover/resource:opacity-0',
          unavailable.includes(id) && 'tw:text-warn',
        )}
      >
        {note}
      </span>
      {actions.some(Boolean) && (
        <span className="tw:absolute tw:right-0 tw:opacity-0 tw:group-focus-within/resource:opacity-100 tw:group-hover/resource:opacity-100">
          <UiDropdown
            variant="quiet"
            size="xs"
            icon="phosphor/dots-three"
            tooltip={translate('schedule.resource-menu', 'Options')}
            items={actions}
          />
        </span>
      )}
    </li>
  )
})

interface LinkMenuProps {
  entityId: Id
  linked: readonly Id[]
  /** Absent: of all of them. */
  categoryId?: Id
}

const LinkMenu = view<LinkMenuProps>('production/link-menu', ({ entityId, linked, categoryId }, context) => {
  const { subscribe, translate } = context
  const all = subscribe('schedule-index')?.scenes.resources.byId
  if (!all) return null
  const free = [...all.values()].filter(
    ({ id, deleted, category }) =>
      !deleted && id !== entityId && !linked.includes(id) && (categoryId === undefined || category === categoryId),
  )
  const groups = byCategory(
    context,
    free.map(({ id }) => id),
  )
  const kinds: Readonly<Record<string, string>> = {
    'schedule/sheet': translate('schedule.link-to-sheet', 'Link a resource to this Sheet'),
    'schedule/strip': translate('schedule.link-to-strip', 'Link a resource to this Strip'),
    'schedule/day': translate('schedule.link-to-day', 'Link a resource to this Day'),
  }
  const items: MenuItems = [
    {
      label: translate('schedule.create-resource', 'Create new...'),
      icon: 'phosphor/plus',
      event: event('open-new-resource', { linkTo: entityId, categoryId }),
    },
    ...groups.flatMap(({ category, resources }) => [
      { label: category?.label ?? translate('schedule.resources', 'Resources'), header: true },
      ...resources
        .toSorted((a, b) => a.content.text.localeCompare(b.content.text))
        .map((resource) => ({
          key: resource.id,
          label: shownName(resource) || translate('schedule.unnamed', 'Unnamed resource'),
          written: true,
          event: event('link-resource', { entityId, resourceId: resource.id }),
        })),
    ]),
  ]
  return (
    <UiDropdown
      variant="quiet"
      size="xs"
      icon="phosphor/plus"
      filter={translate('schedule.search-resources', 'Search resources...')}
      tooltip={
        free.length === 0
          ? translate('schedule.nothing-to-link', 'No resources to link')
          : (kinds[subscribe('paragraph-kind', entityId) ?? ''] ??
            translate('schedule.link-resource', 'Link a resource'))
      }
      items={items}
    />
  )
})

/** Who and what is needed, with the way to add somebody. */
export const LinkedResources = view<LinkedResourcesProps>('production/linked-resources', (props, context) => {
  const { entityId, ids, empty, name } = props
  const { subscribe, translate } = context
  const canEdit = subscribe('can-edit-topic?')
  const ofStrips = neededByStrips(context, entityId, ids)
  const all = [...ids, ...ofStrips.keys()]
  const groups = byCategory(context, all)
  const rows = (resources: readonly Resource[]) => (
    <ul>
      {resources.map((resource) => (
        <ResourceRow key={resource.id} {...props} resource={resource} strips={ofStrips.get(resource.id)} />
      ))}
    </ul>
  )
  return (
    <Section
      name={name ?? translate('schedule.resources', 'Resources')}
      value={all.length}
      flag={name === undefined ? 'schedule-resources' : 'schedule-linked-resources'}
      usuallyOpen
      beside={canEdit && <LinkMenu entityId={entityId} linked={all} />}
    >
      {all.length === 0 && <p className="tw:text-muted-foreground">{empty}</p>}
      {all.length <= mostTogether
        ? rows(groups.flatMap(({ resources }) => resources))
        : groups.map(({ category, resources }) => (
            <Section
              key={category?.id ?? ''}
              name={category?.label ?? translate('schedule.resources', 'Resources')}
              value={resources.length}
              flag={`schedule-resources ${category?.id ?? ''}`}
              usuallyOpen
              beside={canEdit && <LinkMenu entityId={entityId} linked={all} categoryId={category?.id} />}
            >
              {rows(resources)}
            </Section>
          ))}
    </Section>
  )
})
