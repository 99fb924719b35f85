import { type HistoryChanges, hasOtherText, type Joint } from '#domain/compare'
import { childOrder, type Document, footnoteIdsOf, type Paragraph, richTextOf, richtextKeys } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { withLiveCitations } from '#domain/notes'
import { keyText } from '#domain/paths'
import type { Decisions, MergeAction, MergeResolution } from './decisions'
import { ordersOf, reachableIn } from './orders'
import { sameWords } from './tagged-words'

/** The copy as it was made, and both drafts as they are now. */
export interface MergeVersions {
  base: Document
  main: Document
  copy: Document
  /** What is recorded of the way from the copy's beginning to each of them. */
  mainChanges?: DraftChanges
  copyChanges?: DraftChanges
}

type DraftChanges = Pick<HistoryChanges, 'joints' | 'moved'> & Partial<Pick<HistoryChanges, 'paragraphChanges'>>

const jointsOf = ({ mainChanges, copyChanges }: MergeVersions): Joint[] => [
  ...(mainChanges?.joints ?? []),
  ...(copyChanges?.joints ?? []),
]

/** All three with citations that are worked out: some may not have been opened since these are. */
const withCitationsAlike = ({ base, main, copy, ...changes }: MergeVersions): MergeVersions => ({
  ...changes,
  base: withLiveCitations(base),
  main: withLiveCitations(main),
  copy: withLiveCitations(copy),
})

/**
 * The drafts without paragraphs that stand in no list any more though they did: what a container held may be left behind
 * when that is taken out. What a copy never showed, such as the stash of a copy of one part, is not among them.
 */
export function withoutLeftovers(drafts: MergeVersions): MergeVersions {
  const versions = withCitationsAlike(drafts)
  const listedIn = (document: Document) => reachableIn(ordersOf(document))
  const before = listedIn(versions.base)
  const cut = new Set(jointsOf(versions).flat())
  const clean = (document: Document): Document => {
    const listed = listedIn(document)
    const isCutOff = (id: Id) => cut.has(id) && !(id in versions.base.paragraphs)
    const left = Object.keys(document.paragraphs).filter((id) => !listed.has(id) && (before.has(id) || isCutOff(id)))
    if (left.length === 0) return document
    const paragraphs: Record<Id, Paragraph> = { ...document.paragraphs }
    for (const id of left) delete paragraphs[id]
    return { ...document, paragraphs }
  }
  return { ...versions, main: clean(versions.main), copy: clean(versions.copy) }
}

/** A copy without the script has its lines without a word: whoever reviews it reads what the main draft says there. */
export function withScriptOfMain(versions: MergeVersions): MergeVersions {
  const { main } = versions
  const filled = (document: Document): Document => {
    const lines = document.order.flatMap((id): [Id, Paragraph][] => {
      const [own, whole] = [document.paragraphs[id], main.paragraphs[id]]
      if (!own || !whole) return []
      const { beatId: _beat, beatHeading: _waits, ...line } = whole
      const { beatId, beatHeading } = own
      return [[id, { ...line, ...(beatId !== undefined && { beatId }), ...(beatHeading && { beatHeading }) }]]
    })
    return { ...document, paragraphs: { ...document.paragraphs, ...Object.fromEntries(lines) } }
  }
  return { ...versions, base: filled(versions.base), copy: filled(versions.copy) }
}

/**
 * Paragraphs of which all or none come from the copy: mostly one alone. Where one was cut in two or two were joined, the
 * same text stands in different paragraphs of the drafts, and to decide on each would double it or lose it.
 */
export interface MergeUnit {
  ids: readonly Id[]
  changedInCopy: boolean
  /** Both drafts changed it, and not in the same way. */
  isConflict: boolean
}

const sameTexts = (a: Paragraph, b: Paragraph) =>
  richtextKeys(b).every((field) => sameWords(richTextOf(a, field), richTextOf(b, field)))

/** Whether a paragraph came, went or has other texts or formats. */
const isChanged = (a: Paragraph | undefined, b: Paragraph | undefined): boolean =>
  a !== b && (!a || !b || a.kind !== b.kind || hasOtherText(a, b) || !sameTexts(a, b))

/** What stands beside the text, and is merged by itself. */
const isMarkedOtherwise = (a: Paragraph | undefined, b: Paragraph | undefined): boolean =>
  a?.checked !== b?.checked || a?.listLevel !== b?.listLevel || !equal(a?.source, b?.source)

function joined(ids: ReadonlySet<Id>, joints: readonly Joint[]): Id[][] {
  const leaders = new Map<Id, Id>()
  const leaderOf = (id: Id): Id => {
    let leader = id
    for (let next = leaders.get(leader); next !== undefined; next = leaders.get(leader)) leader = next
    return leader
  }
  for (const [a, b] of joints) {
    const [first, second] = [leaderOf(a), leaderOf(b)]
    if (first !== second) leaders.set(second, first)
  }
  const groups = new Map<Id, Id[]>()
  for (const id of ids) {
    const leader = leaderOf(id)
    if (!groups.get(leader)?.push(id)) groups.set(leader, [id])
  }
  return [...groups.values()]
}

/** Everything that either draft has, in units. */
export function mergeUnits(versions: MergeVersions): MergeUnit[] {
  const { base, main, copy } = versions
  const all = new Set([
    ...Object.keys(main.paragraphs),
    ...Object.keys(copy.paragraphs),
    ...Object.keys(base.paragraphs),
  ])
  return joined(all, jointsOf(versions)).map((ids): MergeUnit => {
    const differs = (a: Document, b: Document) => ids.some((id) => isChanged(a.paragraphs[id], b.paragraphs[id]))
    const hasOtherTexts = differs(base, copy)
    const hasOtherSigns = ids.some((id) => isMarkedOtherwise(base.paragraphs[id], copy.paragraphs[id]))
    return {
      ids,
      changedInCopy: hasOtherTexts || hasOtherSigns,
      isConflict: hasOtherTexts && differs(base, main) && differs(main, copy),
    }
  })
}

/** A paragraph with the footnotes that came to it or left it in the copy: whoever decides on one decides on all. */
export function notedParagraphs({ base, copy }: MergeVersions): ReadonlyMap<Id, readonly Id[]> {
  const groups = new Map<Id, readonly Id[]>()
  const notesIn = ({ paragraphs }: Document, id: Id) => (paragraphs[id] ? footnoteIdsOf(paragraphs[id]) : [])
  for (const id of new Set([...base.order, ...copy.order])) {
    const notes = [...notesIn(base, id), ...notesIn(copy, id)].filter(
      (note) => note in base.paragraphs !== note in copy.paragraphs,
    )
    if (notes.length > 0) for (const member of [id, ...notes]) groups.set(member, [id, ...notes])
  }
  return groups
}

/**
 * What was decided on a unit: on the paragraph that both drafts have, if on that, else on another one of it, else on what
 * it holds.
 */
export function actionOf(
  { ids, isConflict }: MergeUnit,
  { main, copy }: MergeVersions,
  decisions: Decisions,
  { conflict, other }: MergeResolution,
): MergeAction {
  const inBoth = ids.filter((id) => id in main.paragraphs && id in copy.paragraphs)
  for (const id of [...inBoth, ...ids]) {
    const action = decisions.ofAny(id, ['change', 'insert', 'remove', 'move'])
    if (action) return action
  }
  for (const id of ids) {
    const action = decisions.ofAny(keyText(childOrder(id)), ['insert', 'remove'])
    if (action) return action
  }
  return isConflict ? conflict : other
}
