import { defaultSluglineColors } from '#domain/analysis'
import type { Id } from '#domain/ids'
import {
  type AppDb,
  at,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  set,
  within,
} from '#page/core'
import type { DataRequest } from '#page/sync'

const pause = 400

const rulesIn = (projectId: Id) => at('projects', projectId, 'settings', 'production', 'sluglineColorRules')
const orderIn = (projectId: Id) => at('projects', projectId, 'settings', 'production', 'sluglineColorOrder')

function rulesOf(db: AppDb, projectId: Id | undefined) {
  const { sluglineColorRules: rules = {}, sluglineColorOrder: order = [] } =
    (projectId && db.projects?.[projectId]?.settings.production) || {}
  return { rules, order }
}

/** Told to the server for the open script; what stands on the page stays there. */
function tell(
  { read, translate }: EventContext,
  request: (scriptId: Id) => DataRequest['request'],
): EffectsMap | undefined {
  const scriptId = read('current-script-id')
  if (scriptId === undefined) return undefined
  const text = translate('slugline.not-saved', 'Error changing slugline colors')
  return { backendRequests: [{ request: request(scriptId), errorNotice: { text } } as DataRequest] }
}

export const events = defineEvents({
  'edit-slugline-color': ({ db, read }, { id, changes }) => {
    const projectId = read('current-project-id')
    if (projectId === undefined) return undefined
    const { rules, order } = rulesOf(db, projectId)
    const rule = { color: defaultSluglineColors[0]![2], ...rules[id], ...changes, id }
    return {
      dbUpdates: [
        set(within(rulesIn(projectId), id), rule),
        ...(rules[id] ? [] : [set(orderIn(projectId), [...order, id])]),
        set(['ui', 'changedSluglineRules', id], { ...db.ui.changedSluglineRules?.[id], ...changes }),
      ],
      dispatch: [{ event: event('save-slugline-color', { id }), delayMs: pause, saves: true }],
    }
  },
  'save-slugline-color': (context, { id }) => {
    const { db, read } = context
    const projectId = read('current-project-id')
    const changes = db.ui.changedSluglineRules?.[id]
    if (projectId === undefined || !changes) return undefined
    // An answer to what was saved before may have come over them.
    const rule = { color: defaultSluglineColors[0]![2], ...rulesOf(db, projectId).rules[id], ...changes, id }
    return {
      ...tell(context, (scriptId) => ['save-slugline-rule', { scriptId, ruleId: id, changes }]),
      dbUpdates: [set(within(rulesIn(projectId), id), rule), dissoc(['ui', 'changedSluglineRules'], id)],
    }
  },
  'add-slugline-color': ({ newId }) => ({
    dispatch: [event('edit-slugline-color', { id: newId(), changes: {} })],
  }),
  'delete-slugline-color': (context, { id }) => {
    const projectId = context.read('current-project-id')
    if (projectId === undefined) return undefined
    const { order } = rulesOf(context.db, projectId)
    return {
      ...tell(context, (scriptId) => ['delete-slugline-rule', { scriptId, ruleId: id }]),
      dbUpdates: [
        dissoc(rulesIn(projectId), id),
        set(
          orderIn(projectId),
          order.filter((other) => other !== id),
        ),
        dissoc(['ui', 'changedSluglineRules'], id),
      ],
    }
  },
  'reset-slugline-colors': (context) => tell(context, (scriptId) => ['reset-slugline-rules', { scriptId }]),
})
