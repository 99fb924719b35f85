import {
  type Attributes,
  type Document,
  emptyRichText,
  mainOrder,
  mapTexts,
  type OrderPath,
  type Paragraph,
  type RichText,
  richTextOf,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { applyTextOps, contentDiffOps, type RetainTextOp } from '#domain/operations'
import { updateAt, valueAt } from '#domain/paths'
import { cutAlike } from './cut-alike'
import { followerOf, goneBehind, missesNext, standsIn } from './followers'
import { hasOtherText, type MarkOptions, markDocumentChanges } from './mark-document'
import { movedWithin } from './ordered-ids'

/** A version of a document, and the revision in which it was written. */
export interface RevisionStep {
  document: Document
  revision?: string
  /** The changes of this revision aren't asked for. */
  isUnmarked?: boolean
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
  return {
    ...carried,
    ...mapTexts(newer, (text, field) => carryTextMarks(richTextOf(older, field) ?? emptyRichText, text)),
  }
}

/** The last revision in which a paragraph changed, also where only something was taken out. */
function withChangeRevision(paragraph: Paragraph, revision: string | undefined): Paragraph {
  const { ins, changed, deletionFollows, moved } = paragraph
  return revision && (ins || changed || deletionFollows || moved)
    ? { ...paragraph, changeRevision: revision }
    : paragraph
}

/** Paragraphs that stood before a page that is locked since then and are behind it now, or the other way round. */
function movedOverPages(older: Document, newer: Document): Set<Id> {
  const startsBoth = (id: Id) => {
    const { lockedPage } = newer.paragraphs[id] ?? {}
    return lockedPage !== undefined && older.paragraphs[id]?.lockedPage === lockedPage
  }
  const pagesIn = (order: readonly Id[]) => {
    let page = 0
    return new Map(order.map((id) => [id, startsBoth(id) ? ++page : page]))
  }
  const [before, now] = [pagesIn(older.order), pagesIn(newer.order)]
  return new Set(newer.order.filter((id) => before.has(id) && before.get(id) !== now.get(id)))
}

/**
 * The older version with whatever has moved since under other ids: for a reader of revised pages that was taken out at
 * one place and is new at another.
 */
function withoutMoved(older: Document, newer: Document, orderPath: OrderPath = mainOrder): Document {
  const idsIn = (document: Document) => (valueAt({ document }, orderPath) as readonly Id[] | undefined) ?? []
  const moved = movedWithin(idsIn(older), idsIn(newer), movedOverPages(older, newer))
  if (moved.size === 0) return older
  const idBefore = (id: Id) => (moved.has(id) ? `${id} before` : id)
  const paragraphs = Object.values(older.paragraphs).map((paragraph): [Id, Paragraph] => {
    const id = idBefore(paragraph.id)
    return [id, id === paragraph.id ? paragraph : { ...paragraph, id }]
  })
  const document = { ...older, paragraphs: Object.fromEntries(paragraphs) }
  return updateAt({ document }, orderPath, () => idsIn(older).map(idBefore)).document
}

/** A blank at the end of a paragraph is nothing that a reader of revised pages could find. */
function withBlanksOf(older: Document, newer: Document): Document {
  const paragraphs = Object.values(older.paragraphs).map((paragraph): [Id, Paragraph] => {
    const now = newer.paragraphs[paragraph.id]
    const withBlanks = (text: RichText, field: string) => {
      const written = now && richTextOf(now, field)
      return written && written.text !== text.text && written.text.trimEnd() === text.text.trimEnd() ? written : text
    }
    const isSame = !now || now === paragraph || !hasOtherText(paragraph, now)
    return [paragraph.id, isSame ? paragraph : mapTexts(paragraph, withBlanks)]
  })
  return { ...older, paragraphs: Object.fromEntries(paragraphs) }
}

/** A paragraph of a version, with the page that begins there as long as pages are locked. */
const inVersion = ({ pageLock, paragraphs }: Document, id: Id | undefined): Paragraph | undefined => {
  const paragraph = paragraphs[id ?? '']
  return paragraph && !pageLock?.lockCount ? { ...paragraph, lockedPage: undefined } : paragraph
}

/** Where the rest of a page is gone, the line before it has a mark, or the first one of the next page. */
function markedWhereMissing(marked: Document, older: Document): Document {
  const paragraphs = { ...marked.paragraphs }
  marked.order.forEach((id, index) => {
    const { deletionFollows, ...paragraph } = paragraphs[id] ?? { id, kind: '' }
    const [before, now] = [followerOf(older, id), marked.order[index + 1]]
    if (before === undefined || before === now) return
    const isMissed = missesNext(inVersion(older, before), inVersion(marked, now), !!paragraphs[now ?? '']?.ins)
    if (isMissed !== !!deletionFollows) paragraphs[id] = isMissed ? { ...paragraph, deletionFollows: true } : paragraph
    if (!goneBehind(older, id, (other) => standsIn(marked.order, other)).some(({ lockedPage }) => lockedPage)) return
    const next = marked.order.find((other, at) => at > index && !paragraphs[other]?.ins)
    if (inVersion(marked, next)?.lockedPage !== undefined) paragraphs[next!] = { ...paragraphs[next!]!, changed: true }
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
    const older = isUnmarked
      ? before
      : withBlanksOf(withoutMoved(cutAlike(before, document), document, options.orderPath), document)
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
