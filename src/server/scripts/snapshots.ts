import { gzipSync } from 'node:zlib'
import { type EditHistorySummary, editHistory } from '#domain/compare'
import { buildDocumentFormat, type Document, type Edition } from '#domain/document'
import { equal } from '#domain/equal'
import { newId } from '#domain/ids'
import { encode, type Id, type Snapshot, type Version } from '#protocol'
import { foreignDocument } from '#protocol/shapes/changed-document'
import type { Services } from '../context'
import { checked, notFound } from '../refusal'
import type { ChangeRow, SnapshotRow } from '../store/rows'
import type { Store } from '../store/store'
import { changesBetween, lettersBetween, unpackedSize } from '../sync/change-log'
import {
  documentAt,
  documentIn,
  nearestSnapshot,
  readInPieces,
  type StoredVersion,
  storeToRead,
} from '../sync/stored-version'

const newest = 'draftId = ? ORDER BY changeId DESC LIMIT 1'

interface SnapshotDetails {
  authorId?: Id
  description?: string
  revisionColor?: string
  /** Nobody asked for it, so the one before will do where that says the same. */
  unlessSame?: true
}

/** What is said about a version is laid over what was said before. */
function described(
  { store }: Pick<Services, 'store'>,
  row: SnapshotRow,
  { authorId = row.authorId, description, revisionColor }: SnapshotDetails,
): SnapshotRow {
  if (description === undefined && revisionColor === undefined) return row
  const info = {
    ...row.info,
    ...(description !== undefined && { description }),
    ...(revisionColor !== undefined && { revisionColor }),
  }
  store.update('snapshots', row.id, { info, authorId })
  return { ...row, info, ...(authorId !== undefined && { authorId }) }
}

/** The document of a snapshot. However long it is, others get their turns. */
export function filedDocument({ store }: Pick<Services, 'store'>, snapshotId: Id): Promise<Document> {
  const { draftId, changeId } = store.find('snapshots', snapshotId)!
  return readInPieces(store, draftId, changeId, ({ draft }) => draft.value.document!)
}

/** A version as its snapshot stores it. */
export interface FiledVersion {
  /** Absent for the first version of a new draft. */
  changeId?: Version
  /** The snapshot before. */
  previousId?: Id
  /** Its document. */
  packed: Uint8Array
  /** Nothing has changed since the snapshot before, or it was taken back. */
  isSame?: boolean
  summary: EditHistorySummary
  changes: Uint8Array
  /** When it was written, where that is some time ago. */
  createdAt?: number
  /** The snapshot behind it, which tells only what was written since the one before, and that is another one now. */
  next?: { id: Id; summary: EditHistorySummary; changes: Uint8Array }
}

export interface FilingJob {
  version: StoredVersion
  edition: Edition
  /** The snapshot before. */
  previousId?: Id
  /** It came from outside, and nobody has looked at it yet. */
  isForeign?: boolean
}

/** What is stored of a document, with what was written since the snapshot before. */
export function filed(
  edition: Edition,
  document: Document,
  previous?: Document,
  log: readonly ChangeRow[] = [],
): FiledVersion {
  const { summary, changes } = editHistory(
    previous,
    document,
    log.map(({ accountId, time, ops }) => ({ accountId, time, ops: ops.flat() })),
    buildDocumentFormat(edition, document),
  )
  return {
    packed: gzipSync(encode(document), { level: 3 }),
    isSame: previous !== undefined && equal(previous, document),
    summary,
    changes: Buffer.from(encode(changes)),
  }
}

/** The same for a worker. */
export function fileVersion({ version, edition, previousId, isForeign }: FilingJob): FiledVersion {
  const document = documentIn(version)
  if ('document' in version || previousId === undefined)
    return filed(edition, isForeign ? checked(foreignDocument, document) : document)
  const store = storeToRead(version.file)
  const { draftId } = version
  return store.atOneMoment(() => {
    const { changeId } = store.find('snapshots', previousId)!
    const log = changesBetween(store, draftId, changeId, version.version)
    return filed(edition, document, documentAt(store, draftId, changeId), log)
  })
}

/**
 * The next snapshot of a long draft, made by a worker; others may write on meanwhile. Nothing where it is made fast
 * when it is taken, or was taken before.
 */
export async function fileBeside(
  { store, drafts, edition, workers }: Pick<Services, 'store' | 'drafts' | 'edition' | 'workers'>,
  asker: string,
  draftId: Id,
): Promise<FiledVersion | undefined> {
  const changeId = drafts.version(draftId)
  const [previous] = store.stored('snapshots', ['id', 'changeId'], newest, draftId)
  if (previous?.changeId === changeId || !drafts.isLong(draftId)) return undefined
  const job = { version: drafts.stored(draftId, changeId), previousId: previous?.id, edition }
  return { ...(await workers.run(asker, 'file-version', job)), changeId, previousId: previous?.id }
}

type Taking = Pick<Services, 'store' | 'drafts' | 'edition'>

function filedNow({ store, drafts, edition }: Taking, draftId: Id): FiledVersion {
  const previous = store.first('snapshots', newest, draftId)
  if (!previous) return filed(edition, drafts.document(draftId))
  const log = drafts.changesAfter(draftId, previous.changeId)
  return filed(edition, drafts.document(draftId), documentAt(store, draftId, previous.changeId), log)
}

/** The document stands in the log, too: it is stored only where reading that would take as long as reading the document. */
function insertSnapshot(store: Store, row: SnapshotRow, { packed, changes }: FiledVersion): void {
  const { id, draftId, changeId } = row
  const before = nearestSnapshot(store, draftId, changeId)
  const way = before && lettersBetween(store, draftId, before.version, changeId)
  store.insert('snapshots', row)
  if (way === undefined || way > unpackedSize(packed) / 2) store.insert('snapshotDocuments', { id, packed })
  store.insert('snapshotChanges', { id }, { data: changes })
}

/**
 * The draft as it is now, or as it was a moment ago when that was `made` beside. There is never a second snapshot of one
 * version: the one that exists is answered.
 */
export function takeSnapshot(
  services: Taking,
  draftId: Id,
  details: SnapshotDetails = {},
  made?: FiledVersion,
): { row: SnapshotRow; isNew: boolean } {
  const { store, drafts } = services
  const [previous] = store.list('snapshots', newest, draftId)
  const isNext = made !== undefined && made.previousId === previous?.id
  const changeId = (isNext ? made.changeId : undefined) ?? drafts.version(draftId)
  if (previous && previous.changeId >= changeId) return { row: described(services, previous, details), isNew: false }
  const version = isNext ? made : filedNow(services, draftId)
  const { authorId, description, revisionColor, unlessSame } = details
  if (previous && unlessSame && version.isSame) return { row: previous, isNew: false }
  const row: SnapshotRow = {
    id: newId(),
    draftId,
    changeId,
    previousId: previous?.id,
    createdAt: Date.now(),
    authorId,
    info: { description, revisionColor, info: {}, summary: version.summary },
  }
  insertSnapshot(store, row, version)
  return { row, isNew: true }
}

function snapshotsAround(store: Store, draftId: Id, changeId: Version) {
  const columns = ['id', 'changeId'] as const
  const before = 'draftId = ? AND changeId < ? ORDER BY changeId DESC LIMIT 1'
  const [previous] = store.stored('snapshots', columns, before, draftId, changeId)
  const [next] = store.stored(
    'snapshots',
    columns,
    'draftId = ? AND changeId > ? ORDER BY changeId LIMIT 1',
    draftId,
    changeId,
  )
  return { previous, next }
}

/** An older version as it has to be stored between the snapshots around it. */
export function filedBetween(store: Store, edition: Edition, draftId: Id, changeId: Version): FiledVersion {
  const { previous, next } = snapshotsAround(store, draftId, changeId)
  const document = documentAt(store, draftId, changeId)
  const log = changesBetween(store, draftId, previous?.changeId ?? 0, changeId)
  const made = filed(edition, document, previous && documentAt(store, draftId, previous.changeId), log)
  const createdAt = log.at(-1)?.time
  if (!next) return { ...made, previousId: previous?.id, createdAt }
  const later = changesBetween(store, draftId, changeId, next.changeId)
  const { summary, changes } = filed(edition, documentAt(store, draftId, next.changeId), document, later)
  return { ...made, previousId: previous?.id, createdAt, next: { id: next.id, summary, changes } }
}

const snapshotAt = ({ store }: Pick<Services, 'store'>, draftId: Id, changeId: Version): SnapshotRow | undefined =>
  store.list('snapshots', 'draftId = ? AND changeId = ?', draftId, changeId)[0]

/** The same for a long draft, by a worker. Nothing where it is there already, or made fast when it is taken. */
export function fileOlderBeside(
  services: Pick<Services, 'store' | 'drafts' | 'edition' | 'workers'>,
  asker: string,
  draftId: Id,
  changeId: Version,
): Promise<FiledVersion> | undefined {
  const { drafts, edition, workers } = services
  if (snapshotAt(services, draftId, changeId) || !drafts.knows(draftId, changeId) || !drafts.isLong(draftId))
    return undefined
  return workers.run(asker, 'file-older-version', { version: drafts.stored(draftId, changeId), edition })
}

/** The draft as it was after one of its changes, filed between the snapshots around it. */
export function takeSnapshotAt(
  services: Taking,
  draftId: Id,
  changeId: Version,
  authorId: Id,
  made?: FiledVersion,
): SnapshotRow {
  const { store, drafts, edition } = services
  const there = snapshotAt(services, draftId, changeId)
  if (there) return there
  if (!drafts.knows(draftId, changeId)) throw notFound()
  const around = snapshotsAround(store, draftId, changeId)
  const isSame = made && made.previousId === around.previous?.id && made.next?.id === around.next?.id
  const version = isSame ? made : filedBetween(store, edition, draftId, changeId)
  const { previousId, createdAt = Date.now(), summary, next } = version
  const row: SnapshotRow = {
    id: newId(),
    draftId,
    changeId,
    previousId,
    createdAt,
    authorId,
    info: { info: {}, summary },
  }
  insertSnapshot(store, row, version)
  if (next) {
    const [{ info }] = store.list('snapshots', 'id = ?', next.id) as [SnapshotRow]
    store.update('snapshots', next.id, { previousId: row.id, info: { ...info, summary: next.summary } })
    store.remove('snapshotChanges', 'id = ?', next.id)
    store.insert('snapshotChanges', { id: next.id }, { data: next.changes })
  }
  return row
}

export function snapshotView(scriptId: Id, row: SnapshotRow): Snapshot {
  const { id, draftId, changeId, previousId, createdAt, authorId, info } = row
  return { id, draftId, scriptId, changeId, previousId, createdAt, authorId, ...info }
}
