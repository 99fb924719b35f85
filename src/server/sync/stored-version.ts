import { gunzipSync } from 'node:zlib'
import type { Document, DocumentState } from '#domain/document'
import { applyAll, Draft } from '#domain/operations'
import { decode, type Id, type Version } from '#protocol'
import { decodeLong } from '../long-transit'
import { inPieces } from '../pace'
import type { ChangeRow } from '../store/rows'
import { openToRead, type Store } from '../store/store'
import { changesBetween, unpackedSize, writtenChanges } from './change-log'

/**
 * A version for a worker: where it is stored, or its text, when it isn't yet. A long script takes long to read, so
 * the main thread doesn't even touch it.
 */
export type StoredVersion = { file: string; draftId: Id; version: Version } | { document: Uint8Array }

interface StoredDocument {
  version: Version
  table: 'heads' | 'snapshotDocuments'
  id: Id
}

/** The latest snapshot up to a version that has its document. */
export function nearestSnapshot(store: Store, draftId: Id, upTo: Version): StoredDocument | undefined {
  const hasDocument = 'EXISTS (SELECT 1 FROM snapshotDocuments WHERE id = snapshots.id)'
  const newest = `draftId = ? AND changeId <= ? AND ${hasDocument} ORDER BY changeId DESC LIMIT 1`
  const [snapshot] = store.stored('snapshots', ['id', 'changeId'], newest, draftId, upTo)
  return snapshot && { version: snapshot.changeId, table: 'snapshotDocuments', id: snapshot.id }
}

/** The latest stored document up to a version. */
export function nearestDocument(store: Store, draftId: Id, upTo: Version): StoredDocument {
  const snapshot = nearestSnapshot(store, draftId, upTo)
  const later = 'id = ? AND version <= ? AND version > ?'
  const [version] = store.column('heads', 'version', later, draftId, upTo, snapshot?.version ?? -1)
  if (version !== undefined) return { version, table: 'heads', id: draftId }
  if (!snapshot) throw new Error(`Draft ${draftId} has no document at version ${upTo}`)
  return snapshot
}

/** A stored document as text. */
export const bytesOf = (store: Store, { table, id }: StoredDocument): Buffer =>
  table === 'heads'
    ? store.bytes('heads', 'document', 'id = ?', id)!
    : gunzipSync(store.bytes('snapshotDocuments', 'packed', 'id = ?', id)!)

/** The bytes that this text has. */
export const sizeOf = (store: Store, { table, id }: StoredDocument): number =>
  table === 'heads'
    ? store.size('heads', 'document', 'id = ?', id)
    : unpackedSize(store.bytes('snapshotDocuments', 'packed', 'id = ?', id)!)

export function applied(document: Document, changes: readonly ChangeRow[]): Draft<DocumentState> {
  const draft = new Draft<DocumentState>({ document })
  for (const { ops } of changes) applyAll(draft, ops.flat())
  return draft
}

export function documentAt(store: Store, draftId: Id, version: Version): Document {
  const stored = nearestDocument(store, draftId, version)
  const document = decode(String(bytesOf(store, stored))) as Document
  return applied(document, changesBetween(store, draftId, stored.version, version)).value.document!
}

/** A draft as it was at a version, with the changes that its nearest stored document lacked. */
interface Read {
  draft: Draft<DocumentState>
  version: Version
  since: Version
  recent: ChangeRow[]
}

/** The same in pieces, however long it is. `done` gets it in the moment of the last look at the log. */
export async function readInPieces<T>(store: Store, draftId: Id, upTo: Version, done: (read: Read) => T): Promise<T> {
  const stored = nearestDocument(store, draftId, upTo)
  const document = (await decodeLong(bytesOf(store, stored))) as Document
  const draft = new Draft<DocumentState>({ document })
  const recent: ChangeRow[] = []
  return inPieces(async (pace) => {
    for (const change of writtenChanges(store, draftId, stored.version, upTo)) {
      const ops = decode(change.ops) as ChangeRow['ops']
      applyAll(draft, ops.flat())
      recent.push({ ...change, ops })
      if (pace.isOver) await pace.rest()
    }
    return done({ draft, version: recent.at(-1)?.version ?? stored.version, since: stored.version, recent })
  })
}

const opened = new Map<string, Store>()

/** The database, for a worker, which only reads. */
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
