/*
 * Changes the production settings of a project: scene colours, breakdown categories, merged names
 * and the paper language. Some calls name a script and reach the project through it, others name
 * the project directly. Either way `changeProduction` reads the current settings, lets the call
 * work out the fields it replaces, stores the project and announces the change.
 */
import { newSluglineRules } from '#domain/analysis'
import { categoriesIn, entityNameKey, withShortcut } from '#domain/breakdown'
import { paperLanguageIds } from '#domain/reports/papers'
import type { Id, ProjectSettings } from '#protocol'
import { flag, freshId, id, number, oneOf, optional, record, type Shape, textUpTo } from '#protocol/shape'
import { color } from '#protocol/shapes/settings'
import { onProject, onScript } from '../access'
import { call } from '../call'
import type { Context } from '../context'
import { productionChanged } from '../news'
import { invalid, notFound } from '../refusal'
import type { ScriptRow } from '../store/rows'

type Production = ProjectSettings['production']
type Rules = Pick<Production, 'sluglineColorRules' | 'sluglineColorOrder'>

/**
 * Holds for colour rules and for categories, each counted separately.
 */
const most = 200

/** They belong to the project, and whoever writes one of its scripts may change them. */
function changeProduction(
  context: Context,
  { projectId }: Pick<ScriptRow, 'projectId'>,
  change: (settings: Production) => Partial<Production>,
): void {
  const project = projectId && context.store.find('projects', projectId)
  // Also met when the id is set but no such project is stored.
  if (!project) throw invalid('This script belongs to no project.')
  const { settings } = project.info
  // The merge is shallow: fields that `change` leaves out stay, but one it returns replaces the
  // old value entirely, so it must return whole maps and lists. If it throws, nothing has been
  // stored yet.
  const production = { ...settings.production, ...change(settings.production) }
  context.store.update('projects', project.id, { info: { ...project.info, settings: { ...settings, production } } })
  productionChanged(context, project.id)
}

/**
 * Takes the rule out of the map and the order together, so the order never names a rule that this
 * removed. An unknown id changes nothing.
 */
const without = ({ sluglineColorRules, sluglineColorOrder }: Production, ruleId: Id): Rules => {
  const { [ruleId]: _gone, ...sluglineRules } = sluglineColorRules
  return {
    sluglineColorRules: sluglineRules,
    sluglineColorOrder: sluglineColorOrder.filter((other) => other !== ruleId),
  }
}

const rule = textUpTo(60)
const label = textUpTo(100)
/**
 * `fault` gives undefined for a good value and the complaint otherwise. `C` and `c` pass; `7`,
 * `ab` and an empty text don't.
 */
const letter: Shape<string> = {
  fault: (value) => (typeof value === 'string' && /^[a-z]$/i.test(value) ? undefined : ': a letter expected'),
}
const mostNames = 5000

/**
 * Drops fields that weren't sent, since spreading an undefined one would wipe the known value: `{
 * label: undefined, color: 'teal' }` becomes `{ color: 'teal' }`.
 */
const given = <T extends object>(changes: T): Partial<T> =>
  Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined)) as Partial<T>

export const productionCalls = [
  call('save-slugline-rule', {
    params: record({
      scriptId: id,
      ruleId: freshId,
      changes: record({ id: optional(id), intExt: optional(rule), timeOfDay: optional(rule), color: optional(color) }),
    }),
    right: onScript('author'),
    run: (context, { ruleId, changes }, script) =>
      changeProduction(context, script, ({ sluglineColorRules: rules, sluglineColorOrder: order }) => {
        const known = rules[ruleId]
        // The limit stops only new rules; with 200 stored, the existing ones can still be changed.
        if (!known && Object.keys(rules).length >= most) throw invalid('There are too many colors.')
        // Later spreads win: the default colour yields to the known rule, that to the changes.
        // `id` comes last, so an id among the changes can't make the rule disagree with its key.
        return {
          sluglineColorRules: { ...rules, [ruleId]: { color: '#fffbaf', ...known, ...changes, id: ruleId } },
          sluglineColorOrder: order.includes(ruleId) ? order : [...order, ruleId],
        }
      }),
  }),
  call('delete-slugline-rule', {
    params: record({ scriptId: id, ruleId: id }),
    right: onScript('author'),
    run: (context, { ruleId }, script) =>
      changeProduction(context, script, (production) => without(production, ruleId)),
  }),
  call('reset-slugline-rules', {
    params: record({ scriptId: id }),
    right: onScript('author'),
    // `newSluglineRules` serves as the change itself, and what it returns replaces the fields of
    // the same names.
    run: (context, _params, script) => changeProduction(context, script, newSluglineRules),
  }),
  call('add-breakdown-tag', {
    params: record({ scriptId: id, tag: record({ id: freshId, label, color, createdAt: number }) }),
    right: onScript('author'),
    run: (context, { tag: { id, label, color, createdAt } }, script) =>
      changeProduction(context, script, ({ tags, tagOrder }) => {
        if (Object.keys(tags).length >= most) throw invalid('There are too many categories.')
        // The set keeps an id that is already in the order at its old place instead of listing it
        // twice.
        return { tags: { ...tags, [id]: { id, label, color, createdAt } }, tagOrder: [...new Set([...tagOrder, id])] }
      }),
  }),
  call('edit-breakdown-tag', {
    params: record({
      scriptId: id,
      tagId: id,
      changes: record({
        label: optional(label),
        color: optional(color),
        disabled: optional(flag),
        shortcut: optional(letter),
      }),
    }),
    right: onScript('author'),
    run: (context, { tagId, changes: { shortcut, label, color, disabled } }, script) =>
      changeProduction(context, script, ({ tags }) => {
        const known = tags[tagId]
        if (!known) throw notFound()
        const changed = { ...known, ...given({ label, color, disabled }) }
        const all = { ...tags, [tagId]: changed }
        // The shortcut is handled apart from the other fields because it concerns all categories:
        // giving a letter to one takes it from the one that had it.
        return { tags: shortcut === undefined ? all : withShortcut(all, tagId, shortcut) }
      }),
  }),
  call('merge-name', {
    params: record({ projectId: id, tagId: id, name: textUpTo(500) }),
    right: onProject('author'),
    run: (context, { projectId, tagId, name }) =>
      changeProduction(context, { projectId }, ({ mergedNames }) => {
        if (mergedNames.size >= mostNames) throw invalid('There are too many names.')
        // A new set is built instead of adding to the stored one, so the old settings stay
        // untouched until the update.
        return { mergedNames: new Set([...mergedNames, entityNameKey(tagId, name)]) }
      }),
  }),
  call('skip-merge-suggestions', {
    params: record({ projectId: id, skip: flag }),
    right: onProject('author'),
    run: (context, { projectId, skip }) =>
      changeProduction(context, { projectId }, () => ({ skipMergeSuggestions: skip })),
  }),
  call('set-paper-language', {
    params: record({ projectId: id, language: oneOf(...paperLanguageIds) }),
    right: onProject('author'),
    // Language and categories are replaced in one update, so the categories are never stored for a
    // different language than the one set here.
    run: (context, { projectId, language }) =>
      changeProduction(context, { projectId }, ({ tags }) => ({ language, tags: categoriesIn(tags, language) })),
  }),
]
