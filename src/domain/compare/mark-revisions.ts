import {
  type Attributes,
  type Document,
  emptyRichText,
  mainOrder,
  type OrderPath,
  type Paragraph,
  type RichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { applyTextOps, contentDiffOps, type RetainTextOp } from '#domain/operations'
import { longestGrowth } from '#domain/operations/longest-growth'
import { updateAt, valueAt } from '#domain/paths'
import { goneBehind } from './followers'
import { type MarkOptions, markDocumentChanges } from './mark-document'

/** A version of a document, and the revision in which it was written. */
export interface RevisionStep {
  document: Document
  revision?: string | undefined
  /** The changes of this revision aren't asked for. */
  isUnmarked?: boolean | undefined
}

const marksOf = ({ ins, 'ins-revision': revision }: Attributes): Attributes => ({
  ins,
  ...(revision && { 'ins-revision': revision }),
})

/** Marks on text that an older version has, for as much of it as the newer one kept. */
function carryTextMarks(older: RichText, newer: RichText): RichText {
  if (!older.ranges?.some(({ attrs }) => attrs.ins)) return newer
  const kept = applyTextOps(older, contentDiffOps({ text: older.text }, { text: newer.text }))
  const marks = (kept.ranges ?? []).flatMap(({ start, end, attrs }): RetainTextOp[] =>
    attrs.ins ? [{ pos: start, retain: end - start, attrs: marksOf(attrs) }] : [],
  )
  return applyTextOps(newer, marks)
}

const flags = ['ins', 'insRevision', 'moved', 'changed', 'deletionFollows', 'changeRevision'] as const

function carryMarks(older: Paragraph | undefined, newer: Paragraph): Paragraph {
  if (!older || !flags.some((flag) => older[flag])) return newer
  const carried = Object.fromEntries(flags.flatMap((flag) => (older[flag] ? [[flag, older[flag]]] : [])))
  const { content } = newer
  return {
    ...carried,
    ...newer,
    ...(content && { content: carryTextMarks(older.content ?? emptyRichText, content) }),
  }
}

/** The last revision in which a paragraph changed, also where only something was taken out. */
function withChangeRevision(paragraph: Paragraph, revision: string | undefined): Paragraph {
  const { ins, changed, deletionFollows, moved } = paragraph
  return revision && (ins || changed || deletionFollows || moved)
    ? { ...paragraph, changeRevision: revision }
    : paragraph
}

/**
 * The older version with whatever has moved since under other ids: for a reader of revised pages that was taken out at
 * one place and is new at another.
 */
function withoutMoved(older: Document, newer: Document, orderPath: OrderPath = mainOrder): Document {
  const idsIn = (document: Document) => (valueAt({ document }, orderPath) as readonly Id[] | undefined) ?? []
  const places = new Map(idsIn(older).map((id, place) => [id, place]))
  const both = idsIn(newer).filter((id) => places.has(id))
  const row = longestGrowth(both.map((id) => places.get(id)!))
  if (row.size === both.length) return older
  const left = new Map(both.filter((_id, place) => !row.has(place)).map((id) => [id, `${id} before`]))
  const paragraphs = Object.values(older.paragraphs).map((paragraph): [Id, Paragraph] => {
    const id = left.get(paragraph.id) ?? paragraph.id
    return [id, id === paragraph.id ? paragraph : { ...paragraph, id }]
  })
  const document = { ...older, paragraphs: Object.fromEntries(paragraphs) }
  return updateAt({ document }, orderPath, () => idsIn(older).map((id) => left.get(id) ?? id)).document
}

/** A blank at the end of a paragraph is nothing that a reader of revised pages could find. */
function withBlanksOf(older: Document, newer: Document): Document {
  const paragraphs = Object.values(older.paragraphs).map((paragraph): [Id, Paragraph] => {
    const content = newer.paragraphs[paragraph.id]?.content
    const [before, now] = [paragraph.content?.text, content?.text]
    const isSame = before === undefined || now === undefined || before === now || before.trimEnd() !== now.trimEnd()
    return [paragraph.id, isSame ? paragraph : { ...paragraph, content: content! }]
  })
  return { ...older, paragraphs: Object.fromEntries(paragraphs) }
}

/**
 * Where something was taken out, the line before it has a mark, unless there is something new in its place. What is
 * missing at the top of a locked page is marked there, not at the foot of the page before.
 */
function markedWhereMissing(marked: Document, older: Document): Document {
  const paragraphs = { ...marked.paragraphs }
  const isThere = new Set(marked.order)
  marked.order.forEach((id, index) => {
    const { deletionFollows, ...paragraph } = paragraphs[id] ?? { id, kind: '' }
    if (!deletionFollows) return
    const gone = goneBehind(older, id, (other) => isThere.has(other))
    const next = marked.order.find((other, at) => at > index && !paragraphs[other]?.ins)
    const isNextPage = marked.pageLock?.lockCount && next !== undefined && paragraphs[next]?.lockedPage
    const reachesNext = isNextPage && gone.some(({ lockedPage }) => lockedPage)
    if (reachesNext) paragraphs[next] = { ...paragraphs[next]!, changed: true }
    const isReplaced = paragraphs[marked.order[index + 1] ?? '']?.ins
    if (isReplaced || (reachesNext && gone[0]!.lockedPage)) paragraphs[id] = paragraph
  })
  return { ...marked, paragraphs }
}

/**
 * The last of several versions, in which every change since the first is marked with the revision that made it. What was
 * deleted doesn't come back.
 */
export function markRevisions(
  first: Document,
  steps: readonly RevisionStep[],
  options: Pick<MarkOptions, 'orderPath' | 'owner' | 'paragraphChanges'> = {},
): Document {
  let before = first
  let marked = first
  for (const { document, revision, isUnmarked } of steps) {
    const marks = { ...options, revision, noDeletions: true, dropDeletedHeadings: true }
    const older = isUnmarked ? before : withBlanksOf(withoutMoved(before, document, options.orderPath), document)
    const next = isUnmarked ? document : markedWhereMissing(markDocumentChanges(older, document, marks), older)
    const entries = Object.values(next.paragraphs).map((paragraph): [Id, Paragraph] => {
      const own = paragraph === document.paragraphs[paragraph.id] ? paragraph : withChangeRevision(paragraph, revision)
      return [paragraph.id, carryMarks(marked.paragraphs[paragraph.id], own)]
    })
    marked = { ...next, paragraphs: Object.fromEntries(entries) }
    before = document
  }
  return marked
}
