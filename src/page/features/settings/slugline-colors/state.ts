import {
  defaultSluglineColors,
  duplicateSluglineRules,
  type SluglineColors,
  type SluglineRule,
  sceneSluglineColor,
  sluglineColorMap,
} from '#domain/analysis'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import {
  type AppDb,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  type NoParams,
  set,
  within,
} from '#page/core'
import type { DataRequest } from '#page/sync'
import type { ProjectSettings } from '#protocol'

type RuleChanges = Omit<Partial<SluglineRule>, 'id'>

declare module '#page/core' {
  interface UiState {
    /** What the server hasn't been told yet. */
    changedSluglineRules?: Readonly<Record<Id, RuleChanges>>
  }
  interface Events {
    /** A rule for the colours of scenes; one that isn't there is added. Several letters are saved together. */
    'edit-slugline-color': { id: Id; changes: RuleChanges }
    'save-slugline-color': { id: Id }
    'add-slugline-color': NoParams
    'delete-slugline-color': { id: Id }
    'reset-slugline-colors': NoParams
  }
  interface Subscriptions {
    /** Of the open script's project; nothing without one. */
    'production-settings': () => ProjectSettings['production'] | undefined
    /** Of the open script's project: whoever may write the whole script, not only a copy of it. */
    'can-edit-production-settings?': () => boolean
    /** Of the open script's project, in their order; nothing without a project. */
    'slugline-rules': () => readonly SluglineRule[] | undefined
    /** Those that never decide. */
    'duplicate-slugline-rules': () => ReadonlySet<Id>
    'slugline-color-map': () => SluglineColors | undefined
    'scene-color': (sceneId: Id) => string | undefined
  }
}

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

export const subscriptions = defineSubscriptions({
  'production-settings': () => (subscribe) => {
    const { projectId, production } = subscribe('current-script') ?? {}
    if (production || projectId === undefined) return production
    return subscribe('project-by-id', projectId)?.settings.production
  },
  'can-edit-production-settings?': () => (subscribe) => {
    const script = subscribe('current-script')
    return script !== undefined && !script.production && roleAtLeast(subscribe('script-role', script.id), 'author')
  },
  'slugline-rules': () => {
    let last: { from: unknown; rules: readonly SluglineRule[] } | undefined
    return (subscribe) => {
      const settings = subscribe('production-settings')
      if (!settings) return undefined
      if (last?.from !== settings) {
        const { sluglineColorRules: rules, sluglineColorOrder: order } = settings
        last = {
          from: settings,
          rules: [...new Set([...order, ...Object.keys(rules)])].flatMap((id) => rules[id] ?? []),
        }
      }
      return last.rules
    }
  },
  'duplicate-slugline-rules': () => (subscribe) => {
    const rules = subscribe('slugline-rules') ?? []
    const byId = Object.fromEntries(rules.map((rule) => [rule.id, rule]))
    return duplicateSluglineRules(byId, Object.keys(byId))
  },
  'slugline-color-map': () => (subscribe) => {
    const rules = subscribe('slugline-rules')
    return (
      rules &&
      sluglineColorMap(
        Object.fromEntries(rules.map((rule) => [rule.id, rule])),
        rules.map(({ id }) => id),
      )
    )
  },
  'scene-color': (sceneId) => (subscribe) => {
    const colors = subscribe('slugline-color-map')
    return colors && sceneSluglineColor(colors, { heading: subscribe('paragraph-text', sceneId)?.text ?? '' })
  },
})
