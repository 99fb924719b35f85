import { type BranchScope, beatSection, type Document, descendantIds, paragraphsOfOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { noteAbout, noteBranch } from '#domain/notes'

/** What somebody who makes a copy wants to have in it. */
export interface BranchCopyOptions {
  parts?: 'all' | 'beat' | 'custom'
  visibleParts?: ReadonlySet<'script' | 'beats'>
  notes?: 'all' | 'custom' | 'none'
  excludedNotes?: ReadonlySet<Id>
  /** Only the first one counts. */
  focusedBeats?: ReadonlySet<Id>
}

function excludedNotes(document: Document, notes: readonly Id[], options: BranchCopyOptions): Set<Id> {
  const { notes: choice = 'all', parts, excludedNotes: excluded = new Set() } = options
  const [beat] = options.focusedBeats ?? []
  if (choice === 'all') return new Set()
  if (choice === 'none') return new Set(notes)
  // What belongs to a note stays or goes with it.
  const state = { document }
  if (parts !== 'beat' || beat === undefined) return new Set([...excluded].flatMap((id) => noteBranch(state, id)))
  const own = new Set(noteBranch(state, noteAbout(state, beat)?.id ?? ''))
  return new Set(notes.filter((id) => !own.has(id)))
}

/** What a copy will hold; nothing for one that holds everything. */
export function branchCopyScope(document: Document, options: BranchCopyOptions = {}): BranchScope | undefined {
  const state = { document }
  const { parts = 'all', visibleParts = new Set(['script', 'beats']), notes: choice = 'all' } = options
  const [focusedBeat] = options.focusedBeats ?? []
  const notes = paragraphsOfOrder(state, ['document', 'notes']).map(({ id }) => id)
  const excluded = excludedNotes(document, notes, options)
  const included = notes.filter((id) => !excluded.has(id))
  const withInner = (ids: Iterable<Id>) => [...ids].flatMap((id) => [id, ...descendantIds(state, id)])

  const section = focusedBeat === undefined ? undefined : beatSection(state, focusedBeat)
  const kept = section && new Set([focusedBeat, ...section.ids, ...withInner(included)])
  const removedParagraphs = new Set(
    kept ? Object.keys(document.paragraphs).filter((id) => !kept.has(id)) : withInner(excluded),
  )
  const scriptVisible = visibleParts.has('script')
  const beatsVisible = visibleParts.has('beats') && !(parts === 'beat' && focusedBeat !== undefined)
  const holdsAll = scriptVisible && beatsVisible && choice !== 'none' && !section && removedParagraphs.size === 0
  if (holdsAll && excluded.size === 0) return undefined
  return {
    scriptVisible,
    beatsVisible,
    shown: true,
    includedNotes: new Set(included),
    excludedNotes: excluded,
    removedParagraphs,
    ...(focusedBeat !== undefined && { focusedBeat }),
    ...(section?.firstId !== undefined && { anchorParagraph: section.firstId }),
  }
}
