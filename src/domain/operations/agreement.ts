import { documentKind } from '#domain/document/queries'
import { emptyRichText } from '#domain/document/rich-text'
import { type DocumentState, mainOrder, type Paragraph } from '#domain/document/types'
import { type Id, idMadeOf, newId } from '#domain/ids'
import { applyAll, manyChangesAt, manyMovesAt } from './compile'
import { completeChanges, completeMoves, completeOps } from './complete'
import { invertOps } from './invert'
import { Draft } from './path-ops'
import { isRecorded } from './places'
import { textDifferences } from './text-diff'
import { transformBatches } from './transform'
import type { Batches, ParagraphOp } from './types'

const insertedParagraphs = ([kind, params]: ParagraphOp): readonly Paragraph[] =>
  kind === 'insert-paragraphs-after' && !params.orderOnly ? params.paragraphs : []

const removedParagraphs = ([kind, params]: ParagraphOp): readonly Paragraph[] =>
  kind === 'remove-paragraphs-after' && !params.orderOnly ? params.paragraphs : []

const createdIds = (op: ParagraphOp): readonly Id[] =>
  op[0] === 'split' ? [op[1].secondParagraph.id] : insertedParagraphs(op).map(({ id }) => id)

/**
 * Carries operations out and returns them complete, as a log has to keep them. Throws when one can't be applied or would
 * put a paragraph there twice.
 */
export function carryOut(draft: Draft<DocumentState>, ops: readonly ParagraphOp[]): ParagraphOp[] {
  const done: ParagraphOp[][] = []
  for (let next = 0; next < ops.length; ) {
    const op = ops[next]!
    const twice = createdIds(op).find((id) => isRecorded(draft.value, id))
    if (twice) throw new Error('Paragraph is there already', { cause: { id: twice } })
    const [changes, moves] = [manyChangesAt(ops, next), manyMovesAt(ops, next)]
    const together =
      changes.length > 0
        ? completeChanges(draft.value, changes)
        : moves.length > 0
          ? completeMoves(draft.value, moves)
          : undefined
    const complete = together ?? completeOps(draft.value, [op])
    applyAll(draft, complete)
    done.push(complete)
    next += together ? changes.length + moves.length : 1
  }
  return done.flat()
}

/**
 * Several who each leave something of a script may together leave nothing. Then whoever notices puts in a line to write
 * in: the same one, so that it is there once. Nothing where there is one.
 */
export function firstLineOps({ document }: DocumentState): ParagraphOp[] {
  if (!document || document.order.length > 0 || documentKind(document) !== 'script') return []
  const known = idMadeOf('first line')
  const id = document.paragraphs[known] ? newId() : known
  const paragraph = { id, kind: document.format?.defaultKind ?? 'scene', content: emptyRichText }
  return [['insert-paragraphs-after', { orderPath: mainOrder, paragraphs: [paragraph] }]]
}

/** What came from the server as it fits the client's document, and the client's waiting work as it has to be sent now. */
interface Followed<S> {
  state: S
  ops: readonly ParagraphOp[]
  waiting: Batches
}

function followed<S extends DocumentState>(state: S, [ops = []]: Batches, waiting: Batches): Followed<S> {
  const draft = new Draft<DocumentState>(state)
  applyAll(draft, ops)
  return { state: draft.value as S, ops, waiting }
}

/**
 * The client's step for what the server accepted: the operations to apply over its own work that is still waiting, and
 * that work as it has to be sent now. Throws if they don't fit; then nothing may change.
 */
export const followServer = <S extends DocumentState>(state: S, accepted: Batches, waiting: Batches): Followed<S> =>
  followed(state, ...transformBatches(accepted, waiting))

const isTyping = ([kind]: ParagraphOp) => kind === 'change-content'

/**
 * The same for a document that was shown before the server had said what is new in it: what was typed meanwhile goes on
 * behind the text that it brings. Nobody has seen the waiting work yet, so here the client alone decides on the order.
 */
export function catchUp<S extends DocumentState>(state: S, missed: Batches, waiting: Batches): Followed<S> {
  if (!waiting.flat().every(isTyping)) return followServer(state, missed, waiting)
  const [behind, brought] = transformBatches(waiting, missed)
  return followed(state, brought, behind)
}

/**
 * What an edit removed and others have brought back since is theirs: taking the edit back leaves it as they have it. So
 * the edit is one that removed that, after their `words` had come into it.
 */
function withBroughtBack(edit: readonly ParagraphOp[], since: Batches) {
  const back = new Map(since.flat().flatMap((op) => insertedParagraphs(op).map((copy) => [copy.id, copy] as const)))
  const words: ParagraphOp[] = []
  const comesBack = edit.flatMap(removedParagraphs).filter(({ id }) => !back.has(id))
  const asTheirs = (paragraph: Paragraph): Paragraph => {
    const copy = back.get(paragraph.id)
    if (!copy) return paragraph
    // Earlier edits know the letters of a text that their copy lacks.
    const { beatId: _beat, ...theirs } = { ...paragraph, ...copy }
    words.push(...textDifferences(paragraph, theirs))
    // A beat begins where they have it now, unless the line at which it began comes back only with this.
    const { beatId } = copy
    return beatId && !comesBack.some((other) => other.beatId === beatId) ? { ...theirs, beatId } : theirs
  }
  const own = edit.map((op): ParagraphOp => {
    const isWhole = op[0] === 'remove-paragraphs-after' && !op[1].orderOnly
    return isWhole && back.size > 0 ? [op[0], { ...op[1], paragraphs: op[1].paragraphs.map(asTheirs) }] : op
  })
  return { own, words }
}

/**
 * The operations that take an edit back now, and what others did since as if that edit had never been. Throws if others
 * changed too much for it.
 */
export function takeBack(
  state: DocumentState,
  edit: readonly ParagraphOp[],
  since: Batches,
): { ops: readonly ParagraphOp[]; since: Batches } {
  const { own, words } = withBroughtBack(edit, since)
  const back = invertOps(own).map(([kind, params]) => [kind, { ...params, givesWay: true }] as ParagraphOp)
  const [withoutEdit, [taken = []]] = transformBatches(since, [back])
  const ops = taken.map(([kind, { givesWay: _givesWay, ...params }]) => [kind, params] as ParagraphOp)
  return { ops: completeOps(state, ops), since: words.length > 0 ? [words, ...withoutEdit] : withoutEdit }
}
