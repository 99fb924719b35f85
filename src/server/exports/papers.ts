/*
 * Checks what a client asks of a schedule's printed papers and turns it into a PDF. paperFile
 * gathers the project's names, scripts and contacts around the schedule and hands them with the
 * stored document to a worker. Sides take another road, through sidesFile, because they are made
 * of script pages; of the surroundings they use only the language.
 */
import {
  momentText,
  type PaperChoice,
  type PaperSurroundings,
  paperKinds,
  paperLanguages,
} from '#domain/reports/papers'
import type { ExportRequest } from '#protocol'
import { flag, id, list, oneOf, optional, record, type Shape, textUpTo, upTo } from '#protocol/shape'
import type { Context } from '../context'
import { invalid } from '../refusal'
import type { ScriptRow } from '../store/rows'
import type { StoredVersion } from '../sync/stored-version'
import { contactView } from '../views'
import { sidesFile } from './sides'

/**
 * The limits bound what a single request can make the server hold and work through.
 */
const ids = upTo(20_000, list(id))

/**
 * The cast asserts that this record fits PaperChoice, so a change to that type has to be followed
 * here by hand.
 */
export const paperChoice = record({
  kind: oneOf(...paperKinds),
  boardId: id,
  dayId: optional(id),
  categoryId: optional(id),
  ids: optional(ids),
  view: optional(
    record({
      hidePauses: optional(flag),
      hideColors: optional(flag),
      resourceSort: optional(oneOf('number', 'name', 'script', 'strip')),
      columns: optional(upTo(100, list(id))),
    }),
  ),
  layout: optional(textUpTo(1_000_000)),
  filter: optional(textUpTo(10_000)),
}) as Shape<PaperChoice>

/** What the schedule's project knows beside it. */
function surroundingsOf(
  { store, account, viewer, from }: Context,
  { id: scheduleId, title, projectId }: ScriptRow,
): PaperSurroundings {
  const project = projectId === undefined ? undefined : store.find('projects', projectId)
  // The project's production settings come before the account's. If they name no language the
  // paper is in 'en', even where the account has another.
  const { language = 'en' } = project?.info.settings.production ?? account.info
  const generatedAt = momentText(Date.now(), account.settings.timeZone, language)
  const usual = { scheduleId, filesUrl: from.url, generatedAt }
  // A schedule outside any project still prints, with empty tags, scripts and contacts, under its
  // own title or the word for 'Untitled'.
  if (!project) {
    const production = { tags: {}, tagOrder: [], sluglineColorRules: {}, sluglineColorOrder: [], language }
    return {
      ...usual,
      projectName: title || paperLanguages[language].say('Untitled'),
      production,
      scripts: {},
      contacts: {},
    }
  }
  const scripts = store.list('scripts', 'projectId = ?', project.id)
  return {
    ...usual,
    projectName: project.name,
    production: project.info.settings.production,
    scripts: Object.fromEntries(
      scripts.map(({ id: scriptId, title, info }) => [scriptId, { title, episode: info.settings.episode }]),
    ),
    contacts: Object.fromEntries(
      store.column('contacts', 'id', 'project = ?', project.id).flatMap((contactId) => {
        // Contacts are seen through the asker's eyes: one for which contactView gives nothing is
        // left out of the paper.
        const contact = contactView(viewer, String(contactId))
        return contact ? [[contactId, contact]] : []
      }),
    ),
  }
}

export async function paperFile(
  context: Context,
  { script, document }: { script: ScriptRow; document: StoredVersion },
  request: ExportRequest,
): Promise<{ content: Uint8Array; extension: string }> {
  const { services, accountId } = context
  const { report, name, watermark } = request
  if (!report) throw invalid('There is nothing to print.')
  const surroundings = surroundingsOf(context, script)
  if (report.kind === 'sides') return sidesFile(context, { document }, request, surroundings.production.language)
  const content = await services.workers.run(accountId, 'print-paper', {
    version: document,
    surroundings,
    choice: report,
    title: name,
    watermark,
    dataFolder: services.pictures.dataFolder,
  })
  // The worker answers with nothing when the choice yields no pages, which becomes a refusal
  // instead of an empty file.
  if (!content) throw invalid('There is nothing to print.')
  return { content, extension: 'pdf' }
}
