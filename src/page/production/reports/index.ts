import { defineFeature } from '#page/core'
import { ScriptReports } from './dialog'
import { events } from './events'
import { subscriptions } from './subscriptions'
import './types'

/** Reports of the open script: scenes, places and cast as tables, and who speaks how much. */
export const reports = defineFeature({
  name: 'reports',
  events,
  subscriptions,
  modals: { reports: ScriptReports },
})

export { PagedPreview } from './preview/paged-preview'
export { PaperSheet } from './preview/paper-sheet'
export { type ScheduleExport, type SchedulePaper, scheduleExport } from './schedule-export'
export { nameOfDay, PaperDay } from './schedule-export/day'
export { paperFileName, printPaper } from './schedule-export/events'
export { paperLanguage } from './schedule-export/language'
