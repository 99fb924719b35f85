import { at, defineFeature, event } from '#page/core'
import { CallSheetDialog } from './dialog'
import { events } from './events'
import { schedulePapers } from './papers'
import { subscriptions } from './subscriptions'
import { tools } from './tools'
import './types'

/** Call sheets: composed pages that the schedule fills for each day. */
export const callSheets = defineFeature({
  name: 'call-sheets',
  events,
  subscriptions,
  pathWatchers: {
    'call-sheet-board': { paths: [at('ui', 'production', 'boardId')], event: event('call-sheet-follows-board') },
  },
  scheduleTools: tools,
  schedulePapers,
  modals: { 'call-sheet': CallSheetDialog },
})
