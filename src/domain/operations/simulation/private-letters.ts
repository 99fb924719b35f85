import type { Document, DocumentState } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { isDelete } from '../text-ops'
import type { ParagraphOp } from '../types'
import { looseKind } from './random-edits'

/** The private letters of the random edits; each is typed once. */
export const lettersIn = (value: unknown): string[] => JSON.stringify(value ?? '').match(/[\u4e00-\u9fff]/g) ?? []

export const textsOf = ({ paragraphs }: Document) =>
  Object.values(paragraphs).map(({ content, title }) => [content?.text, title?.text])

/** What a reader comes upon, with all that stands in it. */
export const shownTexts = ({ paragraphs, order, stash = [] }: Document) => {
  const loose = Object.values(paragraphs).filter(({ kind }) => kind === looseKind)
  const read = (ids: readonly Id[]): unknown[] =>
    ids.map((id) => [paragraphs[id]?.content?.text, paragraphs[id]?.title?.text, read(paragraphs[id]?.order ?? [])])
  return read([...order, ...stash, ...loose.map(({ id }) => id)])
}

const inside = ({ document }: DocumentState, id: Id): readonly Id[] => document?.paragraphs[id]?.order ?? []

/** What somebody takes away as they see it, with all that stands in it. A title is gone when its paragraph is joined. */
export function takenAway(state: DocumentState, [kind, params]: ParagraphOp): unknown {
  if (kind === 'change-content') return params.field === 'title' ? params.textOps : params.textOps.filter(isDelete)
  const within = (ids: readonly Id[]): unknown[] =>
    ids.map((id) => [state.document?.paragraphs[id], within(inside(state, id))])
  if (kind !== 'remove-paragraphs-after' || params.orderOnly) return undefined
  return within(params.paragraphs.map(({ id }) => id))
}
