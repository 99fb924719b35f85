/*
 * Stores the call sheet templates of a schedule and lets several people design the same one at
 * once. A layout is checked before it is written, and each call that writes then tells the people
 * of the script which template changed. A save brings the text its designer started from, so that
 * it can be merged with what others stored since; where that fails, the design is kept as a
 * separate template under the designer's `ownId`. The queries list a schedule's templates and hand
 * out single ones.
 */
import { layoutFault, layoutsTogether, readLayout, layoutText as textOf } from '#domain/reports/call-sheet'
import type { Id } from '#protocol'
import { flag, freshId, id, optional, record, textUpTo, tuple } from '#protocol/shape'
import { onScript, scriptFor } from '../access'
import { call, query } from '../call'
import { fitting } from '../changes'
import type { Context } from '../context'
import { name, named } from '../names'
import { scriptChanged } from '../news'
import { invalid, notFound } from '../refusal'
import type { CallSheetTemplateRow, ScriptRow } from '../store/rows'
import { callSheetTemplateView, peopleOfScript } from '../views'

const mostTemplates = 1000
const layoutText = textUpTo(500_000)
/** Of all templates of a schedule, which are read together. */
const mostBytes = 20_000_000

/** A page that somebody else opens later: what can't be drawn is never stored. */
function sound({ store }: Context, { id }: ScriptRow, text: string): string {
  const fault = layoutFault(text)
  if (fault !== undefined) throw invalid(`This layout can't be used: ${fault}.`)
  const bytes = store.bytesOfLong('callSheetTemplates', 'layoutText', 0, 'scriptId = ?', id)
  // Counts bytes and not characters, so an "é" weighs two. A text that brings the sum to exactly
  // 20,000,000 still fits; one byte more is refused.
  if (bytes + Buffer.byteLength(text) > mostBytes)
    throw invalid('There is no more room for templates. Delete some first.')
  return text
}

/** The template, if the script has it. */
function templateOf({ store }: Context, { id: scriptId }: ScriptRow, templateId: Id) {
  const template = store.find('callSheetTemplates', templateId)
  // A missing template gives undefined, and one of another script is refused as not found. Callers
  // decide what missing means: creating adds it, saving turns to `ownId`, renaming refuses.
  if (template && template.scriptId !== scriptId) throw notFound()
  return template
}

const changed = (context: Context, script: ScriptRow, templateId: Id) =>
  context.changed(peopleOfScript(context.store, script), ['callSheetTemplates', templateId])

type NewTemplate = Omit<CallSheetTemplateRow, 'scriptId' | 'createdAt'>

function addTemplate(context: Context, script: ScriptRow, template: NewTemplate): void {
  const { store } = context
  // With 999 templates one more can be added; with 1000 it is refused. Updates don't pass through
  // here, so a full schedule can still save its existing templates.
  if (store.column('callSheetTemplates', 'id', 'scriptId = ?', script.id).length >= mostTemplates)
    throw invalid('There are too many templates.')
  store.insert('callSheetTemplates', { ...template, scriptId: script.id, createdAt: Date.now() })
}

/** The one for all days without their own; that may have been deleted. */
function makeMain(context: Context, script: ScriptRow, templateId: Id): void {
  const { info } = script
  // Nothing is written or announced when the template is the main one already.
  if (info.settings.defaultCallSheetTemplateId === templateId) return
  const settings = { ...info.settings, defaultCallSheetTemplateId: templateId }
  context.store.update('scripts', script.id, { info: fitting({ ...info, settings }) })
  scriptChanged(context, script)
}

/** With what others made of the template since; nothing where the two don't go together. */
function withOthers(template: CallSheetTemplateRow, baseText: string, text: string): string | undefined {
  // Nobody stored anything else since the designer began, so the text can be taken as it is,
  // without a merge.
  if (template.layoutText === baseText) return text
  // A three-way merge: the common start, what is stored now, and what is being saved. If one of
  // them can't be read, there is no merged layout and the caller falls back to a separate
  // template.
  const [base, others, own] = [baseText, template.layoutText, text].map(readLayout)
  const together = base && others && own && layoutsTogether(base, others, own)
  return together && textOf(together)
}

export const callSheetCalls = [
  call('create-call-sheet-template', {
    params: record({
      scriptId: id,
      templateId: freshId,
      title: name,
      layoutText,
      dayId: optional(id),
      main: optional(flag),
    }),
    right: onScript('author'),
    run(context, { templateId, title, layoutText, dayId, main }, script) {
      // One that was asked for twice is there already.
      if (!templateOf(context, script, templateId))
        addTemplate(context, script, {
          id: templateId,
          title: named(title),
          layoutText: sound(context, script, layoutText),
          dayId,
        })
      // Also runs when the template was there already, so a repeated request can still make it the
      // main one.
      if (main) makeMain(context, script, templateId)
      changed(context, script, templateId)
    },
  }),
  call('save-call-sheet-template', {
    params: record({ scriptId: id, templateId: id, ownId: freshId, title: name, layoutText, baseText: layoutText }),
    right: onScript('author'),
    run(context, { templateId, ownId, title, layoutText, baseText }, script) {
      const { store } = context
      const template = templateOf(context, script, templateId)
      // The designer's own text is checked before the merge, so a layout that can't be used is
      // refused whichever way the save would go.
      const text = sound(context, script, layoutText)
      const together = template && withOthers(template, baseText, text)
      // `together` is undefined when the template was deleted or the two designs don't go
      // together. Both cases lead to `ownId`.
      const savedId = together === undefined ? ownId : templateId
      // The second condition covers a designer whose earlier save already ended in a separate
      // template: that one is updated instead of being inserted twice. A merged text is new, so it
      // goes through `sound` once more before it is stored.
      if (together !== undefined || templateOf(context, script, ownId))
        store.update('callSheetTemplates', savedId, { layoutText: sound(context, script, together ?? text), ownId })
      else
        addTemplate(context, script, {
          id: ownId,
          title: named(title),
          layoutText: text,
          ownId,
          dayId: template?.dayId,
        })
      // The set keeps a merged save from being announced twice, as both ids are then the same.
      // When the design went to `ownId`, both templates are announced.
      for (const each of new Set([savedId, templateId])) changed(context, script, each)
      return { savedId }
    },
  }),
  call('rename-call-sheet-template', {
    params: record({ scriptId: id, templateId: id, title: name }),
    right: onScript('author'),
    run(context, { templateId, title }, script) {
      if (!templateOf(context, script, templateId)) throw notFound()
      context.store.update('callSheetTemplates', templateId, { title: named(title) })
      changed(context, script, templateId)
    },
  }),
  call('delete-call-sheet-template', {
    params: record({ scriptId: id, templateId: id }),
    right: onScript('author'),
    run(context, { templateId }, script) {
      // The script id is part of the condition, so a template of another schedule is left alone.
      // Deleting one that is already gone raises no refusal here.
      context.store.remove('callSheetTemplates', 'id = ? AND scriptId = ?', templateId, script.id)
      changed(context, script, templateId)
    },
  }),
]

export const callSheetQueries = [
  query('script-call-sheet-templates', tuple(id), (context, scriptId) => {
    const { store, accountId } = context
    // Reading rights are enough for the list, whereas the calls that write demand 'author'.
    scriptFor(store, accountId, scriptId, 'readonly')
    const ids = store.column('callSheetTemplates', 'id', 'scriptId = ? ORDER BY createdAt', scriptId)
    // The templates are included along with their ids, oldest first, so the list and its entries
    // are asked for together.
    context.include(...ids.map((templateId) => ['callSheetTemplates', templateId] as const))
    return { ids }
  }),
  query('call-sheet-templates', tuple(id), (context, templateId) => {
    const template = callSheetTemplateView(context.viewer, templateId)
    // Whatever the view doesn't yield for this viewer is answered as not found, without saying
    // why.
    if (!template) throw notFound()
    return template
  }),
]
