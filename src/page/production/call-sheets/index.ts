import { defineFeature } from '#page/core'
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
  scheduleTools: tools,
  schedulePapers,
  modals: { 'call-sheet': CallSheetDialog },
})
