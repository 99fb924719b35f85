import type { Id } from '#domain/ids'
import type { EntityKind } from '#domain/schedule'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import { type IconId, type MenuItem, UiDropdown, UiKitButton } from '#page/kit'
import { ordinalDateText } from '../board/texts'
import { boardTitle } from '../boards'

const icons: Readonly<Partial<Record<EntityKind, IconId>>> = {
  'schedule/strip': 'phosphor/rows',
  'schedule/sheet': 'phosphor/files',
  'schedule/day': 'phosphor/calendar-blank',
  'schedule/board': 'phosphor/kanban',
}

const joined = (...parts: readonly (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/** What one thing of a schedule is called, wherever it lies. */
function nameOf({ subscribe, translate }: ViewContext, id: Id): string {
  const entry = subscribe('entry-of-any-board', id)
  const paragraph = subscribe('paragraph-by-id', id)
  const kind = paragraph?.kind
  if (kind === 'schedule/board') return boardTitle(paragraph, translate)
  if (kind === 'production/resource')
    return subscribe('resource-name', id) || translate('schedule.unnamed', 'Unnamed resource')
  if (!entry) return ''
  if ('count' in entry) {
    const { number, count, date } = entry
    return joined(translate('schedule.day-of', 'Day %1 of %2', [number, count]), date && ordinalDateText(date))
  }
  return kind === 'schedule/sheet'
    ? joined(translate('schedule.sheet', 'Sheet %1', [entry.number]), subscribe('set-name', entry.mainSetId))
    : translate('schedule.strip', 'Strip %1', [entry.number])
}

/** It may lie on a board that isn't open. */
function wayTo({ subscribe }: ViewContext, entityId: Id, historyIndex: number): AppEvent[] {
  const entry = subscribe('entry-of-any-board', entityId)
  const boardId = entry && 'boardId' in entry ? entry.boardId : undefined
  return [
    ...(boardId !== undefined && boardId !== subscribe('current-board-id')
      ? [event('open-schedule-board', { boardId })]
      : []),
    event('focus-schedule-entity', { entityId, historyIndex }),
  ]
}

interface StepProps {
  icon: IconId
  label: string
  /** Their places in the history; the nearest one first. */
  places: readonly number[]
}

const Step = view<StepProps>('production/inspector-step', ({ icon, label, places }, context) => {
  const { subscribe } = context
  const { history } = subscribe('schedule-history')
  const items = places.flatMap((place): MenuItem[] => {
    const id = history[place]!
    const resource = subscribe('resource', id)
    const kind = subscribe('paragraph-kind', id) as EntityKind | undefined
    if (kind === undefined) return []
    const color = subscribe('breakdown-tags').find((tag) => tag.id === resource?.category)?.color
    return [
      {
        key: String(place),
        label: nameOf(context, id),
        ...(resource ? { color: color ?? 'gray' } : { icon: icons[kind] }),
        event: wayTo(context, id, place),
      },
    ]
  })
  return (
    <UiDropdown
      variant="quiet"
      size="sm"
      icon={icon}
      tooltip={label}
      disabled={items.length === 0}
      contentClassName="tw:max-h-80 tw:overflow-y-auto"
      press={{ event: items[0]?.event ?? [] }}
      items={items}
    />
  )
})

/** Through what was looked at before; a right click shows where else one was. */
export const InspectorTools = view('production/inspector-tools', (_props, { subscribe, translate }) => {
  const { history, index } = subscribe('schedule-history')
  const places = history.map((_id, place) => place)
  const focusId = subscribe('schedule-focus')?.id
  const day = focusId !== undefined && subscribe('day-entry', focusId) ? focusId : undefined
  return (
    <>
      <Step
        icon="phosphor/caret-left"
        label={translate('schedule.previous-inspected', 'Previous inspected item')}
        places={places.slice(0, Math.max(0, index)).reverse()}
      />
      <Step
        icon="phosphor/caret-right"
        label={translate('schedule.next-inspected', 'Next inspected item')}
        places={places.slice(index + 1)}
      />
      {day !== undefined && (
        <UiKitButton
          className="tw:mr-9 tw:ml-auto tw:touch:mr-12"
          variant="quiet"
          size="sm"
          label={translate('call-sheet.of-day', 'Call sheet')}
          event={event('call-sheet-open-request', { dayId: day })}
        />
      )}
    </>
  )
})
