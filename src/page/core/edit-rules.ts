import { scopeFault } from '#domain/copies'
import { mainOrder } from '#domain/document'
import { equal } from '#domain/equal'
import type { OpKind, ParagraphOp } from '#domain/operations'
import { type EffectsMap, event, type Interceptor } from './types'

declare module './types' {
  interface UiState {
    /** The script stands beside its translation into this language. */
    translation?: { on?: boolean; language?: string }
  }
}
declare module '#domain/document/types' {
  interface Paragraph {
    /** Language → how far the paragraph's translation is. */
    translationStatus?: Readonly<Record<string, 'missing' | 'done' | 'outdated'>>
  }
}

/**
 * What others did is always let through, here and in every rule: refusing it would part this document from theirs for
 * ever.
 */
export const localOps = ({ docOps = [] }: EffectsMap): readonly ParagraphOp[] =>
  docOps.filter(([, { remote }]) => !remote)

/** A copy that holds only a part of the script must fit into the whole again. */
export const keepBranchScope: Interceptor = ({ db, translate }, effects) => {
  const scope = db.ui.draft?.branchScope
  const ops = localOps(effects)
  const fault = scope && db.document && scopeFault(db.document, ops, scope)
  if (!fault) return effects
  if (fault === 'beat-order') {
    const text = translate('branch.beats', "You can't add, remove, or rearrange beats or acts in this branch.")
    return { dispatch: [event('add-toast', { kind: 'warn', text, duration: 5000 })] }
  }
  if (fault === 'outside-beat') {
    const text = translate('branch.focused', 'Action forbidden in beat-focused branch')
    return {
      dispatch: [event('add-toast', { kind: 'error', text, duration: 2000 })],
      reportError: { kind: ':beat-focused-branch-forbidden', data: { scope, ops }, level: 'warning' },
    }
  }
  const text = translate('branch.no-beats', "Can't change beats in this branch")
  return {
    dispatch: [event('add-toast', { kind: 'error', text, duration: 2000 })],
    reportError: { kind: ':beats-affected-in-excerpt-without-outline', data: { ops }, level: 'warning' },
  }
}

const breaksPairs: ReadonlySet<OpKind> = new Set(['paragraphs/move', 'merge', 'split'])

/** Notes and beats have no translation beside them. */
function isInScript([kind, params]: ParagraphOp): boolean {
  const order = kind === 'paragraphs/move' ? params.toPath : 'parentOrder' in params ? params.parentOrder : undefined
  return order === undefined || equal(order, mainOrder)
}

/** Beside its translation a paragraph keeps its place; new ones begin untranslated. */
export const keepTranslationPairs: Interceptor = ({ db, translate }, effects) => {
  const { on, language } = db.ui.translation ?? {}
  if (!on || !language) return effects
  const ops = localOps(effects)
  const refused = new Set(ops.filter((op) => breaksPairs.has(op[0]) && isInScript(op)).map(([kind]) => kind))
  if (refused.size > 0) {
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
  if (!ops.some(([kind]) => kind === 'insert-paragraphs-after')) return effects
  const untranslated = (op: ParagraphOp): ParagraphOp =>
    op[0] === 'insert-paragraphs-after' && !op[1].remote
      ? [
          op[0],
          {
            ...op[1],
            paragraphs: op[1].paragraphs.map((paragraph) => ({
              ...paragraph,
              translationStatus: { ...paragraph.translationStatus, [language]: 'missing' },
            })),
          },
        ]
      : op
  return { ...effects, docOps: effects.docOps?.map(untranslated) }
}

const changesOrder: ReadonlySet<OpKind> = new Set([
  'remove-paragraphs-after',
  'insert-paragraphs-after',
  ...breaksPairs,
])

/** Two versions lie over each other there, paragraph by paragraph. */
export const keepMergeOrder: Interceptor = ({ db, event: appEvent, translate }, effects) => {
  if (db.topic[0] !== 'merge') return effects
  const ops = localOps(effects)
  if (!ops.some(([kind]) => changesOrder.has(kind))) return effects
  const text = translate('merge.order', "Can't add/remove paragraphs in merge view")
  return {
    dispatch: [event('add-toast', { kind: 'error', text, duration: 5000 })],
    reportError: { kind: 'merge--paragraph-order-change', data: { event: appEvent, ops }, level: 'warning' },
  }
}
