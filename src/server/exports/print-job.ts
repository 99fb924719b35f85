/*
 * Collects everything a worker needs to print a script, so that the job can be handed over as
 * data. The versions and their marks come from versionsToPrint, the rest from the draft, the
 * script and the asker's account.
 */
import type { ExportRequest } from '#protocol'
import type { Context } from '../context'
import type { DraftRow, ScriptRow, SnapshotRow } from '../store/rows'
import type { StoredVersion } from '../sync/stored-version'
import type { PrintJob } from '../workers/export'
import { commentsToPrint } from './comments'
import { versionsToPrint } from './versions'

/**
 * The document has to be the one stored at the snapshot's changeId, because marks and revision
 * names are worked out from the snapshot.
 */
export interface Source {
  document: StoredVersion
  draft: DraftRow
  script: ScriptRow
  /** The version that is written, where it isn't the latest. */
  snapshot?: SnapshotRow
}

/** All that a script's PDF is made of. */
export async function printJob(context: Context, source: Source, request: ExportRequest): Promise<PrintJob> {
  const { services, account } = context
  const { draft, script } = source
  const { id, title, info } = script
  // Highlighted names and time zone belong to whoever asks, so two people can get different PDFs
  // of one draft.
  return {
    ...(await versionsToPrint(context, source, request)),
    edition: request.edition,
    script: { id, title, subtitle: info.subtitle, writtenBy: info.writtenBy },
    settings: draft.settings,
    highlightedNames: [...(account.settings.scripts?.[script.id]?.highlightedCharacters ?? [])],
    draft: { description: draft.name, editedAt: draft.lastEditedAt },
    now: Date.now(),
    timeZone: account.settings.timeZone,
    dataFolder: services.pictures.dataFolder,
    ...((request.withComments || request.exportKind === 'comments') && {
      comments: await commentsToPrint(context, draft.id, request.tags),
    }),
  }
}
