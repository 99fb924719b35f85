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

/** The document cut down to a branch copy's scope. */
export function documentWithout(document: Document, scope: BranchScope): Document {
  const { scriptVisible, beatsVisible, excludedNotes, removedParagraphs } = scope
  const removes = excludedNotes.size > 0 || removedParagraphs.size > 0
  const { stash, ...rest } = document
  return {
    ...rest,
    ...(stash && scriptVisible && beatsVisible && !removes && { stash }),
    ...(removes && {
      paragraphs: Object.fromEntries(Object.entries(document.paragraphs).filter(([id]) => !removedParagraphs.has(id))),
      order: document.order.filter((id) => !removedParagraphs.has(id)),
    }),
    ...(removes && document.notes && { notes: document.notes.filter((id) => !excludedNotes.has(id)) }),
    ...(!beatsVisible && document.outline && { outline: { ...document.outline, beats: [] } }),
  }
}
