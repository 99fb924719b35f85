import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, UiCollapsible, UiDropdown, UiKitButton } from '#page/kit'
import { actionsOf } from '../board/row-menu'

/** A name and its value below. */
export const Figure = ({ name, wide, children }: { name: string; wide?: boolean; children: ReactNode }) => (
  <div>
    <dt className="tw:text-xs tw:text-faint-foreground">{name}</dt>
    <dd className={cn('tw:font-medium tw:tabular-nums', wide && 'tw:text-lg tw:font-semibold')}>{children || '—'}</dd>
  </div>
)

export const Figures = ({ columns, children }: { columns: 2 | 3; children: ReactNode }) => (
  <dl
    className={cn('tw:grid tw:gap-x-2 tw:gap-y-3', columns === 2 ? 'tw:grid-cols-2' : 'tw:grid-cols-[1.5fr_1fr_1fr]')}
  >
    {children}
  </dl>
)

export const Heading = ({ title, below, beside }: { title: ReactNode; below?: ReactNode; beside?: ReactNode }) => (
  <header>
    <div className="tw:flex tw:items-start tw:justify-between tw:gap-2">
      <h2 className="tw:min-w-0 tw:text-lg tw:font-semibold">{title}</h2>
      {beside}
    </div>
    <p className="tw:text-muted-foreground">{below}</p>
  </header>
)

const reportKinds: Readonly<Partial<Record<string, 'day' | 'strip'>>> = {
  'schedule/day': 'day',
  'schedule/strip': 'strip',
}

const Actions = view<{ id: Id }>('production/inspector-actions', (props, context) => {
  const { subscribe, translate } = context
  // What they are called depends on much of it.
  subscribe('document')
  const items = actionsOf(context, props.id)
  return items.length > 0 && subscribe('can-edit-topic?') ? (
    <UiDropdown
      variant="quiet"
      size="sm"
      align="end"
      icon="phosphor/dots-three"
      tooltip={translate('schedule.inbox-menu', 'More')}
      items={items}
    />
  ) : null
})

/** To all that can be typed about the thing, to its report, and to what else can be done with it. */
export const EditDetails = view<{ id: Id }>('production/edit-details', ({ id }, { subscribe, translate }) => {
  const reportKind = reportKinds[subscribe('paragraph-kind', id) ?? '']
  return (
    <div className="tw:flex tw:shrink-0 tw:gap-1">
      {reportKind && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/printer"
          tooltip={translate('papers.export-report', 'Export report')}
          loading={subscribe('exporting?')}
          event={event('print-selection-report', { reportKind, ids: [id] })}
        />
      )}
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('schedule.edit-details', 'Edit details')}
        disabled={!subscribe('can-edit-topic?')}
        event={event('open-modal', { modalKey: 'schedule-details', info: { entityId: id } })}
      />
      <Actions id={id} />
    </div>
  )
})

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
      className="tw:-ml-8"
      headerClassName="tw:pl-2"
      header={
        <span className="tw:flex tw:flex-1 tw:gap-2 tw:pl-1.5">
          {name}
          <span className="tw:text-faint-foreground tw:tabular-nums">{value}</span>
        </span>
      }
      beside={beside}
    >
      <div className="tw:pt-1 tw:pl-8">{children}</div>
    </UiCollapsible>
  )
})

interface ShotsProps {
  sheetIds: readonly Id[]
  /** Whose shots are shown. */
  of: { dayId: Id } | { sheetId: Id }
}

/** To the shots of a day or a scene, as soon as it has some. */
export const ViewShots = view<ShotsProps>('production/view-shots', ({ sheetIds, of }, { subscribe, translate }) =>
  subscribe('has-shots?', sheetIds) ? (
    <UiKitButton
      className="tw:justify-self-start"
      variant="outline"
      size="sm"
      icon="phosphor/video-camera"
      label={translate('shots.view-list', 'View Shot List')}
      event={event('open-shot-list-dialog', of)}
    />
  ) : null,
)
