import { type DocumentState, footnoteIdsOf, mainOrder, makeAlternate, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, withoutUndo } from '#domain/operations'

/** Puts a footnote behind the others. */
export function insertFootnoteOp({ document }: DocumentState, ...paragraphs: readonly Paragraph[]): ParagraphOp {
  const after = document?.footnotes?.at(-1)
  const place = { ...(after && { after }), orderPath: ['document', 'footnotes'] }
  return ['insert-paragraphs-after', { ...place, paragraphs }]
}

/** With its number in a text. */
export function addFootnoteOps(
  state: DocumentState,
  footnote: Paragraph,
  { paragraphId, offset }: { paragraphId: Id; offset: number },
): ParagraphOp[] {
  const number = { pos: offset, insert: '*', attrs: { footnote: footnote.id } }
  return [
    insertFootnoteOp(state, footnote),
    ['change-content', { id: paragraphId, parentOrder: mainOrder, textOps: [number] }],
  ]
}

interface CopiedFootnotes {
  /** By the ids of those that they were made of. */
  copies: Readonly<Record<Id, Paragraph>>
  /** No step of its own: a footnote whose number stands nowhere isn't seen. */
  ops: readonly ParagraphOp[]
}

/**
 * Copied text has footnotes of its own, or whoever changes one would change the other. Where text was cut, no number is
 * left, and the footnote comes back with it. `brought`: those that were copied along, maybe in another document.
 */
export function copyFootnotes(
  state: DocumentState,
  ids: readonly Id[],
  brought: readonly Paragraph[] = [],
): CopiedFootnotes {
  if (ids.length === 0) return { copies: {}, ops: [] }
  const { paragraphs = {} } = state.document ?? {}
  const numbered = new Set(Object.values(paragraphs).flatMap(footnoteIdsOf))
  const copies = [...new Set(ids)].flatMap((id) => {
    const own = paragraphs[id]
    const footnote = own ?? brought.find((each) => each.id === id)
    if (!footnote || (own && !numbered.has(id))) return []
    const { sourceId, ...copy } = makeAlternate(footnote)
    return [[id, { ...copy, ...(sourceId && paragraphs[sourceId] && { sourceId }) }] as const]
  })
  return {
    copies: Object.fromEntries(copies),
    ops: copies.length ? withoutUndo([insertFootnoteOp(state, ...copies.map(([, copy]) => copy))]) : [],
  }
}
