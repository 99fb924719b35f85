import type { ScriptSides } from '#domain/reports/papers'
import type { ExportRequest } from '#protocol'
import { draftFor, exportRule, findScript } from '../access'
import type { Context } from '../context'
import { invalid } from '../refusal'
import type { PrintJob } from '../workers/export'
import { printJob, type Source } from './print-job'

/** What the pages of these scenes are made of, each script as it was published. For each the asker needs the right. */
export const sidesJobs = (
  context: Context,
  parts: readonly ScriptSides[],
  { name, edition }: Pick<ExportRequest, 'name' | 'edition'>,
): Promise<PrintJob[]> =>
  Promise.all(
    parts.map(({ scriptId, versionId, sceneIds }) => {
      const { store, services, accountId } = context
      const filed = store.find('snapshots', versionId)
      const draftId = filed?.draftId ?? findScript(store, scriptId)?.mainDraftId ?? ''
      const { draft, script } = draftFor(store, accountId, draftId, 'readonly')
      const request: ExportRequest = {
        exportKind: 'document',
        format: 'pdf',
        name,
        edition,
        sceneIds: [...sceneIds],
        sceneNumbers: true,
        hideChanges: true,
        hideDeletions: true,
        ...exportRule(context, script),
      }
      const source = { draft, script, snapshot: filed, document: services.drafts.stored(draft.id, filed?.changeId) }
      return printJob(context, source, request)
    }),
  )

/** The pages with the scenes of a shooting day. */
export async function sidesFile(
  context: Context,
  { document }: Pick<Source, 'document'>,
  { report, ...request }: Pick<ExportRequest, 'report' | 'name' | 'edition'>,
): Promise<{ content: Uint8Array; extension: string }> {
  const { services, accountId } = context
  const { dayId = '' } = report ?? {}
  const parts = await services.workers.run(accountId, 'sides-of-day', { version: document, dayId })
  const content = await services.workers.run(accountId, 'print-sides', await sidesJobs(context, parts, request))
  if (!content) throw invalid('No scenes to export for this day.')
  return { content, extension: 'pdf' }
}
