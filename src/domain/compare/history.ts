import type { Id } from '#domain/ids'
import type { ChangeSet } from './documents'
import type { EditHistorySummary } from './edit-history'

/** What happened to a paragraph; where several things did, the one that people look for first. */
export type HunkKind = 'insert' | 'remove' | 'change' | 'move'

export function changeKindOf(id: Id, changes: Pick<ChangeSet, 'added' | 'removed' | 'moved'>): HunkKind {
  if (changes.added.has(id)) return 'insert'
  if (changes.removed.has(id)) return 'remove'
  return changes.moved.has(id) ? 'move' : 'change'
}

/** Every paragraph of which a change is known, with its kind. */
export function paragraphChangePairs(changes: ChangeSet): Map<Id, HunkKind> {
  const { added, removed, moved, contentChanged, changedFieldTexts } = changes
  const ids = [...contentChanged, ...Object.keys(changedFieldTexts), ...added, ...removed, ...moved]
  return new Map(ids.map((id) => [id, changeKindOf(id, changes)]))
}

export interface ParagraphChange {
  changeId: number
  kind: HunkKind
  /** The account that made it, where it is known. */
  owner?: string
  revision?: string
}

/** Who stands behind changes that are marked with this account or this revision. */
export interface ChangeSource {
  owner?: Id
  description?: string
  time: number
  revision?: string
}

/** The changes of several versions folded into one, to mark a document by. */
export interface HistoryChanges extends ChangeSet {
  paragraphChanges: Readonly<Record<Id, ParagraphChange>>
  trackingInfo: {
    /** Newest last. */
    authors: readonly Id[]
    revisionColors: readonly string[]
    /** By account and by revision. */
    sources: Readonly<Record<string, ChangeSource>>
  }
}

/** A stored version, as far as its changes are concerned. */
export interface HistoryStep {
  changeId: number
  createdAt: number
  description?: string | undefined
  revisionColor?: string | undefined
  summary: Pick<EditHistorySummary, 'authors' | 'changes'>
}

const addAll = <T>(target: Set<T>, values: Iterable<T> = []) => {
  for (const value of values) target.add(value)
}

function addFields(target: Record<Id, Set<string>>, fields: ChangeSet['changedFields'] = {}): void {
  for (const [id, names] of Object.entries(fields)) {
    target[id] ??= new Set()
    addAll(target[id], names)
  }
}

/** What changed in all of these versions, given newest first. The latest change of a paragraph names it. */
export function accumulateHistoryChanges(steps: readonly HistoryStep[]): HistoryChanges {
  const [added, removed, moved, contentChanged] = [new Set<Id>(), new Set<Id>(), new Set<Id>(), new Set<Id>()]
  const changedSections = new Set<string>()
  const changedFields: Record<Id, Set<string>> = {}
  const changedFieldTexts: Record<Id, Set<string>> = {}
  const paragraphChanges: Record<Id, ParagraphChange> = {}
  const authors: Id[] = []
  const revisionColors: string[] = []
  const sources: Record<string, ChangeSource> = {}
  for (const { changeId, createdAt, description, revisionColor, summary } of steps) {
    const { changes } = summary
    const source = { time: createdAt, ...(description && { description }) }
    for (const author of summary.authors) {
      if (!authors.includes(author)) authors.unshift(author)
      sources[author] ??= { ...source, owner: author }
    }
    if (revisionColor) {
      if (!revisionColors.includes(revisionColor)) revisionColors.unshift(revisionColor)
      sources[revisionColor] ??= { ...source, revision: revisionColor }
    }
    if (!changes) continue
    for (const [id, kind] of paragraphChangePairs(changes)) {
      const owner = changes.authors[id]
      paragraphChanges[id] ??= {
        changeId,
        kind,
        ...(owner && { owner }),
        ...(revisionColor && { revision: revisionColor }),
      }
    }
    for (const id of changes.removed)
      if (added.delete(id)) moved.add(id)
      else removed.add(id)
    for (const id of changes.added) if (!removed.delete(id)) added.add(id)
    addAll(moved, changes.moved)
    addAll(contentChanged, changes.contentChanged)
    addAll(changedSections, changes.changedSections)
    addFields(changedFields, changes.changedFields)
    addFields(changedFieldTexts, changes.changedFieldTexts)
  }
  return {
    ...{ added, removed, moved, contentChanged, changedFields, changedFieldTexts, changedSections },
    paragraphChanges,
    trackingInfo: { authors, revisionColors, sources },
  }
}
