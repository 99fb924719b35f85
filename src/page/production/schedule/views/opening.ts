import { entityById, viewKinds } from '#domain/schedule'
import { defineEvents, event } from '#page/core'
import { addressOf, goTo } from '../address'

export const events = defineEvents({
  'open-schedule': ({ db }) => ({
    ...addressOf(db.ui.production ?? {}),
    dispatch: [event('complete-schedule-settings')],
  }),
  'open-schedule-view': ({ db }, { kind: wanted, viewId }) => {
    if (db.document?.kind !== 'schedule') return undefined
    const kind = entityById(db.document, 'schedule/view', viewId)?.viewKind ?? wanted
    if (!viewKinds.some((each) => each === kind)) return undefined
    return goTo(db, {
      view: kind,
      ...(kind !== 'unscheduled' && { viewIds: { ...db.ui.production?.viewIds, [kind!]: viewId } }),
      focus: undefined,
      selection: {},
      anchorId: undefined,
    })
  },
})
