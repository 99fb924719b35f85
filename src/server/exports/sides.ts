/*
 * Turns the scenes of a shooting day into print jobs, one for each part of a script, and has a
 * worker make one PDF of them. sidesFile first lets a worker read the parts from the schedule,
 * then sidesJob finds the version, rights and label of each. Scenes that can't be shown are named
 * instead, as long as something else can be.
 */
import { missingSides, type PaperLanguageId, paperLanguages, type ScriptSides } from '#domain/reports/papers'
import type { ExportRequest } from '#protocol'
import { draftFor, exportRule, findScript, mayOpenDraft } from '../access'
import type { Context } from '../context'
import { invalid } from '../refusal'
import type { SidesJob } from '../workers/export'
import { printJob, type Source } from './print-job'

/**
 * What the pages of these scenes are made of, each script as it was published. Of those that are gone, or that the asker
 * may not read, the scenes are named; where that are all, it is refused.
 */
export async function sidesJob(
  context: Context,
  asked: readonly ScriptSides[],
  { name, edition }: Pick<ExportRequest, 'name' | 'edition'>,
  language: PaperLanguageId = 'en',
): Promise<SidesJob> {
  const { store, services, accountId } = context
  const found = asked.map((part) => {
    // Where the published version is gone, the script's main draft stands in, as it is now. The
    // right to open is checked on whichever draft was found.
    const filed = store.find('snapshots', part.versionId)
    const draftId = filed?.draftId ?? findScript(store, part.scriptId)?.mainDraftId ?? ''
    return { ...part, filed, draftId, isThere: mayOpenDraft(store, accountId, draftId) }
  })
  const there = found.filter(({ isThere }) => isThere)
  // If no part may be opened, all are tried after all, so that draftFor refuses and the asker gets
  // its error. One refusal, also from exportRule, ends the whole job.
  const parts = await Promise.all(
    (there.length > 0 ? there : found).map(async ({ filed, draftId, sceneIds, day = '' }) => {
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
      // A script without a title goes by its project's name, as in 'Estuary  Day 1 of 2'; an empty
      // half leaves no gap.
      const film = script.title || store.find('projects', script.projectId ?? '')?.name
      return { job: await printJob(context, source, request), label: [film, day].filter(Boolean).join('  ') }
    }),
  )
  const missing = found.flatMap(({ isThere, scenes }) => (isThere ? [] : scenes))
  return { parts, missing: missingSides(paperLanguages[language], missing, asked[0]?.day) }
}

/** The pages with the scenes of a shooting day. */
export async function sidesFile(
  context: Context,
  { document }: Pick<Source, 'document'>,
  { report, ...request }: Pick<ExportRequest, 'report' | 'name' | 'edition'>,
  language: PaperLanguageId = 'en',
): Promise<{ content: Uint8Array; extension: string }> {
  const { services, accountId } = context
  const { dayId = '' } = report ?? {}
  // The day is read from the stored schedule, so scenes moved later don't count.
  const parts = await services.workers.run(accountId, 'sides-of-day', { version: document, dayId, language })
  const content = await services.workers.run(
    accountId,
    'print-sides',
    await sidesJob(context, parts, request, language),
  )
  // A day without scenes gives no parts and so no content, which is refused here.
  if (!content) throw invalid('No scenes to export for this day.')
  return { content, extension: 'pdf' }
}
