import type { Id } from '#domain/ids'
import type { ChangeSet, Joint, RecordedChanges } from './recorded-changes'

/** What happened to a paragraph; where several things did, the one that people look for first. */
export type HunkKind = 'insert' | 'remove' | 'change' | 'move'

function changeKindOf(id: Id, changes: Pick<ChangeSet, 'added' | 'removed' | 'moved'>): HunkKind {
  if (changes.added.has(id)) return 'insert'
  if (changes.removed.has(id)) return 'remove'
  return changes.moved.has(id) ? 'move' : 'change'
}

/** Every paragraph of which a change is known, with its kind. */
function paragraphChangePairs(changes: ChangeSet): Map<Id, HunkKind> {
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
  joints: readonly Joint[]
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
  description?: string
  revisionColor?: string
  changes: RecordedChanges
}

function changesOfStep({ changeId, createdAt, description, revisionColor, changes }: HistoryStep): HistoryChanges {
  const authors = [...new Set(Object.values(changes.authors))]
  const source = { time: createdAt, ...(description && { description }) }
  const revision = revisionColor && { revision: revisionColor }
  const paragraphChanges = Array.from(paragraphChangePairs(changes), ([id, kind]): [Id, ParagraphChange] => {
    const owner = changes.authors[id]
    return [id, { changeId, kind, ...(owner && { owner }), ...revision }]
  })
  return {
    ...changes,
    paragraphChanges: Object.fromEntries(paragraphChanges),
    trackingInfo: {
      authors,
      revisionColors: revisionColor ? [revisionColor] : [],
      sources: {
        ...Object.fromEntries(authors.map((owner) => [owner, { ...source, owner }])),
        ...(revisionColor && { [revisionColor]: { ...source, ...revision } }),
      },
    },
  }
}

function addFields(target: Record<Id, Set<string>>, fields: ChangeSet['changedFields']): void {
  for (const [id, names] of Object.entries(fields)) {
    target[id] ??= new Set()
    for (const name of names) target[id].add(name)
  }
}

/** Takes in the changes of one version after the other, each older than those before it. */
class HistoryFold {
  readonly added = new Set<Id>()
  readonly removed = new Set<Id>()
  readonly moved = new Set<Id>()
  readonly contentChanged = new Set<Id>()
  readonly changedSections = new Set<string>()
  readonly changedFields: Record<Id, Set<string>> = {}
  readonly changedFieldTexts: Record<Id, Set<string>> = {}
  readonly paragraphChanges: Record<Id, ParagraphChange> = {}
  readonly joints: Joint[] = []
  private authors: readonly Id[] = []
  private revisionColors: readonly string[] = []
  private readonly sources: Record<string, ChangeSource> = {}

  add(older: HistoryChanges): void {
    for (const id of older.removed)
      if (this.added.delete(id)) this.moved.add(id)
      else this.removed.add(id)
    for (const id of older.added) if (!this.removed.delete(id)) this.added.add(id)
    for (const set of ['moved', 'contentChanged', 'changedSections'] as const)
      for (const item of older[set]) this[set].add(item)
    addFields(this.changedFields, older.changedFields)
    addFields(this.changedFieldTexts, older.changedFieldTexts)
    for (const [id, change] of Object.entries(older.paragraphChanges)) this.paragraphChanges[id] ??= change
    // Changes that were stored before joints were written down have none.
    this.joints.push(...(older.joints ?? []))
    const { authors, revisionColors, sources } = older.trackingInfo
    this.authors = [...new Set([...authors, ...this.authors])]
    this.revisionColors = [...new Set([...revisionColors, ...this.revisionColors])]
    for (const [name, source] of Object.entries(sources)) this.sources[name] ??= source
  }

  get result(): HistoryChanges {
    const { authors, revisionColors, sources, ...changes } = { ...this }
    return { ...changes, trackingInfo: { authors, revisionColors, sources } }
  }
}

/**
 * What changed in all of these versions, given newest first, and before them. The latest change of a paragraph names
 * it.
 */
export function accumulateHistoryChanges(steps: readonly HistoryStep[], before?: HistoryChanges): HistoryChanges {
  const fold = new HistoryFold()
  for (const step of steps) fold.add(changesOfStep(step))
  if (before) fold.add(before)
  return fold.result
}
