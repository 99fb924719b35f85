import { editHistory } from '#domain/compare'
import { buildDocumentFormat, type Document, type Edition } from '#domain/document'
import { newId } from '#domain/ids'
import { encode, type Id, type Snapshot } from '#protocol'
import type { Services } from './context'
import type { SnapshotRow } from './store/rows'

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

/** The draft as it is now. There is never a second snapshot of one version: the one that exists is answered. */
export function takeSnapshot(
  services: Pick<Services, 'store' | 'drafts' | 'edition'>,
  draftId: Id,
  details: SnapshotDetails = {},
  first?: FirstVersion,
): { row: SnapshotRow; isNew: boolean } {
  const { store, drafts, edition } = services
  const changeId = drafts.version(draftId)
  const previous = store.first('snapshots', newest, draftId)
  if (previous?.changeId === changeId) return { row: described(services, previous, details), isNew: false }
  const document = drafts.document(draftId)
  const log = previous ? (drafts.changesAfter(draftId, previous.changeId) ?? []) : []
  const edits = log.map(({ accountId, time, ops }) => ({ accountId, time, ops: ops.flat() }))
  const { summary, changes } =
    first ?? editHistory(previous?.document, document, edits, buildDocumentFormat(edition, document))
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

export function snapshotView(scriptId: Id, row: Omit<SnapshotRow, 'document'>): Snapshot {
  const { id, draftId, changeId, previousId, createdAt, authorId, info } = row
  return { id, draftId, scriptId, changeId, previousId, createdAt, authorId, ...info }
}
