/*
 * Builds the menu entries for days, dates, sheets, strips and banners as plain data: an entry
 * carries a label, an icon and the event that does the work, so nothing here changes the document
 * itself. What an entry says, and whether it is disabled, follows from the state at the moment the
 * list is built. `dayMenu` and `rowMenu` put the entry for the inspector in front of actions that
 * `actionsOf` offers without it, so a change to `dayActions` or `rowActions` shows in both places.
 */
import type { Day, Id } from '#domain/ids'
import { entityById, isFreeDate, settingsOf, stripsOfSheet } from '#domain/schedule'
import { event, type ViewContext } from '#page/core'
import type { MenuItem, MenuItems } from '#page/kit'
import { chosenWith } from '../selection'

const separator = { label: '', separator: true } as const

/**
 * One choice sends two events: the first puts the focus on the entity, the second turns the right
 * sidebar to the inspector, which would otherwise stay behind another tab.
 */
export const inspect = ({ translate }: ViewContext, entityId: Id) => ({
  label: translate('schedule.show-in-inspector', 'Show in inspector'),
  icon: 'phosphor/info' as const,
  event: [event('focus-schedule-entity', { entityId }), event('show-right-sidebar-tab', { tab: 'inspector' })],
})

/**
 * Apart from `dayMenu`, because `actionsOf` gives the same actions without the entry that leads to
 * the inspector.
 */
const dayActions = (context: ViewContext, dayId: Id): MenuItems => [
  {
    label: context.translate('call-sheet.call-sheet', 'Call Sheet'),
    icon: 'phosphor/megaphone-simple',
    event: event('call-sheet-open-request', { dayId }),
  },
  separator,
  {
    label: context.translate('schedule.delete-day', 'Delete day'),
    icon: 'phosphor/trash',
    event: event('remove-schedule-day', { dayId }),
  },
]

export const dayMenu = (context: ViewContext, dayId: Id): MenuItems => [
  inspect(context, dayId),
  ...dayActions(context, dayId),
]

/**
 * Gives exactly one entry, the opposite of what the date is now: a free date can be made a working
 * day, any other a day off.
 */
export const dateMenu = ({ translate, system }: ViewContext, boardId: Id, date: Day): MenuItems => {
  const document = system.read('document')
  // Without a document there are no settings, and the choice below then falls to the day off.
  const settings = document && settingsOf(document, entityById(document, 'schedule/board', boardId))
  return [
    settings && isFreeDate(settings, date)
      ? {
          label: translate('schedule.make-working-day', 'Mark as Working Day'),
          icon: 'phosphor/calendar-plus',
          event: event('make-working-day', { boardId, date }),
        }
      : {
          label: translate('schedule.mark-day-off', 'Mark as Day Off'),
          icon: 'phosphor/calendar-blank',
          event: event('mark-day-off', { boardId, date }),
        },
  ]
}

/**
 * The two directions differ: omitting sends `confirm-omit-sheet`, while taking it back sends
 * `unomit-sheet` directly. Omitting is disabled where this board has no strip of the sheet, or no
 * document is there to look in.
 */
export function sheetMenu(context: ViewContext, boardId: Id, sheetId: Id): MenuItems {
  const { translate, system } = context
  const document = system.read('document')
  // Texts that are missing count as not omitted, so the entry then offers to omit.
  const omitted = system.read('strip-texts', sheetId)?.omitted === true
  return [
    omitted
      ? {
          label: translate('schedule.un-omit-sheet', 'Un-omit Sheet'),
          icon: 'phosphor/arrow-counter-clockwise',
          event: event('unomit-sheet', { boardId, sheetId }),
        }
      : {
          label: translate('schedule.omit-sheet', 'Omit Sheet'),
          icon: 'phosphor/prohibit',
          disabled: !document || stripsOfSheet(document, boardId, sheetId).length === 0,
          event: event('confirm-omit-sheet', { boardId, sheetId }),
        },
  ]
}

/** What has to happen before a strip is shot comes and goes. */
export const pauseItems = {
  // The same event adds and removes the banner; only the label tells which it will be. Travel
  // needs two known sets that differ: from set A to set B the entry is enabled, from A to A, or
  // with no previous set, it is disabled.
  travel: ({ translate, system }: ViewContext, stripId: Id): MenuItem => {
    // The empty object stands in for a strip without an entry: both sets are then undefined, which
    // disables the item instead of failing here.
    const { mainSetId, previousSetId, times } = system.read('strip-entry', stripId) ?? {}
    return {
      label: times?.travel
        ? translate('schedule.remove-travel', 'Remove travel time')
        : translate('schedule.add-travel', 'Add travel banner above'),
      icon: 'phosphor/truck',
      disabled: mainSetId === undefined || previousSetId === undefined || previousSetId === mainSetId,
      event: event('toggle-travel-time', { stripId }),
    }
  },
  // Setup time doesn't depend on the sets, so unlike travel this is never disabled.
  setup: ({ translate, system }: ViewContext, stripId: Id): MenuItem => ({
    label: system.read('strip-entry', stripId)?.times?.setup
      ? translate('schedule.remove-setup', 'Remove setup time')
      : translate('schedule.add-setup', 'Add setup time'),
    icon: 'phosphor/timer',
    event: event('toggle-setup-time', { stripId }),
  }),
}

/** What can be done with a banner or a strip, wherever it lies. */
export const rowMenu = (context: ViewContext, boardId: Id, id: Id): MenuItems => [
  inspect(context, id),
  separator,
  ...rowActions(context, boardId, id),
]

/**
 * Serves strips and banners alike. Entries that don't apply stay in the list as false or undefined
 * in place of an item, so a new condition has to be written in the same way.
 */
function rowActions(context: ViewContext, boardId: Id, id: Id): MenuItems {
  const { translate, system } = context
  const document = system.read('document')
  // From here on, an id without a strip is treated as a banner: it gets the label and icon for
  // removal, and none of the entries for omitting, splitting or grouping.
  const strip = document && entityById(document, 'schedule/strip', id)
  const entry = strip && system.read('strip-entry', id)
  // A banner counts as lying on a day. A strip does so only when its entry names one, otherwise it
  // can get neither a banner above nor a day break below, and can't be unscheduled.
  const isOnDay = strip ? entry?.dayId !== undefined : true
  // The days between chosen strips stay: without one, all that follows would be shot earlier.
  const chosen = (chosenWith(system, id) ?? [id]).filter(
    (each) => document && entityById(document, 'schedule/strip', each),
  )
  // Omitting, unscheduling and creating a group act on all chosen strips, the other entries on
  // this row or its group. The clicked strip alone decides the direction: if it is not omitted and
  // two others chosen with it are, all three are sent with `omitted: true`.
  return [
    isOnDay && {
      label: translate('schedule.add-banner-above', 'Add banner above'),
      icon: 'phosphor/textbox',
      event: event('add-banner-above', { rowId: id }),
    },
    strip && isOnDay && pauseItems.travel(context, id),
    strip && isOnDay && pauseItems.setup(context, id),
    {
      label: translate('schedule.add-day-break-below', 'Add day break below'),
      icon: 'phosphor/calendar-plus',
      disabled: !isOnDay,
      event: event('add-day-break', { stripId: id }),
    },
    separator,
    strip && {
      label: strip.omitted
        ? translate('schedule.un-omit-strip', 'Un-omit Strip')
        : translate('schedule.omit-strip', 'Omit Strip'),
      icon: strip.omitted ? 'phosphor/arrow-counter-clockwise' : 'phosphor/prohibit',
      event: event('omit-strips', { ids: chosen, omitted: !strip.omitted }),
    },
    strip && {
      label: translate('schedule.split-strip', 'Split strip'),
      icon: 'phosphor/split-vertical',
      event: event('split-strip', { stripId: id }),
    },
    {
      disabled: !isOnDay,
      label: strip
        ? translate('schedule.unschedule-strip', 'Unschedule strip')
        : translate('schedule.remove-banner', 'Remove banner strip'),
      icon: strip ? 'phosphor/tray-arrow-down' : 'phosphor/trash',
      event: event('unschedule-strips', { boardId, ids: strip ? chosen : [id] }),
    },
    strip?.splitOf !== undefined && {
      label: translate('schedule.delete-split', 'Delete split'),
      icon: 'phosphor/trash',
      event: event('delete-split', { stripId: id }),
    },
    strip && separator,
    strip &&
      (strip.groupId === undefined
        ? {
            label: translate('schedule.create-group', 'Create group'),
            icon: 'phosphor/stack',
            event: event('create-strip-group', { stripIds: chosen }),
          }
        : {
            label: translate('schedule.ungroup', 'Ungroup'),
            icon: 'phosphor/stack',
            event: event('ungroup-strips', { boardId, groupId: strip.groupId }),
          }),
  ]
}

/** What a right click offers on the board, for whoever looks at the thing in the inspector: fingers have no such click. */
export function actionsOf(context: ViewContext, id: Id): MenuItems {
  const { subscribe } = context
  const boardId = subscribe('current-board-id')
  // Without a current board there is no `boardId` for the events to carry, so nothing is offered.
  if (boardId === undefined) return []
  switch (subscribe('paragraph-kind', id)) {
    case 'schedule/strip':
      return rowActions(context, boardId, id)
    case 'schedule/sheet':
      return sheetMenu(context, boardId, id)
    case 'schedule/day': {
      // A day without an entry or a date still gets its own actions; only the one that marks the
      // date as free or working is left out.
      const { date } = subscribe('day-entry', id) ?? {}
      return [...(date === undefined ? [] : dateMenu(context, boardId, date)), ...dayActions(context, id)]
    }
    default:
      return []
  }
}
