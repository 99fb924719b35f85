import type { ExportRequest } from '#protocol'
import { draftFor, findScript } from '../access'
import type { Context } from '../context'
import { exportRule } from '../export-rule'
import { invalid } from '../refusal'
import { printJob, type Source } from './print-job'

/** The pages of the scripts with the scenes of a shooting day, as they were published. Each script is asked for the right. */
export async function sidesFile(
  context: Context,
  { document }: Pick<Source, 'document'>,
  { report, name, edition }: Pick<ExportRequest, 'report' | 'name' | 'edition'>,
): Promise<{ content: Uint8Array; extension: string }> {
  const { services, store, accountId } = context
  const { dayId = '' } = report ?? {}
  const parts = await services.threads.run(accountId, 'sides-of-day', { version: document, dayId })
  const jobs = parts.map(({ scriptId, versionId, sceneIds }) => {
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
  })
  const content = await services.threads.run(accountId, 'print-sides', await Promise.all(jobs))
  if (!content) throw invalid('No scenes to export for this day.')
  return { content, extension: 'pdf' }
}
