import { type EditHistorySummary, editHistory } from '#domain/compare'
import { buildDocumentFormat, type Document, type Edition } from '#domain/document'
import { newId } from '#domain/ids'
import { encode, type Id, type Snapshot, type Version } from '#protocol'
import { document as documentShape } from '#protocol/shapes/operations'
import type { Services } from './context'
import { decodeLong } from './long-transit'
import { checked, notFound } from './refusal'
import type { ChangeRow, SnapshotRow } from './store/rows'
import { changesBetween, documentIn, type StoredVersion, storeToRead } from './sync/stored-version'

const newest = 'draftId = ? ORDER BY changeId DESC LIMIT 1'

/** Lists and news of snapshots do without the document, which may be long. */
export type SnapshotInfoRow = Omit<SnapshotRow, 'document'>

interface SnapshotDetails {
  authorId?: Id
  description?: string | undefined
  revisionColor?: string | undefined
}

/** What is said about a version is laid over what was said before. */
function described(
  { store }: Pick<Services, 'store'>,
  row: SnapshotInfoRow,
  { authorId = row.authorId, description, revisionColor }: SnapshotDetails,
): SnapshotInfoRow {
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
export const filedDocument = async ({ store }: Pick<Services, 'store'>, snapshotId: Id): Promise<Document> =>
  (await decodeLong(store.bytes('snapshots', 'document', 'id = ?', snapshotId)!)) as Document

/** A version as its snapshot stores it. */
export interface FiledVersion {
  /** Absent for the first version of a new draft. */
  changeId?: Version
  /** The snapshot before. */
  previousId?: Id | undefined
  document: Uint8Array
  summary: EditHistorySummary
  changes: Uint8Array
}

export interface FilingJob {
  version: StoredVersion
  edition: Edition
  /** The snapshot before. */
  previousId?: Id | undefined
  /** It came from outside, and nobody has looked at it yet. */
  isForeign?: boolean
}

/** What is stored of a document, with what was written since the snapshot before. */
export function filed(
  edition: Edition,
  document: Document,
  previous?: Pick<SnapshotRow, 'document'>,
  log: readonly ChangeRow[] = [],
): FiledVersion {
  const { summary, changes } = editHistory(
    previous?.document,
    document,
    log.map(({ accountId, time, ops }) => ({ accountId, time, ops: ops.flat() })),
    buildDocumentFormat(edition, document),
  )
  return { document: Buffer.from(encode(document)), summary, changes: Buffer.from(encode(changes)) }
}

/** The same in another thread. */
export function fileVersion({ version, edition, previousId, isForeign }: FilingJob): FiledVersion {
  const document = documentIn(version)
  if ('document' in version || previousId === undefined)
    return filed(edition, isForeign ? checked(documentShape, document) : document)
  const store = storeToRead(version.file)
  const previous = store.find('snapshots', previousId)!
  return filed(edition, document, previous, changesBetween(store, version.draftId, previous.changeId, version.version))
}

/**
 * The next snapshot of a long draft, made in another thread; others may write on meanwhile. Nothing where it is made fast
 * when it is taken, or was taken before.
 */
export async function fileBeside(
  { store, drafts, edition, threads }: Pick<Services, 'store' | 'drafts' | 'edition' | 'threads'>,
  asker: string,
  draftId: Id,
): Promise<FiledVersion | undefined> {
  const changeId = drafts.version(draftId)
  const [previous] = store.stored('snapshots', ['id', 'changeId'], newest, draftId)
  if (previous?.changeId === changeId || !drafts.isLong(draftId)) return undefined
  const job = { version: drafts.stored(draftId, changeId), previousId: previous?.id, edition }
  return { ...(await threads.run(asker, 'file-version', job)), changeId, previousId: previous?.id }
}

type Taking = Pick<Services, 'store' | 'drafts' | 'edition'>

function filedNow({ store, drafts, edition }: Taking, draftId: Id): FiledVersion {
  const previous = store.first('snapshots', newest, draftId)
  const log = previous ? drafts.changesAfter(draftId, previous.changeId) : []
  return filed(edition, drafts.document(draftId), previous, log)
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
): { row: SnapshotInfoRow; isNew: boolean } {
  const { store, drafts } = services
  const [previous] = store.listWithout('snapshots', 'document', newest, draftId)
  const isNext = made !== undefined && made.previousId === previous?.id
  const changeId = (isNext ? made.changeId : undefined) ?? drafts.version(draftId)
  if (previous && previous.changeId >= changeId) return { row: described(services, previous, details), isNew: false }
  const { document, summary, changes } = isNext ? made : filedNow(services, draftId)
  const { authorId, description, revisionColor } = details
  const row: SnapshotInfoRow = {
    id: newId(),
    draftId,
    changeId,
    previousId: previous?.id,
    createdAt: Date.now(),
    authorId,
    info: { description, revisionColor, info: {}, summary },
  }
  store.insert('snapshots', row, { document })
  store.insert('snapshotChanges', { id: row.id }, { data: changes })
  return { row, isNew: true }
}

/** The draft as it was after one of its changes, filed between the snapshots around it. */
export function takeSnapshotAt(services: Taking, draftId: Id, changeId: Version, authorId: Id): SnapshotInfoRow {
  const { store, drafts, edition } = services
  const [there] = store.listWithout('snapshots', 'document', 'draftId = ? AND changeId = ?', draftId, changeId)
  if (there) return there
  if (!drafts.knows(draftId, changeId)) throw notFound()
  const previous = store.first(
    'snapshots',
    'draftId = ? AND changeId < ? ORDER BY changeId DESC LIMIT 1',
    draftId,
    changeId,
  )
  const log = changesBetween(store, draftId, previous?.changeId ?? 0, changeId)
  const now = drafts.documentAt(draftId, changeId)
  const { document, summary, changes } = filed(edition, now, previous, log)
  const row: SnapshotInfoRow = {
    id: newId(),
    draftId,
    changeId,
    previousId: previous?.id,
    createdAt: log.at(-1)?.time ?? Date.now(),
    authorId,
    info: { info: {}, summary },
  }
  store.insert('snapshots', row, { document })
  store.insert('snapshotChanges', { id: row.id }, { data: changes })
  const next = store.first('snapshots', 'draftId = ? AND changeId > ? ORDER BY changeId LIMIT 1', draftId, changeId)
  if (next) followOn(services, { ...row, document: now }, next)
  return row
}

/** A snapshot tells only what was written since the one before it, and that is another one now. */
function followOn({ store, edition }: Taking, previous: SnapshotRow, next: SnapshotRow): void {
  const log = changesBetween(store, next.draftId, previous.changeId, next.changeId)
  const { summary, changes } = filed(edition, next.document, previous, log)
  store.update('snapshots', next.id, { previousId: previous.id, info: { ...next.info, summary } })
  store.remove('snapshotChanges', 'id = ?', next.id)
  store.insert('snapshotChanges', { id: next.id }, { data: changes })
}

export function snapshotView(scriptId: Id, row: SnapshotInfoRow): Snapshot {
  const { id, draftId, changeId, previousId, createdAt, authorId, info } = row
  return { id, draftId, scriptId, changeId, previousId, createdAt, authorId, ...info }
}
