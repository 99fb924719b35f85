import type { Calls, ExportRequest, Id } from '#protocol'
import type { Context } from '../context'
import { printJob } from '../exports/print-job'
import { writtenFile } from '../exports/written-file'
import type { DraftRow, ScriptRow, SnapshotRow } from '../store/rows'
import { keepPaper } from './distributions'

export interface SentFiles {
  fileId: string
  changesFileId?: string | undefined
  changelog?: string | undefined
}

/** What its readers have: the version that was sent last, or else the last finished revision. */
function versionBefore({ store }: Context, { id, draftId, changeId }: SnapshotRow): SnapshotRow | undefined {
  const older = store.list('snapshots', 'draftId = ? AND changeId < ? ORDER BY changeId DESC', draftId, changeId)
  const sent = store.list('distributions', 'draftId = ? AND sentAt IS NOT NULL', draftId)
  const sentIds = new Set(sent.flatMap(({ data }) => (data.snapshotId === id ? [] : data.snapshotId)))
  return older.find((one) => sentIds.has(one.id)) ?? older.find(({ info }) => info.revisionColor)
}

type Wanted = Pick<Calls['create-distribution']['params'], 'draftId' | 'snapshotId' | 'title' | 'style'>

/** A script as it reads, and once more with all that changed since its readers had it. */
export async function sentScript(
  context: Context,
  { draftId, snapshotId, title, style = {} }: Wanted,
  { draft, script }: { draft: DraftRow; script: ScriptRow },
): Promise<SentFiles> {
  const { store, services, accountId } = context
  const { showStars = true, colorMode = 'by-revision', ...look } = style
  const request: ExportRequest = {
    exportKind: 'document',
    format: 'pdf',
    name: title,
    edition: 'velmorapro',
    titlePage: true,
    sceneNumbers: true,
    ...look,
  }
  const write = async (own: Partial<ExportRequest>, snapshotIds: readonly Id[]) => {
    const { content } = await writtenFile(context, draftId, { ...request, ...own }, snapshotIds)
    return keepPaper(context, script, content)
  }
  const snapshot = snapshotId === undefined ? undefined : store.find('snapshots', snapshotId)
  const fileId = await write({ hideChanges: true, hideDeletions: true }, snapshotId === undefined ? [] : [snapshotId])
  const before = snapshot?.draftId === draftId ? versionBefore(context, snapshot) : undefined
  if (!snapshot || !before) return { fileId }
  const marks = { compareBase: before.id, showStars, star: '*', colorText: colorMode !== 'none', colorMode }
  const source = { draft, script, snapshot, document: services.drafts.stored(draftId, snapshot.changeId) }
  const job = await printJob(context, source, { ...request, ...marks, showStars: true })
  const changelog = await services.workers.run(accountId, 'changes-in-words', job)
  if (changelog === undefined) return { fileId }
  const changesFileId = await write({ ...marks, hideDeletions: true }, [snapshot.id, before.id])
  return { fileId, changesFileId, changelog }
}
