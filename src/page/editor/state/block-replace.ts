import {
  type ElementKind,
  emptyRichText,
  hasColumns,
  hasSelectedText,
  newParagraph,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  type RichText,
  richText,
  type SelectedPart,
  spansLockedPages,
  spanText,
  subRichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { deleteOps, handOver, insertOps, type ParagraphOp } from '#domain/operations'
import { defineEvents, type EffectsMap, type EventContext, event } from '#page/core'
import { blanksAt } from '../caret/words'
import { askForNumbers } from './ask-for-numbers'
import { selectedParts } from './block-selection'
import { signature } from './content'
import { firstKind } from './elements'

interface Replacement {
  /** Typed over the selection; an empty one is about to be composed. */
  text?: string
  /** Of the text, when it begins a paragraph. */
  kind?: ElementKind
  /** Pasted over the selection. */
  paragraphs?: readonly Paragraph[]
  /** Of the key that removes it: the caret stays on that side. */
  backwards?: boolean
  /** Scenes may lose their numbers: somebody said so, or what was cut brings them back. */
  force?: boolean
}

declare module '#page/core' {
  interface Events {
    /** Takes away what is selected over several paragraphs, and puts typed text or other paragraphs in its place. */
    'block-replace': Replacement
  }
}

/** The part of an end paragraph that is selected goes, the rest stays. */
const deletePart = ({ paragraph, spans }: SelectedPart): ParagraphOp[] =>
  spans
    .filter(({ start, end }) => start < end)
    .map((span) => ['change-content', { id: paragraph.id, textOps: deleteOps(span.start, spanText(paragraph, span)) }])

/** What is left of the end begins with a word. */
const withBlanksBehind = ({ paragraph, spans, ...part }: SelectedPart): SelectedPart => {
  const behind = (end: number) => end + blanksAt(paragraphPlainText(paragraph), end)
  return { ...part, paragraph, spans: spans.map(({ end, ...span }) => ({ ...span, end: behind(end) })) }
}

const insertText = (id: Id, offset: number, text: RichText): ParagraphOp[] =>
  text.text ? [['change-content', { id, textOps: insertOps(offset, text) }]] : []

/** The operations, and where the caret goes. */
export function blockReplacement(
  { db, newId }: Pick<EventContext, 'db' | 'newId'>,
  { text, kind, paragraphs: pasted = [], backwards = false }: Replacement,
): { docOps: readonly ParagraphOp[]; caret: { paragraphId: Id; offset: number | 'end' } } | undefined {
  const parts = selectedParts(db)
  const [first, last] = [parts[0], parts.at(-1)]
  const orderPath = db.ui.blockSelection?.orderPath
  if (!first || !last || !orderPath || first === last) return undefined
  const ids = orderIds(db, orderPath)
  const remaining = [first, last].filter(({ isWhole }) => !isWhole)
  const removed = parts.filter((part) => !remaining.includes(part)).map(({ paragraph }) => paragraph)
  const before = removed[0] ? ids[ids.indexOf(removed[0].id) - 1] : first.paragraph.id
  const behind = paragraphById(db, ids[ids.indexOf(removed.at(-1)?.id ?? last.paragraph.id) + 1])
  const removal: ParagraphOp[] = [
    ...(pasted.length ? [] : handOver(removed, behind, orderPath)),
    ...remaining.flatMap((part) => deletePart(pasted.length && part === last ? withBlanksBehind(part) : part)),
    ['remove-paragraphs-after', { orderPath, paragraphs: removed }],
  ]
  const insert = (paragraphs: readonly Paragraph[], after: Id | undefined): ParagraphOp => [
    'insert-paragraphs-after',
    { ...(after && { after }), orderPath, paragraphs },
  ]
  const isFirstLeft = remaining.includes(first)
  const typed = richText(text ?? '', [{ start: 0, end: Number.POSITIVE_INFINITY, attrs: signature(db) ?? {} }])

  if (pasted.length)
    return {
      docOps: [...removal, insert(pasted, isFirstLeft ? first.paragraph.id : before)],
      caret: { paragraphId: pasted.at(-1)!.id, offset: 'end' },
    }

  const [{ start }, { end }] = [first.spans[0]!, last.spans[0]!]
  const joins =
    remaining.length === 2 &&
    ![first, last].some(({ paragraph }) => hasColumns(paragraph)) &&
    !spansLockedPages(db, [first.paragraph.id, last.paragraph.id], orderPath)
  if (joins) {
    const content = last.paragraph.content ?? emptyRichText
    const rest = { ...last.paragraph, content: subRichText(content, end) }
    const { id } = first.paragraph
    return {
      docOps: [
        ...removal,
        [
          'merge',
          { target: id, secondParagraph: rest, parentOrder: orderPath, joinOps: insertOps(start, rest.content) },
        ],
        ...insertText(id, start, typed),
      ],
      caret: { paragraphId: id, offset: start + (text?.length ?? 0) },
    }
  }

  // What is left of an end takes the text and the caret. An end of which nothing was selected has no part in it.
  const left = remaining.find(
    (part) => !hasColumns(part.paragraph) && (remaining.length === 2 || hasSelectedText(part)),
  )
  if (left) {
    const { id } = left.paragraph
    const offset = left.spans[0]!.start
    const becomes: ParagraphOp[] = kind && offset === 0 ? [['set-fields', { id, old: {}, new: { kind } }]] : []
    return {
      docOps: [...removal, ...insertText(id, offset, typed), ...becomes],
      caret: { paragraphId: id, offset: offset + (text?.length ?? 0) },
    }
  }

  const nothingLeft = removed.length === ids.length
  if (text !== undefined || nothingLeft) {
    const [old] = removed
    const sameKind = text !== undefined && old && !hasColumns(old) ? old.kind : firstKind(db, orderPath)
    const added = newParagraph(kind ?? sameKind, { withId: newId() })
    return {
      // The text comes by itself, so that undo sees what is typed next go on in it.
      docOps: [...removal, insert([added], before), ...insertText(added.id, 0, typed)],
      caret: { paragraphId: added.id, offset: 'end' },
    }
  }
  const target = backwards ? (before ?? behind?.id) : (behind?.id ?? before)
  return { docOps: removal, caret: { paragraphId: target!, offset: target === before ? 'end' : 0 } }
}

const removedBy = (ops: readonly ParagraphOp[]): Paragraph[] =>
  ops.flatMap(([kind, params]) => {
    if (kind === 'remove-paragraphs-after') return params.paragraphs
    return kind === 'merge' ? params.secondParagraph : []
  })

export const events = defineEvents({
  'block-replace': (context, replacement): EffectsMap | undefined => {
    const result = blockReplacement(context, replacement)
    const orderPath = context.db.ui.blockSelection?.orderPath
    if (!result) return undefined
    const okEvent = event('block-replace', { ...replacement, force: true })
    const asked = !replacement.force && askForNumbers(context, removedBy(result.docOps), { okEvent })
    // A word that is about to be composed can't wait for an answer: the question follows with the word.
    if (asked) return replacement.text === '' ? undefined : asked
    return {
      docOps: result.docOps,
      dispatchAfter: [
        ...(replacement.text === '' ? [event('join-next-edit')] : []),
        event('clear-block-selection'),
        event('focus-paragraph', { ...result.caret, orderPath }),
      ],
    }
  },
})
