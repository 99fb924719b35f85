import {
  duplicateSluglineRules,
  type SluglineColors,
  type SluglineRule,
  sceneSluglineColor,
  sluglineColorMap,
} from '#domain/analysis'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { defineSubscriptions, type NoParams } from '#page/core'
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
