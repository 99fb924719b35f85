import type { Document, DocumentState } from '#domain/document'
import { applyAll, Draft } from '#domain/operations'
import { decode, type Id, type Version } from '#protocol'
import type { ChangeRow } from '../store/rows'
import { openToRead, type Store } from '../store/store'

/**
 * A version for another thread: where it is stored, or its text, when it isn't yet. A long script takes long to read, so
 * the main thread doesn't even touch it.
 */
export type StoredVersion = { file: string; draftId: Id; version: Version } | { document: Uint8Array }

interface StoredDocument {
  version: Version
  table: 'heads' | 'snapshots'
  id: Id
}

/** The latest stored document up to a version. */
export function nearestDocument(store: Store, draftId: Id, upTo: Version): StoredDocument {
  const newest = 'draftId = ? AND changeId <= ? ORDER BY changeId DESC LIMIT 1'
  const [snapshot] = store.stored('snapshots', ['id', 'changeId'], newest, draftId, upTo)
  const later = 'id = ? AND version <= ? AND version > ?'
  const [version] = store.column('heads', 'version', later, draftId, upTo, snapshot?.changeId ?? -1)
  if (version !== undefined) return { version, table: 'heads', id: draftId }
  if (!snapshot) throw new Error(`Draft ${draftId} has no document at version ${upTo}`)
  return { version: snapshot.changeId, table: 'snapshots', id: snapshot.id }
}

export function applied(document: Document, changes: readonly ChangeRow[]): Draft<DocumentState> {
  const draft = new Draft<DocumentState>({ document })
  for (const { ops } of changes) applyAll(draft, ops.flat())
  return draft
}

/** The changes after one version and up to another. */
export const changesBetween = (store: Store, draftId: Id, after: Version, upTo: Version): ChangeRow[] =>
  store.list('changes', 'draftId = ? AND version > ? AND version <= ? ORDER BY version', draftId, after, upTo)

export function documentAt(store: Store, draftId: Id, version: Version): Document {
  const stored = nearestDocument(store, draftId, version)
  const { document } = store.find(stored.table, stored.id)!
  return applied(document, changesBetween(store, draftId, stored.version, version)).value.document!
}

const opened = new Map<string, Store>()

/** The database, in a thread that only reads. */
export function storeToRead(file: string): Store {
  const store = opened.get(file) ?? openToRead(file)
  opened.set(file, store)
  return store
}

/** Reads it, in whatever thread asks. */
export function documentIn(stored: StoredVersion): Document {
  if ('document' in stored) return decode(Buffer.from(stored.document).toString()) as Document
  const store = storeToRead(stored.file)
  return store.atOneMoment(() => documentAt(store, stored.draftId, stored.version))
}
