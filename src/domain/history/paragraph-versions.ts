import type { DocumentState, Paragraph } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import { applyOps, isDelete, isInsert, type ParagraphOp, type TextOp, textDifferences } from '#domain/operations'

/** One edit, as far as it concerns the paragraph. */
interface ParagraphEdit {
  accountId: Id
  time: Time
  ops: readonly ParagraphOp[]
}

export type ParagraphVersion<E extends ParagraphEdit = ParagraphEdit> = readonly [edit: E, version: Paragraph]

/**
 * The paragraph as each edit left it, oldest first. Edits that changed nothing in it are passed over, and so are those
 * that took it away. Throws when the edits don't fit together.
 */
export function paragraphVersions<E extends ParagraphEdit>(id: Id, edits: readonly E[]): ParagraphVersion<E>[] {
  let state: DocumentState = { document: { order: [], paragraphs: { [id]: { id, kind: 'action' } } } }
  return edits.flatMap((edit): ParagraphVersion<E>[] => {
    if (edit.ops.length === 0) return []
    state = applyOps(state, edit.ops)
    const version = state.document?.paragraphs[id]
    return version ? [[edit, version]] : []
  })
}

/** Edits of one person that follow each other within this time belong together. */
const sitting = 10 * 60_000

const isOneSitting = ([a]: ParagraphVersion, [b]: ParagraphVersion) =>
  a.accountId === b.accountId && b.time - a.time < sitting

const changedOnly = (by: (op: TextOp) => boolean, [, from]: ParagraphVersion, [, to]: ParagraphVersion) =>
  from.kind === to.kind &&
  textDifferences(from, to).every(([kind, params]) => kind === 'change-content' && params.textOps.every(by))

/**
 * Without the steps of somebody's typing: a version goes when its whole text is in the next one, or was in the one
 * before it. The first and the last always stay.
 */
export const withoutTyping = <E extends ParagraphEdit>(versions: readonly ParagraphVersion<E>[]) =>
  versions.filter((version, index) => {
    const before = versions[index - 1]
    const next = versions[index + 1]
    if (!before || !next || !isOneSitting(version, next)) return true
    return (
      !changedOnly(isInsert, version, next) &&
      !(isOneSitting(before, version) && changedOnly(isDelete, before, version))
    )
  })
