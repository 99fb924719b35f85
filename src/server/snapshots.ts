import { editHistory } from '#domain/compare'
import { buildDocumentFormat, type Document, type Edition } from '#domain/document'
import { newId } from '#domain/ids'
import { encode, type Id, type Snapshot, type Version } from '#protocol'
import type { Services } from './context'
import { changesBetween } from './history'
import { notFound } from './refusal'
import type { ChangeRow, SnapshotRow } from './store/rows'

const newest = 'draftId = ? ORDER BY changeId DESC LIMIT 1'

interface SnapshotDetails {
  authorId?: Id
  description?: string | undefined
  revisionColor?: string | undefined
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

/** What is stored of the first version of a document, made in another thread. */
export type FirstVersion = ReturnType<typeof firstVersion>

export const firstVersion = ({ document, edition }: { document: Document; edition: Edition }) => ({
  ...editHistory(undefined, document, [], buildDocumentFormat(edition, document)),
  document: encode(document),
})

type Taking = Pick<Services, 'store' | 'drafts' | 'edition'>

/** What was written since the snapshot before. */
const historySince = (
  { edition }: Taking,
  previous: SnapshotRow | undefined,
  { document }: Pick<SnapshotRow, 'document'>,
  log: readonly ChangeRow[],
) =>
  editHistory(
    previous?.document,
    document,
    log.map(({ accountId, time, ops }) => ({ accountId, time, ops: ops.flat() })),
    buildDocumentFormat(edition, document),
  )

/** The draft as it is now. There is never a second snapshot of one version: the one that exists is answered. */
export function takeSnapshot(
  services: Taking,
  draftId: Id,
  details: SnapshotDetails = {},
  first?: FirstVersion,
): { row: SnapshotRow; isNew: boolean } {
  const { store, drafts } = services
  const changeId = drafts.version(draftId)
  const previous = store.first('snapshots', newest, draftId)
  if (previous?.changeId === changeId) return { row: described(services, previous, details), isNew: false }
  const document = drafts.document(draftId)
  const log = previous ? (drafts.changesAfter(draftId, previous.changeId) ?? []) : []
  const { summary, changes } = first ?? historySince(services, previous, { document }, log)
  const { authorId, description, revisionColor } = details
  const row: SnapshotRow = {
    id: newId(),
    draftId,
    changeId,
    previousId: previous?.id,
    createdAt: Date.now(),
    authorId,
    info: { description, revisionColor, info: {}, summary },
    document,
  }
  store.insert('snapshots', row, first && { document: first.document })
  store.insert('snapshotChanges', { id: row.id, data: changes })
  return { row, isNew: true }
}

/** The draft as it was after one of its changes, filed between the snapshots around it. */
export function takeSnapshotAt(services: Taking, draftId: Id, changeId: Version, authorId: Id): SnapshotRow {
  const { store, drafts } = services
  const there = store.first('snapshots', 'draftId = ? AND changeId = ?', draftId, changeId)
  if (there) return there
  if (!drafts.knows(draftId, changeId)) throw notFound()
  const previous = store.first(
    'snapshots',
    'draftId = ? AND changeId < ? ORDER BY changeId DESC LIMIT 1',
    draftId,
    changeId,
  )
  const log = changesBetween(store, draftId, previous?.changeId ?? 0, changeId)
  const document = drafts.documentAt(draftId, changeId)
  const { summary, changes } = historySince(services, previous, { document }, log)
  const row: SnapshotRow = {
    id: newId(),
    draftId,
    changeId,
    previousId: previous?.id,
    createdAt: log.at(-1)?.time ?? Date.now(),
    authorId,
    info: { info: {}, summary },
    document,
  }
  store.insert('snapshots', row)
  store.insert('snapshotChanges', { id: row.id, data: changes })
  const next = store.first('snapshots', 'draftId = ? AND changeId > ? ORDER BY changeId LIMIT 1', draftId, changeId)
  if (next) followOn(services, row, next)
  return row
}

/** A snapshot tells only what was written since the one before it, and that is another one now. */
function followOn(services: Taking, previous: SnapshotRow, next: SnapshotRow): void {
  const { store } = services
  const log = changesBetween(store, next.draftId, previous.changeId, next.changeId)
  const { summary, changes } = historySince(services, previous, next, log)
  store.update('snapshots', next.id, { previousId: previous.id, info: { ...next.info, summary } })
  store.remove('snapshotChanges', 'id = ?', next.id)
  store.insert('snapshotChanges', { id: next.id, data: changes })
}

export function snapshotView(scriptId: Id, row: Omit<SnapshotRow, 'document'>): Snapshot {
  const { id, draftId, changeId, previousId, createdAt, authorId, info } = row
  return { id, draftId, scriptId, changeId, previousId, createdAt, authorId, ...info }
}
