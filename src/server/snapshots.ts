import { type Document, textWords } from '#domain/document'
import { newId } from '#domain/ids'
import type { EditHistorySummary, Id, Snapshot } from '#protocol'
import type { Services } from './context'
import type { SnapshotRow } from './store/rows'

function totals({ paragraphs, order }: Document): EditHistorySummary['totals'] {
  const texts = order.map((id) => paragraphs[id]?.content?.text ?? '')
  return {
    lines: texts.length,
    words: texts.reduce((sum, text) => sum + textWords(text).length, 0),
    characters: texts.reduce((sum, text) => sum + text.length, 0),
  }
}

const newest = 'draftId = ? ORDER BY changeId DESC LIMIT 1'

interface SnapshotDetails {
  authorId?: Id
  description?: string
  revisionColor?: string
}

/** The draft as it is now. There is never a second snapshot of one version: the one that exists is answered. */
export function takeSnapshot(
  { store, drafts }: Pick<Services, 'store' | 'drafts'>,
  draftId: Id,
  { authorId, description, revisionColor }: SnapshotDetails = {},
): { row: SnapshotRow; isNew: boolean } {
  const changeId = drafts.version(draftId)
  const previous = store.first('snapshots', newest, draftId)
  if (previous?.changeId === changeId) {
    if (description === undefined && revisionColor === undefined) return { row: previous, isNew: false }
    const info = { ...previous.info, description, revisionColor }
    store.update('snapshots', previous.id, { info, authorId })
    return { row: { ...previous, info, authorId }, isNew: false }
  }
  const document = drafts.document(draftId)
  const changes = previous ? (drafts.changesAfter(draftId, previous.changeId) ?? []) : []
  const [first, last] = [changes[0], changes.at(-1)]
  const summary: EditHistorySummary = {
    authors: new Set(changes.map(({ accountId }) => accountId)),
    entryCount: changes.length,
    totals: totals(document),
    ...(first && last && { timeSpan: [first.time, last.time] }),
  }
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
  store.insert('snapshots', row)
  return { row, isNew: true }
}

export function snapshotView(scriptId: Id, row: Omit<SnapshotRow, 'document'>): Snapshot {
  const { id, draftId, changeId, previousId, createdAt, authorId, info } = row
  return { id, draftId, scriptId, changeId, previousId, createdAt, authorId, ...info }
}
