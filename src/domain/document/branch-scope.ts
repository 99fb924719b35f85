import type { Id } from '#domain/ids'
import type { Document } from './types'

/** What of a document a branch copy holds; none for a copy that holds everything. */
export interface BranchScope {
  scriptVisible: boolean
  beatsVisible: boolean
  shown: boolean
  includedNotes: ReadonlySet<Id>
  excludedNotes: ReadonlySet<Id>
  removedParagraphs: ReadonlySet<Id>
  focusedBeat?: Id
  /** First paragraph of the focused beat's section of the script. */
  anchorParagraph?: Id
}

/** The document cut down to a branch copy's scope. No list names what isn't there any more. */
export function documentWithout(document: Document, scope: BranchScope): Document {
  const { scriptVisible, beatsVisible, excludedNotes, removedParagraphs } = scope
  const removes = excludedNotes.size > 0 || removedParagraphs.size > 0
  const { stash, outline, ...rest } = document
  const left = (ids: readonly Id[] = []) => ids.filter((id) => !removedParagraphs.has(id))
  const lists = (record: object) =>
    Object.fromEntries(Object.entries(record).map(([list, ids]) => [list, left(ids as readonly Id[])]))
  return {
    ...rest,
    ...(stash && scriptVisible && beatsVisible && !removes && { stash }),
    ...(removes && {
      paragraphs: Object.fromEntries(Object.entries(document.paragraphs).filter(([id]) => !removedParagraphs.has(id))),
      order: left(document.order),
    }),
    ...(removes && document.notes && { notes: left(document.notes).filter((id) => !excludedNotes.has(id)) }),
    ...(removes && document.footnotes && { footnotes: left(document.footnotes) }),
    ...(removes && document.production && { production: lists(document.production) }),
    ...(outline && { outline: { ...(removes ? lists(outline) : outline), ...(!beatsVisible && { beats: [] }) } }),
  }
}
