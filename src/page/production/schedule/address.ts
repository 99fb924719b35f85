import { type AppDb, type EffectsMap, set } from '#page/core'

export type ScheduleState = NonNullable<AppDb['ui']['production']>

export const changeState = ({ ui }: AppDb, changes: Partial<ScheduleState>): EffectsMap => ({
  dbUpdates: [set(['ui', 'production'], { ...ui.production, ...changes })],
})

/** What a reload brings back: board, view, the list that it shows, and row. */
export const addressOf = ({ boardId, view, viewIds, resources, sheets, focus }: ScheduleState): EffectsMap => ({
  urlQuery: Object.entries({
    'board-id': boardId,
    mode: view,
    'view-id': view && view !== 'unscheduled' ? viewIds?.[view] : undefined,
    resources: view === 'resource' ? resources : undefined,
    sheets: view === 'sheet' && sheets ? [sheets.scriptId, sheets.versionId].filter(Boolean).join('.') : undefined,
    'row-id': focus?.id,
  }).map(([key, value]) => (value === undefined ? { key } : { key, value })),
})

/** Somebody is at another place of the schedule now, and the page's address says so. */
export const goTo = (db: AppDb, changes: Partial<ScheduleState>): EffectsMap => ({
  ...changeState(db, changes),
  ...addressOf({ ...db.ui.production, ...changes }),
})
