import { alternatesIn } from '#domain/assistant'
import { markRevisions } from '#domain/compare'
import {
  type Attributes,
  type Document,
  deleteRange,
  orderIds,
  type Paragraph,
  type RichText,
  richText,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { PdfRequest } from './request'

function withoutDeleted(text: RichText): RichText {
  const deleted = text.ranges?.filter(({ attrs }) => attrs.del) ?? []
  return deleted.reduceRight(
    (kept, { start, end }) => deleteRange(kept, { pos: start, delete: kept.text.slice(start, end) }),
    text,
  )
}

const unmarked: Attributes = { ins: undefined, del: undefined, 'del-revision': undefined, 'revised-mark': undefined }
const withoutRevision: Attributes = { ...unmarked, 'ins-revision': undefined }

const withoutMarks = (text: RichText, marks: Attributes): RichText =>
  richText(
    text.text,
    text.ranges?.map(({ start, end, attrs }) => ({ start, end, attrs: { ...attrs, ...marks } })),
  )

function changeTexts(paragraph: Paragraph, change: (text: RichText) => RichText): Paragraph {
  const changed: Paragraph = { ...paragraph }
  for (const field of richtextKeys(paragraph)) {
    const text = richTextOf(paragraph, field)
    if (text?.ranges) changed[field] = change(text)
  }
  return changed
}

interface Hidden {
  deletions?: boolean
  /** All that tells a change from old text. */
  marks?: boolean
  /** Pages still know in which revision they changed. */
  keepRevisions?: boolean
}

/** The document without what was deleted, or without any trace of its changes. */
export function hideChanges(document: Document, { deletions, marks, keepRevisions }: Hidden): Document {
  if (!deletions && !marks) return document
  const shown = (paragraph: Paragraph): Paragraph | undefined => {
    if (deletions && paragraph.del) return undefined
    const texts = changeTexts(paragraph, (text) => {
      const kept = deletions ? withoutDeleted(text) : text
      return marks ? withoutMarks(kept, keepRevisions ? unmarked : withoutRevision) : kept
    })
    if (!marks) return texts
    const { ins, del, delRevision, moved, changed, deletionFollows, ...own } = texts
    if (keepRevisions) return own
    const { insRevision, changeRevision, ...rest } = own
    return rest
  }
  const paragraphs = [...document.order, ...(document.footnotes ?? [])].flatMap((id) => {
    const paragraph = document.paragraphs[id]
    return (paragraph && shown(paragraph)) ?? []
  })
  return { ...document, paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])) }
}

/** With the changes since the earlier version, each with its revision. What was deleted since then isn't printed. */
function withChanges({ document, baseDocument, revision, revisions = [], changeOwners, options }: PdfRequest) {
  if (!baseDocument) return document
  const steps = [
    ...revisions.map(({ color, ...step }) => ({ ...step, revision: color })),
    { document, revision: revision?.color, isUnmarked: revision?.isUnmarked },
  ]
  const owner = options.colorMode === 'by-blue' ? 'blue' : true
  return markRevisions(baseDocument, steps, { orderPath: options.order, owner, paragraphChanges: changeOwners })
}

/** Every paragraph with its other wordings right behind it. */
const withAlternates = (ids: readonly Id[], { paragraphs }: Document): Id[] =>
  ids.flatMap((id) => [id, ...(paragraphs[id] ? alternatesIn({ paragraphs }, paragraphs[id]) : [])])

/** What of the document is printed, with all marks: another order than the script's, or only what was selected. */
export function markedDocument(request: PdfRequest): Document {
  const { order: path, area, paragraphIds, withAlts } = request.options
  const document = withChanges(request)
  const own = area === 'selection' && paragraphIds ? paragraphIds : orderIds({ document }, path)
  const ids = withAlts ? withAlternates(own, document) : own
  const order = ids === document.order ? ids : ids.filter((id) => document.paragraphs[id])
  return { ...document, order }
}

/** The same with the marks that were asked for. */
export function printedDocument(request: PdfRequest, document: Document = markedDocument(request)): Document {
  const { hideDeletions: deletions, hideChanges: marks } = request.options
  return hideChanges(document, { deletions, marks, keepRevisions: true })
}
