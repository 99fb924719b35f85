/*
 * Guards the pairing of script and translation while translation mode is on. An edit rule looks at
 * the operations and refuses those that would shift or join paragraphs; an interceptor then marks
 * paragraphs inserted here as missing in the chosen language. Both ask for the language first and
 * step aside without one.
 */
import { mainOrder } from '#domain/document'
import { equal } from '#domain/equal'
import type { OpKind, ParagraphOp } from '#domain/operations'
import { type AppDb, type EditRule, event, type Interceptor } from '#page/core'

const breaksPairs: ReadonlySet<OpKind> = new Set(['paragraphs/move', 'merge', 'split'])

/** Notes and beats have no translation beside them. */
function isInScript([kind, params]: ParagraphOp): boolean {
  // A move is judged by where it goes, the others by their parentOrder. An operation without that
  // field counts as being in the script.
  const order = kind === 'paragraphs/move' ? params.toPath : 'parentOrder' in params ? params.parentOrder : undefined
  return order === undefined || equal(order, mainOrder)
}

/** The language that stands beside the script. */
const languageBeside = ({ ui }: AppDb) => (ui.translation?.on ? ui.translation.language : undefined)

/** Beside its translation a paragraph keeps its place. */
export const keepPairs: EditRule = ({ db, translate }, ops) => {
  if (!languageBeside(db)) return undefined
  // One refused operation is enough to reject, and the set keeps each kind once for the report.
  const refused = new Set(ops.filter((op) => breaksPairs.has(op[0]) && isInScript(op)).map(([kind]) => kind))
  if (refused.size === 0) return undefined
  const text = translate(
    'translation.restricted',
    'Some editing operations are restricted in translation mode. Use Enter at the end of paragraphs or Backspace when empty instead.',
  )
  const properties = { mode: 'translation', reason: 'restricted-operation', operations: [...refused] }
  return {
    analytics: [['editing_operation_rejected', properties]],
    dispatch: [event('add-toast', { kind: 'warn', text, duration: 5000 })],
  }
}

/** New paragraphs begin untranslated. */
export const markUntranslated: Interceptor = ({ db }, effects) => {
  const language = languageBeside(db)
  if (!language || !effects.docOps?.some(([kind]) => kind === 'insert-paragraphs-after')) return effects
  const marked = (op: ParagraphOp): ParagraphOp => {
    // Remote insertions pass unchanged; marking is left to the side that inserted them.
    if (op[0] !== 'insert-paragraphs-after' || op[1].remote) return op
    const paragraphs = op[1].paragraphs.map((paragraph) => ({
      ...paragraph,
      translationStatus: { ...paragraph.translationStatus, [language]: 'missing' as const },
    }))
    return [op[0], { ...op[1], paragraphs }]
  }
  // Copies the effects with new operations and leaves the ones passed in untouched.
  return { ...effects, docOps: effects.docOps.map(marked) }
}
