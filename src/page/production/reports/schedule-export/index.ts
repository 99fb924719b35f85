/*
 * Joins the dialog of papers to the page: its events, subscriptions, commands, modal and menu
 * entry are registered together under one name. A watcher on the id of the open board sends
 * `schedule-export-follows-board`, so that what is chosen in the dialog can keep to that board.
 */
import { at, defineFeature, event } from '#page/core'
import { commands } from './commands'
import { ScheduleExportDialog } from './dialog'
import { schedulePapers } from './entries'
import { events } from './events'
import { subscriptions } from './subscriptions'
import './types'

/** All paper of a schedule: previewed on its real pages, as PDF, and as a table where it is one. */
export const scheduleExport = defineFeature({
  name: 'schedule-export',
  events,
  subscriptions,
  pathWatchers: {
    'schedule-export-board': {
      paths: [at('ui', 'production', 'boardId')],
      event: event('schedule-export-follows-board'),
    },
  },
  schedulePapers,
  commands: { 'schedule-reports': commands },
  modals: { 'schedule-export': ScheduleExportDialog },
  scheduleViewMenu: {
    print: {
      order: 90,
      // The kind of view decides. A list of resources is printed directly, without the dialog, so
      // its entry is disabled while an export runs. A board or `dood` opens the dialog with that
      // kind; other kinds get no entry.
      item: ({ subscribe, translate }, { kind }) => {
        if (kind === 'resource')
          return {
            label: translate('papers.export-report', 'Export report'),
            icon: 'phosphor/export',
            disabled: subscribe('exporting?'),
            event: event('print-selection-report', { reportKind: 'resource' }),
          }
        return kind === 'board' || kind === 'dood'
          ? {
              label: translate('papers.print', 'Print'),
              icon: 'phosphor/printer',
              event: event('schedule-export-open', { kind }),
            }
          : undefined
      },
    },
  },
})

export type { ScheduleExport, SchedulePaper } from './types'
