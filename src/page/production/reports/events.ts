/*
 * Opens and closes the reports dialog and saves a report as CSV. The tab is stored before the
 * modal opens, and the export builds its cells from the same shownTable as the screen.
 */
import { csvOf } from '#domain/reports'
import { defineEvents, event, set } from '#page/core'
import { exportFileName } from '../../features/exchange'
import { reportNames, shownTable, tableCells } from './tables'

export const events = defineEvents({
  'open-script-reports': (_context, { open = true, tab = 'cast' }) =>
    open
      ? {
          dbUpdates: [set(['ui', 'scriptReports'], { tab })],
          dispatchAfter: [event('open-modal', { modalKey: 'reports' })],
        }
      : { dispatchAfter: [event('close-modal')] },
  'export-script-report': ({ read, translate }, { kind }) => {
    // Asked again although the button is disabled, because the event can be dispatched from
    // elsewhere too.
    if (read('export-restricted?')) return undefined
    const title = read('current-script')?.title ?? ''
    return {
      saveFile: {
        name: `${exportFileName(title, reportNames(translate)[kind])}.csv`,
        type: 'text/csv',
        content: csvOf(tableCells(shownTable(kind, read, translate))),
      },
    }
  },
})
