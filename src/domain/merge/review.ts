import {
  changeGroups,
  diffOrderedIds,
  documentSections,
  type HunkKind,
  markDocumentChanges,
  mergedOrder,
} from '#domain/compare'
import { type Document, documentOrders, mainOrder, type OrderPath, orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { Decisions, type MergeAction, type MergeDecision } from './decisions'
import { runsBehind } from './orders'
import { type MergeUnit, type MergeVersions, mergeUnits, notedParagraphs, withoutLeftovers } from './units'

/** One line of the review: a paragraph, or the place that one had before either draft moved it. */
export interface ReviewRow {
  id: Id
  isFormerPlace?: true
}

/** A part of the document in which the copy changed something. */
export interface ReviewSection {
  /** Also what decisions on it as a whole name. */
  key: string
  orderPath: OrderPath
  /** Whether the copy made it, took it away or changed it. */
  kind: Exclude<HunkKind, 'move'>
  /** The note, stash item or paragraph that it belongs to. */
  ownerId?: Id
  rows: readonly ReviewRow[]
  kinds: ReadonlyMap<Id, HunkKind>
}

/** Everything that a review needs to know and that no decision changes. */
export interface MergeReview {
  versions: MergeVersions
  /** Paragraphs that both drafts changed. */
  conflicts: ReadonlySet<Id>
  units: ReadonlyMap<Id, MergeUnit>
  /** What is decided together although each is merged by itself. */
  noted: ReadonlyMap<Id, readonly Id[]>
  /** The script first; it is there even if nothing changed in it. */
  sections: readonly [script: ReviewSection, ...others: ReviewSection[]]
}

/** Changes of one kind that get one decision. */
export interface Hunk {
  kind: HunkKind
  paragraphIds: readonly [Id, ...Id[]]
  /** The copy's latest change of the first one. */
  changeId?: number
  action?: MergeAction
  /** Nothing was changed since it was decided on. */
  isCurrent: boolean
  isConflict: boolean
}

/** The script with all that either draft has in it, and what was taken out. */
function rowsOf({ base, main, copy, mainChanges, copyChanges }: MergeVersions, orderPath: OrderPath): ReviewRow[] {
  const [before, own, other] = [base, main, copy].map((document) => orderIds({ document }, orderPath))
  const diff = diffOrderedIds(base, copy, orderPath, copyChanges?.moved)
  const merged = mergedOrder(before!, other!, diff)
  const known = new Set(merged)
  // Where the copy moved it, too, it goes there.
  const movedByMain = [...diffOrderedIds(base, main, orderPath, mainChanges?.moved).moved].filter(
    (id) => known.has(id) && !diff.moved.has(id) && !diff.removed.has(id),
  )
  const elsewhere = new Set(movedByMain)
  const added = runsBehind(
    merged.filter((id) => !elsewhere.has(id)),
    new Set([...own!.filter((id) => !known.has(id)), ...movedByMain]),
    own!,
  )
  const moved = runsBehind(
    merged.filter((id) => !diff.moved.has(id)),
    diff.moved,
    before!,
  )
  const behind = (id: Id | undefined) => [
    ...(moved.get(id) ?? []).map((former): ReviewRow => ({ id: former, isFormerPlace: true })),
    ...(added.get(id) ?? []).map((row): ReviewRow => ({ id: row })),
  ]
  const row = (id: Id): ReviewRow => (elsewhere.has(id) ? { id, isFormerPlace: true } : { id })
  return [...behind(undefined), ...merged.flatMap((id) => [row(id), ...behind(id)])]
}

function kindsIn(versions: MergeVersions, orderPath: OrderPath, units: MergeReview['units']): Map<Id, HunkKind> {
  const { base, copy, copyChanges } = versions
  const { moved, movedIn, movedOut, inserted, deleted } = diffOrderedIds(base, copy, orderPath, copyChanges?.moved)
  const kinds = new Map<Id, HunkKind>()
  for (const id of orderIds({ document: copy }, orderPath)) if (units.get(id)?.changedInCopy) kinds.set(id, 'change')
  for (const id of deleted) kinds.set(id, 'remove')
  for (const id of inserted) kinds.set(id, 'insert')
  for (const ids of [moved, movedIn, movedOut]) for (const id of ids) kinds.set(id, 'move')
  return kinds
}

/** Compares the copy with what it was made of, and says what there is to decide. */
export function reviewMerge(drafts: MergeVersions): MergeReview {
  const versions = withoutLeftovers(drafts)
  const { base, copy } = versions
  const units = new Map(mergeUnits(versions).flatMap((unit) => unit.ids.map((id) => [id, unit] as const)))
  const owners = new Map(
    [base, copy].flatMap((document) =>
      documentSections(document).map(({ orderPath, ownerId }) => [keyText(orderPath), ownerId] as const),
    ),
  )
  const hasOrder = (document: Document) => new Set(documentOrders(document).map((path) => keyText(path)))
  const [before, now] = [hasOrder(base), hasOrder(copy)]
  const section = (orderPath: OrderPath): ReviewSection => {
    const key = keyText(orderPath)
    const ownerId = owners.get(key)
    return {
      key,
      orderPath,
      kind: before.has(key) && now.has(key) ? 'change' : now.has(key) ? 'insert' : 'remove',
      ...(ownerId !== undefined && { ownerId }),
      rows: rowsOf(versions, orderPath),
      kinds: kindsIn(versions, orderPath, units),
    }
  }
  const script = keyText(mainOrder)
  const paths = new Map([...documentOrders(base), ...documentOrders(copy)].map((path) => [keyText(path), path]))
  paths.delete(script)
  const others = Array.from(paths.values(), section).filter(({ kinds, kind }) => kinds.size > 0 || kind !== 'change')
  return {
    versions,
    conflicts: new Set([...units.values()].flatMap(({ ids, isConflict }) => (isConflict ? ids : []))),
    units,
    noted: notedParagraphs(versions),
    sections: [section(mainOrder), ...others],
  }
}

/** The changes of a section as they are decided on; a paragraph that both drafts changed stands alone. */
export function sectionHunks(review: MergeReview, section: ReviewSection, list: Iterable<MergeDecision>): Hunk[] {
  const { versions, conflicts } = review
  const decided = new Map([...list].map((decision) => [`${decision.kind} ${decision.target}`, decision]))
  const decisionOn = (id: Id) => decided.get(`${section.kinds.get(id)} ${id}`)
  const latest = (id: Id) => versions.copyChanges?.paragraphChanges?.[id]?.changeId
  const paragraphs = { ...versions.base.paragraphs, ...versions.main.paragraphs, ...versions.copy.paragraphs }
  const order = section.rows.flatMap(({ id, isFormerPlace }) => (isFormerPlace ? [] : [id]))
  const groups = changeGroups(
    { order, paragraphs },
    {
      kindOf: ({ id }) => section.kinds.get(id),
      keyOf: ({ id }) => (conflicts.has(id) ? id : (decisionOn(id)?.action ?? '')),
    },
  )
  return groups.map(({ kind, paragraphIds }): Hunk => {
    const [first] = paragraphIds
    const [action, changeId] = [decisionOn(first)?.action, latest(first)]
    return {
      kind,
      paragraphIds,
      ...(changeId !== undefined && { changeId }),
      ...(action && { action }),
      isCurrent: paragraphIds.every((id) => latest(id) === undefined || latest(id) === decisionOn(id)?.changeId),
      isConflict: conflicts.has(first),
    }
  })
}

/**
 * The decisions that say so of a hunk. Paragraphs between which text went over are decided together, so there may be more
 * of them than the hunk has.
 */
export function decideHunk(review: MergeReview, { paragraphIds, kind }: Hunk, action?: MergeAction): MergeDecision[] {
  const { units, noted, sections, versions } = review
  const withOthers = (id: Id) => [...(units.get(id)?.ids ?? []), ...(noted.get(id) ?? [])]
  const ids = new Set(paragraphIds.flatMap((id) => [id, ...(kind === 'move' ? [] : withOthers(id))]))
  return [...ids].flatMap((target): MergeDecision[] => {
    const own = sections.find(({ kinds }) => kinds.has(target))?.kinds.get(target)
    const changeId = versions.copyChanges?.paragraphChanges?.[target]?.changeId ?? 0
    return own ? [{ target, kind: own, changeId, ...(action && { action }) }] : []
  })
}

/** What was decided on a whole section: the one action of all its hunks, or its own where it has none. */
export function sectionAction(review: MergeReview, section: ReviewSection, decisions: Iterable<MergeDecision>) {
  const list = [...decisions]
  const actions = new Set(sectionHunks(review, section, list).map(({ action }) => action))
  if (actions.size === 0) return new Decisions(list).of(section.key, section.kind)
  const [action] = actions
  return actions.size === 1 && (action === 'keep' || action === 'drop') ? action : undefined
}

/** Decides on all that a section holds, and on itself where the copy made it or took it away. */
export function decideSection(review: MergeReview, section: ReviewSection, action?: MergeAction): MergeDecision[] {
  const hunks = sectionHunks(review, section, [])
  const own: MergeDecision = { target: section.key, kind: section.kind, changeId: 0, ...(action && { action }) }
  return [...hunks.flatMap((hunk) => decideHunk(review, hunk, action)), ...(section.kind === 'change' ? [] : [own])]
}

export interface MergeSummary {
  /** Sections in which something is left to decide, with how much of it both drafts changed and how much they didn't. */
  open: readonly { section: ReviewSection; conflicts: number; others: number }[]
  conflicts: number
  others: number
}

export function mergeSummary(review: MergeReview, decisions: Iterable<MergeDecision>): MergeSummary {
  const list = [...decisions]
  const open = review.sections.flatMap((section) => {
    const undecided = sectionHunks(review, section, list).filter(({ action }) => !action)
    const conflicts = undecided.filter(({ isConflict }) => isConflict).length
    return undecided.length > 0 ? [{ section, conflicts, others: undecided.length - conflicts }] : []
  })
  const sum = (kind: 'conflicts' | 'others') => open.reduce((total, counts) => total + counts[kind], 0)
  return { open, conflicts: sum('conflicts'), others: sum('others') }
}

/** Both drafts with their changes since the copy was made, for one section. */
export function markedDrafts(
  { versions }: MergeReview,
  { orderPath }: ReviewSection,
): { main: Document; copy: Document } {
  const { base, main, copy, mainChanges, copyChanges } = versions
  return {
    main: markDocumentChanges(base, main, { ...mainChanges, orderPath }),
    copy: markDocumentChanges(base, copy, { ...copyChanges, orderPath }),
  }
}
