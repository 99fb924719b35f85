/*
 * Turns an export request into the content of a file and its extension. The exported function
 * checks access, settles which snapshots are meant and merges the export rule into the request;
 * only then is a writer chosen, because the choice depends on the finished request. The writers
 * share one source of document, draft, script and optional snapshot, and those defined here leave
 * the formatting to a worker that runs under the account. What can't be written or has nothing in
 * it ends in a thrown refusal, not in an empty file.
 */
import type { ExportRequest, Id } from '#protocol'
import { draftFor, exportRule } from '../access'
import type { Context } from '../context'
import { invalid, notFound, Refusal } from '../refusal'
import type { SnapshotRow } from '../store/rows'
import { noteExported } from './exported-versions'
import { paperFile } from './papers'
import { printJob, type Source } from './print-job'
import { lastFiled } from './versions'

type Writer = (
  context: Context,
  source: Source,
  request: ExportRequest,
) => Promise<{ content: Uint8Array | string; extension: string }>

const nothingToPrint: Partial<Record<NonNullable<ExportRequest['area']>, string>> = {
  revisions: 'No page has changed.',
  sides: 'This character has no scene to print.',
  pages: 'The script has no such page.',
}

const bookWriter =
  (format: 'word' | 'epub', extension: string): Writer =>
  async ({ services, account }, { document, script }) => {
    const { id, title, info } = script
    const content = await services.workers.run(account.id, 'write-book', {
      format,
      document,
      id,
      title,
      author: info.writtenBy ?? '',
      writer: account.name ?? '',
      language: info.settings?.language,
      dataFolder: services.pictures.dataFolder,
    })
    return { content, extension }
  }

/** Whoever gets the file finds in it what the script's project has tagged. */
function categoriesOf({ store }: Context['services'], { script: { projectId } }: Source) {
  // A script without a project, or whose project isn't found, gives undefined here, so the writer
  // gets no categories instead of an error.
  const project = projectId === undefined ? undefined : store.find('projects', projectId)
  return project && Object.values(project.info.settings.production.tags)
}

const writers: Partial<Record<ExportRequest['format'], Writer>> = {
  async pdf(context, source, request) {
    const { services, accountId } = context
    const { draft, snapshot } = source
    // An empty result means that there was nothing to print; it isn't thrown here, so that the
    // caller can still try another version.
    const print = async (version: Source) =>
      services.workers.run(accountId, 'print', await printJob(context, version, request))
    let content = await print(source)
    // Only a plain request for changed pages gets a second try: once a base or a snapshot was
    // named, an empty result is the answer to exactly that question.
    const filed =
      content || request.area !== 'revisions' || request.compareBase || snapshot ? undefined : lastFiled(context, draft)
    if (filed) {
      // Snapshot and document have to be swapped together, or the pages of one version would be
      // printed under the data of another.
      const document = services.drafts.stored(draft.id, filed.changeId)
      content = await print({ ...source, snapshot: filed, document })
    }
    if (!content && request.exportKind === 'comments') throw invalid('There are no open comments to print.')
    // A request without an area counts as full, which has no sentence of its own and so gets the
    // general one.
    if (!content) throw invalid(nothingToPrint[request.area ?? 'full'] ?? 'There is nothing to print.')
    return { content, extension: 'pdf' }
  },
  async fdx(context, source, request) {
    const { services, accountId } = context
    const { draft, snapshot } = source
    noteExported(context, draft.id, snapshot?.changeId ?? services.drafts.version(draft.id))
    const content = await services.workers.run(accountId, 'write-final-draft', {
      ...(await printJob(context, source, request)),
      revisionOrder: source.script.info.settings?.revisionOrder,
      categories: categoriesOf(services, source),
    })
    return { content, extension: 'fdx' }
  },
  word: bookWriter('word', 'docx'),
  epub: bookWriter('epub', 'epub'),
  async text({ services, accountId }, { document }, { paragraphIds }) {
    const content = await services.workers.run(accountId, 'write-text', { format: 'text', document, paragraphIds })
    return { content, extension: 'txt' }
  },
}

function writerOf({ exportKind, format }: ExportRequest): Writer | undefined {
  if (exportKind === 'schedule-report') return format === 'pdf' ? paperFile : undefined
  // Outlines and comments exist as PDF only, while a document may take each format in the table.
  // Undefined becomes the refusal in writtenFile.
  const canWrite = exportKind === 'document' || (['outline', 'comments'].includes(exportKind) && format === 'pdf')
  return canWrite ? writers[format] : undefined
}

function snapshotOf({ store }: Context, draftId: Id, snapshotId: Id | undefined): SnapshotRow | undefined {
  if (!snapshotId) return undefined
  // The draft is part of the query, so the id of another draft's snapshot counts as not found.
  const [snapshot] = store.list('snapshots', 'id = ? AND draftId = ?', snapshotId, draftId)
  if (!snapshot) throw notFound()
  return snapshot
}

/** A file for somebody who may take the script out of its house. Of two snapshots the newer is written, against the other. */
export async function writtenFile(
  context: Context,
  draftId: Id,
  asked: ExportRequest,
  snapshotIds: readonly Id[] = [],
) {
  const { store, services, accountId } = context
  const { draft, script } = draftFor(store, accountId, draftId, 'readonly')
  // Nothing but empty pages.
  if (asked.exportKind === 'document' && draft.branchScope?.scriptVisible === false)
    throw invalid('This copy holds only a part of the script. Export the main draft.')
  const compared = snapshotIds.flatMap((id) => snapshotOf(context, draftId, id) ?? [])
  // With change ids 12 and 30, the snapshot is 30 and the base 12, in whatever order they were
  // asked for. With one id there is no base, and a compareBase in the request stays as it was.
  const [snapshot, base] = compared.sort((a, b) => b.changeId - a.changeId)
  // The order of the spreads matters: the export rule comes last and wins over what was asked.
  const request: ExportRequest = { ...asked, ...(base && { compareBase: base.id }), ...exportRule(context, script) }
  const write = writerOf(request)
  if (!write) throw new Refusal('not-available', 'This server cannot write this kind of file yet.')
  const document = services.drafts.stored(draftId, snapshot?.changeId)
  return write(context, { document, draft, script, snapshot }, request)
}
