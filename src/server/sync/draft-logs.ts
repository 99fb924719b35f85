import type { Document } from '#domain/document'
import { applyOps, type Batches } from '#domain/operations'
import type { Id, Version } from '#protocol'
import type { ChangeRow } from '../store/rows'
import type { Store } from '../store/store'

/** A draft as it is now, with the latest part of its log: the changes after `since`. */
interface Head {
  document: Document
  version: Version
  since: Version
  recent: readonly ChangeRow[]
}

export interface NewChange {
  messageId: Id
  accountId: Id
  ops: Batches
}

const openDrafts = 100
/** At most twice as many changes are kept in memory, or applied again when a draft is opened. */
const recentChanges = 500

const applied = (document: Document, changes: readonly ChangeRow[]): Document =>
  changes.reduce((state, { ops }) => ops.reduce(applyOps, state), { document }).document

/**
 * The documents of all drafts and the log of what made them. The latest ones stay in memory. What a transaction did is
 * in sight at once, and for good only after `keepStored`.
 */
export class DraftLogs {
  /** The one that was used last stands last. */
  private readonly heads = new Map<Id, Head>()
  private readonly unstored = new Map<Id, Head>()

  constructor(private readonly store: Store) {}

  private head(draftId: Id): Head {
    const head = this.unstored.get(draftId) ?? this.heads.get(draftId) ?? this.read(draftId)
    if (!this.unstored.has(draftId)) this.keep(draftId, head)
    return head
  }

  private keep(draftId: Id, head: Head): void {
    this.heads.delete(draftId)
    this.heads.set(draftId, head)
    if (this.heads.size > openDrafts) {
      const [oldest] = this.heads.keys()
      this.heads.delete(oldest!)
    }
  }

  private read(draftId: Id): Head {
    const { version: since, document } = this.nearest(draftId, Number.MAX_SAFE_INTEGER)
    const recent = this.changesFrom(draftId, since)
    return { document: applied(document, recent), version: recent.at(-1)?.version ?? since, since, recent }
  }

  /** The latest stored document up to a version. */
  private nearest(draftId: Id, upTo: Version): { version: Version; document: Document } {
    const newest = 'draftId = ? AND changeId <= ? ORDER BY changeId DESC LIMIT 1'
    const [snapshotVersion = -1] = this.store.column('snapshots', 'changeId', newest, draftId, upTo)
    const head = this.store.first('heads', 'id = ? AND version <= ? AND version > ?', draftId, upTo, snapshotVersion)
    if (head) return head
    const snapshot = this.store.first('snapshots', newest, draftId, upTo)
    if (!snapshot) throw new Error(`Draft ${draftId} has no document at version ${upTo}`)
    return { version: snapshot.changeId, document: snapshot.document }
  }

  private changesFrom(draftId: Id, after: Version, upTo = Number.MAX_SAFE_INTEGER): ChangeRow[] {
    const between = 'draftId = ? AND version > ? AND version <= ? ORDER BY version'
    return this.store.list('changes', between, draftId, after, upTo)
  }

  document(draftId: Id): Document {
    return this.head(draftId).document
  }

  version(draftId: Id): Version {
    const known = this.unstored.get(draftId) ?? this.heads.get(draftId)
    if (known) return known.version
    const newest = 'draftId = ? ORDER BY version DESC LIMIT 1'
    const [version = this.firstVersion(draftId)] = this.store.column('changes', 'version', newest, draftId)
    return version
  }

  private firstVersion(draftId: Id): Version {
    const [version] = this.store.column('snapshots', 'changeId', 'draftId = ? ORDER BY changeId LIMIT 1', draftId)
    return version ?? 0
  }

  /** The changes after a version of this draft; nothing when it never had that version. */
  changesAfter(draftId: Id, base: Version): readonly ChangeRow[] | undefined {
    const { version, since, recent } = this.head(draftId)
    if (base === version) return []
    if (base === since) return recent
    const index = recent.findIndex((change) => change.version === base)
    if (index >= 0) return recent.slice(index + 1)
    const isKnown =
      this.store.column('changes', 'version', 'draftId = ? AND version = ?', draftId, base).length > 0 ||
      base === this.firstVersion(draftId)
    return isKnown ? this.changesFrom(draftId, base) : undefined
  }

  changeOfMessage(draftId: Id, messageId: Id): ChangeRow | undefined {
    return this.store.first('changes', 'draftId = ? AND messageId = ?', draftId, messageId)
  }

  /** The document as it was at an earlier version of this draft. */
  documentAt(draftId: Id, version: Version): Document {
    if (version === this.version(draftId)) return this.document(draftId)
    const stored = this.nearest(draftId, version)
    return applied(stored.document, this.changesFrom(draftId, stored.version, version))
  }

  private insert(change: Omit<ChangeRow, 'version'>): Version {
    return this.store.insert('changes', change as ChangeRow)
  }

  /** The first version of a new draft; the caller stores its first snapshot. */
  begin(draftId: Id, accountId: Id, document: Document): void {
    const version = this.insert({ draftId, previous: 0, messageId: draftId, accountId, time: Date.now(), ops: [] })
    this.branch(draftId, version, document)
  }

  /** A copy begins with the version of the draft that it was made from; the caller stores its first snapshot. */
  branch(draftId: Id, version: Version, document: Document): void {
    this.unstored.set(draftId, { document, version, since: version, recent: [] })
  }

  /** Adds a change to the log; `document` is what it leads to. */
  append(draftId: Id, { messageId, accountId, ops }: NewChange, document: Document): ChangeRow {
    const head = this.head(draftId)
    const change = { draftId, previous: head.version, messageId, accountId, time: Date.now(), ops }
    const version = this.insert(change)
    const stored = { ...change, version }
    const recent = [...head.recent, stored]
    if (recent.length < 2 * recentChanges) this.unstored.set(draftId, { ...head, document, version, recent })
    else {
      const kept = recent.slice(-recentChanges)
      this.unstored.set(draftId, { document, version, since: kept[0]!.previous, recent: kept })
      this.store.remove('heads', 'id = ?', draftId)
      this.store.insert('heads', { id: draftId, version, document })
    }
    return stored
  }

  keepStored(): void {
    for (const [draftId, head] of this.unstored) this.keep(draftId, head)
    this.unstored.clear()
  }

  discardUnstored(): void {
    this.unstored.clear()
  }
}
