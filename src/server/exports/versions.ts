import { revisionInWork } from '#domain/history'
import type { ExportRequest, Id, RevisionOrder } from '#protocol'
import type { Context } from '../context'
import { notFound } from '../refusal'
import type { DraftRow, ScriptRow, SnapshotRow } from '../store/rows'
import type { StoredVersion } from '../sync/stored-version'
import type { PrintJob } from '../workers/export'

/** What is written after the finished revisions, oldest first: the next one in the script's own order, if it has one. */
function revisionAfter(finished: readonly SnapshotRow[], order: RevisionOrder | undefined) {
  const facts = finished.toReversed().map(({ id, changeId, info }) => ({ ...info, id, changeId }))
  return revisionInWork(order, facts)
}

const namesPageRevisions = ({ settings }: DraftRow) => JSON.stringify(settings.page ?? {}).includes('collated-revision')

interface Version {
  draft: DraftRow
  script: ScriptRow
  document: StoredVersion
  /** The snapshot that is written, where it isn't the draft as it is now. */
  snapshot?: SnapshotRow
}

/** The revision that everybody has: as long as nothing was written since, the revised pages are its own. */
export const lastFiled = ({ store }: Context, draft: DraftRow): SnapshotRow | undefined =>
  store.list('snapshots', 'draftId = ? ORDER BY changeId', draft.id).findLast(({ info }) => info.revisionColor)

/**
 * What a PDF has to know of a version's past: since when its changes are marked, and in which revisions they were made.
 */
export async function versionsToPrint(
  { store, services }: Context,
  { draft, script, document, snapshot }: Version,
  request: ExportRequest,
): Promise<
  Pick<
    PrintJob,
    'document' | 'baseDocument' | 'handedOut' | 'revision' | 'revisions' | 'issued' | 'changes' | 'options'
  >
> {
  const { area, compareBase, revisionIds, showStars, colorText, hideChanges } = request
  const all = store.list('snapshots', 'draftId = ? ORDER BY changeId', draft.id)
  if (compareBase && !all.some((own) => own.id === compareBase)) throw notFound()
  const known = snapshot
    ? all.slice(
        0,
        all.findIndex(({ id }) => id === snapshot.id),
      )
    : all
  const finished = known.filter(({ info }) => info.revisionColor)
  const { revisionOrder } = script.info.settings ?? {}
  const nameOf = ({ info }: SnapshotRow) => ({
    color: info.revisionColor,
    label: revisionOrder?.entries[info.info.revisionEntryId ?? '']?.label,
  })
  const revision = {
    ...(snapshot?.info.revisionColor ? nameOf(snapshot) : revisionAfter(finished, revisionOrder)),
    description: snapshot?.info.description,
    date: snapshot?.createdAt,
    // The one in work goes by the draft's id.
    isUnmarked: revisionIds && !revisionIds.includes(snapshot?.id ?? draft.id),
  }

  /** What everybody has: snapshots between two revisions, and where marks begin, are nothing that went out. */
  const handedOutId = compareBase ?? finished.at(-1)?.id ?? draft.trackingBaseId

  function markedSince(): Id | undefined {
    if (compareBase) return compareBase
    if (revisionIds) {
      const first = finished.findIndex(({ id }) => revisionIds.includes(id))
      return (first < 0 ? finished.at(-1) : finished[first - 1])?.id
    }
    if (snapshot?.info.revisionColor) return finished.at(-1)?.id
    // All that nobody has yet is marked, wherever marks begin on the screen, and what is still marked there from before.
    return known.find(({ id }) => id === finished.at(-1)?.id || id === draft.trackingBaseId)?.id
  }
  const showsMarks = !hideChanges && (showStars || colorText)
  // Which pages have changed is a question whether or not their marks are printed.
  const marksId = showsMarks || area === 'revisions' ? markedSince() : undefined
  const documentOf = ({ changeId }: SnapshotRow) => services.drafts.stored(draft.id, changeId)
  const pastRevision = (row: SnapshotRow) => ({ ...nameOf(row), date: row.createdAt, document: documentOf(row) })
  // Headers can name the revision of each page, marks or not.
  const issued = namesPageRevisions(draft) ? finished.map(pastRevision) : []
  const [base, handedOut] = [marksId, area === 'revisions' && marksId !== handedOutId ? handedOutId : undefined].map(
    (wanted) => known.find(({ id }) => id === wanted),
  )
  if (!base) return { document, revision, issued, options: request }
  return {
    document,
    baseDocument: documentOf(base),
    ...(handedOut && { handedOut: documentOf(handedOut) }),
    revision,
    revisions: finished
      .filter(({ changeId }) => changeId > base.changeId)
      .map((row) => ({ ...pastRevision(row), isUnmarked: revisionIds && !revisionIds.includes(row.id) })),
    issued,
    changes: await services.drafts.storedChanges(draft.id, base.changeId, services.drafts.version(draft.id)),
    options: request,
  }
}
