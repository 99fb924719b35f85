import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { entityById, titleCase } from '#domain/schedule'
import { event, view } from '#page/core'
import { ColorSwatch, cn, type MenuItems, UiCollapsible, UiDropdown, UiKitButton } from '#page/kit'

/** A name and its value below. */
export const Figure = ({ name, wide, children }: { name: string; wide?: boolean; children: ReactNode }) => (
  <div>
    <dt className="tw:text-xs tw:text-faint-foreground">{name}</dt>
    <dd className={cn('tw:font-medium tw:tabular-nums', wide && 'tw:text-lg tw:font-semibold')}>{children || '—'}</dd>
  </div>
)

export const Figures = ({ columns, children }: { columns: 2 | 3; children: ReactNode }) => (
  <dl className={cn('tw:grid tw:gap-y-3', columns === 2 ? 'tw:grid-cols-2' : 'tw:grid-cols-[1.5fr_1fr_1fr]')}>
    {children}
  </dl>
)

export const Heading = ({ title, below, beside }: { title: ReactNode; below?: ReactNode; beside?: ReactNode }) => (
  <header className="tw:flex tw:items-start tw:justify-between tw:gap-2">
    <div className="tw:min-w-0">
      <h2 className="tw:text-lg tw:font-semibold">{title}</h2>
      <p className="tw:text-muted-foreground">{below}</p>
    </div>
    {beside}
  </header>
)

/** To all that can be typed about the thing. */
export const EditDetails = view<{ id: Id }>('production/edit-details', ({ id }, { subscribe, translate }) => (
  <UiKitButton
    variant="outline"
    size="sm"
    label={translate('schedule.edit-details', 'Edit details')}
    disabled={!subscribe('can-edit-topic?')}
    event={event('open-modal', { modalKey: 'schedule-details', info: { entityId: id } })}
  />
))

interface SectionProps {
  name: string
  value?: ReactNode
  flag: string
  /** Open until somebody closes it. */
  usuallyOpen?: boolean
  beside?: ReactNode
  children: ReactNode
}

/** A part of the panel that can be folded; it stays so for the next one that is looked at. */
export const Section = view<SectionProps>('production/inspector-section', (props, { subscribe, dispatch }) => {
  const { name, value, flag, usuallyOpen = false, beside, children } = props
  return (
    <UiCollapsible
      open={(subscribe('ui-flag-open?', flag) === true) !== usuallyOpen}
      onChange={() => dispatch(event('toggle-ui-flag', { key: flag }))}
      className="tw:-ml-6"
      header={
        <span className="tw:flex tw:flex-1 tw:gap-2 tw:pl-1.5">
          {name}
          <span className="tw:text-faint-foreground tw:tabular-nums">{value}</span>
        </span>
      }
      beside={beside}
    >
      <div className="tw:pt-1 tw:pl-6">{children}</div>
    </UiCollapsible>
  )
})

interface ResourcesProps {
  /** What they belong to. */
  entityId: Id
  ids: readonly Id[]
  mainSetId?: Id | undefined
  unavailable: readonly Id[]
  empty: string
  /** Which of them can be taken off. */
  canUnlink: (resourceId: Id) => boolean
  canBeMain: boolean
}

const ResourceRow = view<ResourcesProps & { id: Id }>('production/resource-row', (props, context) => {
  const { entityId, id, mainSetId, unavailable, canUnlink, canBeMain } = props
  const { subscribe, translate } = context
  const document = subscribe('document')
  const resource = document && entityById(document, 'production/resource', id)
  if (!resource) return null
  const { tagType, categoryNumber, content, category } = resource
  const isPlace = tagType === 'tag/set'
  const name = isPlace || tagType === 'tag/cast' ? titleCase(content.text) : content.text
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
        isPlace &&
          canBeMain &&
          id !== mainSetId && {
            label: translate('schedule.mark-main-set', 'Mark as Main Set'),
            event: event('edit-schedule-field', { entityId, field: 'mainSet', value: id }),
          },
        canUnlink(id) && {
          label: translate('schedule.unlink', 'Unlink resource'),
          event: event('unlink-resource', { entityId, resourceId: id }),
        },
      ]
    : []
  return (
    <li className="tw:group/resource tw:relative tw:grid tw:h-6.5 tw:grid-cols-[20px_1fr_auto] tw:items-center tw:gap-x-2">
      <ColorSwatch color={color ?? 'gray'} />
      <span className="tw:written tw:truncate">{name || translate('schedule.unnamed', 'Unnamed resource')}</span>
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

const LinkMenu = view<{ entityId: Id; linked: readonly Id[] }>(
  'production/link-menu',
  ({ entityId, linked }, context) => {
    const { subscribe, translate } = context
    const document = subscribe('document')
    const all = subscribe('schedule-index')?.scenes.resources.byId
    if (!document || !all) return null
    const free = [...all.values()].filter(({ id, deleted }) => !deleted && !linked.includes(id))
    const tags = subscribe('breakdown-tags')
    const groups = Map.groupBy(free, ({ category }) => category)
    const items: MenuItems = [...groups].flatMap(([category, resources]) => [
      {
        label: tags.find(({ id }) => id === category)?.label ?? translate('schedule.resources', 'Resources'),
        header: true,
      },
      ...resources
        .toSorted((a, b) => a.content.text.localeCompare(b.content.text))
        .map(({ id, content }) => ({
          key: id,
          label: content.text || translate('schedule.unnamed', 'Unnamed resource'),
          written: true,
          event: event('link-resource', { entityId, resourceId: id }),
        })),
    ])
    return (
      <UiDropdown
        variant="quiet"
        size="xs"
        icon="phosphor/plus"
        disabled={free.length === 0}
        filter={translate('schedule.search-resources', 'Search resources...')}
        tooltip={
          free.length === 0
            ? translate('schedule.nothing-to-link', 'No resources to link')
            : translate('schedule.link-resource', 'Link a resource')
        }
        items={items}
      />
    )
  },
)

/** Who and what is needed, with the way to add somebody. */
export const Resources = view<ResourcesProps>('production/linked-resources', (props, { subscribe, translate }) => (
  <Section
    name={translate('schedule.resources', 'Resources')}
    value={props.ids.length}
    flag="schedule-resources"
    usuallyOpen
    beside={subscribe('can-edit-topic?') && <LinkMenu entityId={props.entityId} linked={props.ids} />}
  >
    {props.ids.length === 0 ? (
      <p className="tw:text-muted-foreground">{props.empty}</p>
    ) : (
      <ul>
        {props.ids.map((id) => (
          <ResourceRow key={id} {...props} id={id} />
        ))}
      </ul>
    )}
  </Section>
))
