/*
 * Registers the shot list with the page: its events and subscriptions, the dialog, a sidebar mode,
 * signs in the margin, papers for schedules, and entries in menus and tools. The entries do no
 * work of their own and send events that are handled elsewhere. A watcher on the board id sends
 * 'shots-follow-board', so the dialog's group is matched to the new board.
 */
import { at, defineFeature, event } from '#page/core'
import { dayNear } from '../schedule'
import { ShotListDialog } from './dialog'
import { events } from './events'
import { schedulePapers } from './papers'
import { ShotSidebar } from './sidebar'
import { ShotSigns } from './signs'
import { shotListMode, subscriptions } from './state'
import './types'

/** What the camera is to see of each scene, planned beside the script and for the days of a schedule. */
export const shotLists = defineFeature({
  name: 'shot-lists',
  events,
  subscriptions,
  pathWatchers: {
    'shots-board': { paths: [at('ui', 'production', 'boardId')], event: event('shots-follow-board') },
  },
  modals: { 'shot-list': ShotListDialog },
  schedulePapers,
  sidebarModes: {
    [shotListMode]: { panel: ShotSidebar, exit: (options) => event('toggle-shot-list-mode', options) },
  },
  marginSigns: { shots: { side: 'left', order: 60, view: ShotSigns } },
  paragraphMenu: {
    'add-shot': {
      place: 46,
      // Outside the shot list mode the result is undefined and not an entry. The paragraph's id is
      // enough, as the scene is worked out when the event is handled.
      item: ({ read, translate }, { id }) =>
        read('shot-list-mode?')
          ? {
              label: translate('shots.add', 'Add shot'),
              icon: 'phosphor/video-camera',
              event: event('add-shot', { paragraphId: id }),
            }
          : undefined,
    },
  },
  scheduleTools: {
    'shot-list': {
      order: 10,
      // Without a day or a sheet in the event the dialog starts with everything shown.
      item: ({ translate }) => ({
        label: translate('shots.title', 'Shot List'),
        icon: 'phosphor/video-camera',
        event: event('open-shot-list-dialog', {}),
      }),
    },
    sides: {
      order: 20,
      item: ({ translate, dispatch, system }, { boardId }) => ({
        label: translate('shots.sides-tool', 'Sides'),
        icon: 'phosphor/file-text',
        // The day is looked up at the click and not while drawing, so it fits the schedule as it
        // is then. If no day is found, nothing opens.
        onClick: () => {
          const dayId = dayNear(system.read, boardId)
          if (dayId !== undefined) dispatch(event('schedule-export-open', { kind: 'sides', dayId }))
        },
      }),
    },
  },
})
