import {
  type BranchScope,
  type Document,
  descendantIds,
  documentWithout,
  footnoteIdsOf,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, type LayoutFormat, pageLabel, paginate, paperLines } from '#domain/layout'
import { noteAbout, noteBranch, notesOrder } from '#domain/notes'
import { beatSection } from '#domain/outline'

/** What somebody who makes a copy wants to have in it. */
export interface BranchCopyOptions {
  parts?: 'all' | 'beat' | 'custom'
  visibleParts?: ReadonlySet<'script' | 'beats'>
  notes?: 'all' | 'custom' | 'none'
  excludedNotes?: ReadonlySet<Id>
  /** Only the first one counts. */
  focusedBeats?: ReadonlySet<Id>
}

type NoteChoice = Pick<BranchScope, 'focusedBeat' | 'includedNotes' | 'excludedNotes'>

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

const withInner = (document: Document, ids: Iterable<Id>) =>
  [...ids].flatMap((id) => [id, ...descendantIds({ document }, id)])

/** Lines of the script with their other wordings, and the footnotes of all of them. */
function withTheirs(document: Document, ids: readonly Id[]): Id[] {
  const paragraphs = (ids: readonly Id[]) => paragraphsOfOrder({ document }, undefined, ids)
  const lines = paragraphs(ids)
  const texts = [...lines, ...paragraphs(lines.flatMap(({ alts = [] }) => alts))]
  return [...texts.map(({ id }) => id), ...texts.flatMap(footnoteIdsOf)]
}

/** What a copy doesn't hold: all but a beat with its part of the script and some notes, or nothing but the other notes. */
function removedBy(document: Document, { focusedBeat, includedNotes, excludedNotes }: NoteChoice) {
  const section = focusedBeat === undefined ? undefined : beatSection({ document }, focusedBeat)
  const kept =
    section && new Set([focusedBeat, ...withTheirs(document, section.ids), ...withInner(document, includedNotes)])
  const removed = kept
    ? Object.keys(document.paragraphs).filter((id) => !kept.has(id))
    : withInner(document, excludedNotes)
  return {
    removedParagraphs: new Set(removed),
    ...(section?.firstId !== undefined && { anchorParagraph: section.firstId }),
  }
}

/** What a copy will hold; nothing for one that holds everything. */
export function branchCopyScope(document: Document, options: BranchCopyOptions = {}): BranchScope | undefined {
  const { parts = 'all', visibleParts = new Set(['script', 'beats']), notes: choice = 'all' } = options
  const [focusedBeat] = options.focusedBeats ?? []
  const notes = paragraphsOfOrder({ document }, notesOrder).map(({ id }) => id)
  const excluded = excludedNotes(document, notes, options)
  const chosen = {
    includedNotes: new Set(notes.filter((id) => !excluded.has(id))),
    excludedNotes: excluded,
    ...(focusedBeat !== undefined && { focusedBeat }),
  }
  const scriptVisible = visibleParts.has('script')
  const beatsVisible = visibleParts.has('beats') && !(parts === 'beat' && focusedBeat !== undefined)
  const holdsAll = scriptVisible && beatsVisible && choice !== 'none' && focusedBeat === undefined
  if (holdsAll && excluded.size === 0) return undefined
  return { scriptVisible, beatsVisible, shown: true, ...chosen, ...removedBy(document, chosen) }
}

/**
 * The same choice for another version of the document than the one that it was made on: what only this one has is left
 * out with the rest, unless all notes were wanted.
 */
export function scopeIn(document: Document, scope: BranchScope): BranchScope {
  const { includedNotes, excludedNotes, anchorParagraph: _elsewhere, ...same } = scope
  const notes = paragraphsOfOrder({ document }, notesOrder).map(({ id }) => id)
  const wantsAll = excludedNotes.size === 0 && includedNotes.size > 0
  const isIn = (id: Id) => wantsAll || includedNotes.has(id)
  const chosen = {
    ...same,
    includedNotes: new Set(notes.filter(isIn)),
    excludedNotes: new Set(notes.filter((id) => !isIn(id))),
  }
  return { ...chosen, ...removedBy(document, chosen) }
}

/** A part of a script whose pages are locked: they have the numbers that they have there, beginning with its first one. */
function onItsPages(part: Document, { pageLock }: Document, analysis: DocumentAnalysis): Document {
  const [first = ''] = part.order
  const page = analysis.paragraphs.get(first)?.page ?? 0
  if (!pageLock?.lockCount || page === 0) return part
  const lockedPage = pageLabel(analysis, page).split('-').at(-1)!
  const paragraphs = { ...part.paragraphs, [first]: { ...part.paragraphs[first]!, lockedPage } }
  const pages = part.order.flatMap((id) => paragraphs[id]?.lockedPage ?? [])
  return { ...part, paragraphs, pageLock: { ...pageLock, pages } }
}

/** A document cut down to a scope. Scenes that can't be read in it are as long as they are. */
export function scopedCopy(whole: Document, scope: BranchScope, format: LayoutFormat): Document {
  const analysis = paginate(whole, format)
  const copy = onItsPages(documentWithout(whole, scope), whole, analysis)
  if (scope.scriptVisible) return copy
  const taken = new Map(paperLines(analysis).map((lines, index) => [whole.order[index]!, lines]))
  const blank = copy.order.map((id): [Id, Paragraph] => {
    const { length } = analysis.paragraphs.get(id)?.lines ?? []
    const content = { text: '\n'.repeat(Math.max(0, length - 1)) }
    return [id, { ...copy.paragraphs[id]!, content, paperLines: taken.get(id) }]
  })
  return { ...copy, paragraphs: { ...copy.paragraphs, ...Object.fromEntries(blank) } }
}
