/*
 * Saves, deletes and resets the slugline colours of a script's project. Each call names a script,
 * and changeRules goes from that script's row to its project, lets the given function work out new
 * rules, stores them and tells of the change. Rules lie in a map by id and their order in a list
 * of the same ids, so both are replaced in one update.
 */
import { newSluglineRules } from '#domain/analysis'
import type { Id, ProjectSettings } from '#protocol'
import { freshId, id, optional, record, textUpTo } from '#protocol/shape'
import { color } from '#protocol/shapes/settings'
import { call } from '../call'
import type { Context } from '../context'
import { projectChanged } from '../news'
import { invalid } from '../refusal'
import { onScript } from '../rights'
import type { ScriptRow } from '../store/rows'

type Production = ProjectSettings['production']
type Rules = Pick<Production, 'sluglineColorRules' | 'sluglineColorOrder'>

const most = 200

/** The rules belong to the project, and whoever writes one of its scripts may change them. */
function changeRules(context: Context, { projectId }: ScriptRow, change: (rules: Production) => Rules): void {
  // A script without a project and a project id that finds no row end in the same refusal.
  const project = projectId && context.store.find('projects', projectId)
  if (!project) throw invalid('This script belongs to no project.')
  const { settings } = project.info
  const production = { ...settings.production, ...change(settings.production) }
  context.store.update('projects', project.id, { info: { ...project.info, settings: { ...settings, production } } })
  projectChanged(context, project.id)
}

/**
 * Map and order lose the rule together. An unknown id leaves both with the same contents.
 */
const without = ({ sluglineColorRules, sluglineColorOrder }: Production, ruleId: Id): Rules => {
  const { [ruleId]: _gone, ...sluglineRules } = sluglineColorRules
  return {
    sluglineColorRules: sluglineRules,
    sluglineColorOrder: sluglineColorOrder.filter((other) => other !== ruleId),
  }
}

const rule = textUpTo(60)

export const sluglineCalls = [
  call('save-slugline-rule', {
    params: record({
      scriptId: id,
      ruleId: freshId,
      changes: record({ id: optional(id), intExt: optional(rule), timeOfDay: optional(rule), color: optional(color) }),
    }),
    right: onScript('author'),
    run: (context, { ruleId, changes }, script) =>
      changeRules(context, script, ({ sluglineColorRules: rules, sluglineColorOrder: order }) => {
        // With 200 rules stored, a new id is refused, while a known one can still be changed.
        const known = rules[ruleId]
        if (!known && Object.keys(rules).length >= most) throw invalid('There are too many colors.')
        // Later spreads win: a stored color '#ff0000' survives changes that hold only intExt, and
        // '#fffbaf' serves a rule that never had one. The id comes last, so changes.id can't
        // rename a rule.
        return {
          sluglineColorRules: { ...rules, [ruleId]: { color: '#fffbaf', ...known, ...changes, id: ruleId } },
          sluglineColorOrder: order.includes(ruleId) ? order : [...order, ruleId],
        }
      }),
  }),
  call('delete-slugline-rule', {
    params: record({ scriptId: id, ruleId: id }),
    right: onScript('author'),
    run: (context, { ruleId }, script) => changeRules(context, script, (production) => without(production, ruleId)),
  }),
  call('reset-slugline-rules', {
    params: record({ scriptId: id }),
    right: onScript('author'),
    run: (context, _params, script) => changeRules(context, script, newSluglineRules),
  }),
]
