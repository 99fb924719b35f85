/*
 * Makes the PDFs that go out with a script: one that reads without marks and, where possible, one
 * that shows what changed since a version its readers already had. sentScript settles on a single
 * base for everybody from the papers sent before and hands back its id as baseId.
 * changesForReaders takes that id from the row and makes further files only where a reader's own
 * earlier version is another one. Both find their bases through versionsBefore and write through
 * changesSince, so they agree on what counts as earlier.
 */
import type { Calls, ExportRequest, Id } from '#protocol'
import type { Context } from '../context'
import { printJob } from '../exports/print-job'
import { writtenFile } from '../exports/written-file'
import type { DistributionRow, DraftRow, ScriptRow, SnapshotRow } from '../store/rows'
import { type Changes, keepPaper, papersBefore } from './distributions'

/**
 * There are no changes where no snapshot of the draft is named, no earlier version serves as a
 * base, or nothing differs from it.
 */
export interface SentFiles {
  fileId: string
  changes?: Changes & { baseId: Id }
}

interface Found {
  draft: DraftRow
  script: ScriptRow
}

type Wanted = Pick<Calls['create-distribution']['params'], 'draftId' | 'snapshotId' | 'title' | 'style'>

/** Which version each reader had, by address, and what the others have: the last finished revision. */
async function versionsBefore(context: Context, { id: snapshotId, draftId, changeId }: SnapshotRow) {
  const { store } = context
  // Newest first matters: the find for usual below takes the first coloured snapshot, which has to
  // be the latest.
  const older = store.list('snapshots', 'draftId = ? AND changeId < ? ORDER BY changeId DESC', draftId, changeId)
  const byId = new Map(older.map((snapshot) => [snapshot.id, snapshot]))
  const had = new Map<string, SnapshotRow>()
  for (const [email, papers] of await papersBefore(context, { draftId, data: { kind: 'script' } })) {
    // Papers of this very snapshot are passed over, so sending it again still compares with what
    // came before. Papers whose version isn't among the older snapshots drop out too.
    const versions = papers.flatMap(({ data }) =>
      data.snapshotId === snapshotId ? [] : (byId.get(data.snapshotId ?? '') ?? []),
    )
    const [last] = versions.toSorted((a, b) => b.changeId - a.changeId)
    if (last) had.set(email, last)
  }
  return { had, usual: older.find(({ info }) => info.revisionColor) }
}

/** What most readers have; of several, the oldest, so that nothing is left out that is new to many. */
function versionOfMost({ had, usual }: Awaited<ReturnType<typeof versionsBefore>>): SnapshotRow | undefined {
  const readers = new Map<SnapshotRow, number>()
  for (const version of had.values()) readers.set(version, (readers.get(version) ?? 0) + 1)
  // With three readers at changeId 40, three at 25 and one at 60, the tie goes to 25. Readers
  // without an earlier paper don't count, and usual steps in only when nobody had one.
  const [most] = [...readers].sort(([a, many], [b, more]) => more - many || a.changeId - b.changeId)
  return most?.[0] ?? usual
}

const requestFor = ({ title, style = {} }: Wanted): ExportRequest => {
  // Stars and colours are taken out here so that the plain file never gets them; changesSince puts
  // them back for its own.
  const { showStars: _stars, colorMode: _colors, ...look } = style
  return {
    exportKind: 'document',
    format: 'pdf',
    name: title,
    edition: 'velmorapro',
    titlePage: true,
    sceneNumbers: true,
    ...look,
  }
}

/** The script with all that changed since a version, marked and in words; nothing where nothing did. */
async function changesSince(
  context: Context,
  wanted: Wanted,
  { draft, script }: Found,
  [before, snapshot]: readonly [SnapshotRow, SnapshotRow],
): Promise<Changes | undefined> {
  const { services, accountId } = context
  const { showStars = true, colorMode = 'by-revision' } = wanted.style ?? {}
  const request = requestFor(wanted)
  const marks = { compareBase: before.id, showStars, star: '*', colorText: colorMode !== 'none', colorMode }
  const source = { draft, script, snapshot, document: services.drafts.stored(draft.id, snapshot.changeId) }
  // The words need a base version whatever the look. With no stars and colorMode 'none',
  // versionsToPrint would leave the base out, so stars are forced on for this job alone; the file
  // below keeps the chosen look.
  const job = await printJob(context, source, { ...request, ...marks, showStars: true })
  const changelog = await services.workers.run(accountId, 'changes-in-words', job)
  if (changelog === undefined) return undefined
  const own = { ...request, ...marks, hideDeletions: true }
  const { content } = await writtenFile(context, draft.id, own, [snapshot.id, before.id])
  return { fileId: await keepPaper(context, script, content), changelog }
}

const versionOf = ({ store }: Context, { draftId, snapshotId }: Pick<Wanted, 'draftId' | 'snapshotId'>) => {
  // A snapshot of another draft counts as none, since its changeId can't be compared with this
  // draft's.
  const snapshot = snapshotId === undefined ? undefined : store.find('snapshots', snapshotId)
  return snapshot?.draftId === draftId ? snapshot : undefined
}

/** A script as it reads, and once more with all that changed since most of its readers had it. */
export async function sentScript(context: Context, wanted: Wanted, found: Found): Promise<SentFiles> {
  const { draftId, snapshotId } = wanted
  const plain = { ...requestFor(wanted), hideChanges: true, hideDeletions: true }
  const { content } = await writtenFile(context, draftId, plain, snapshotId === undefined ? [] : [snapshotId])
  const fileId = await keepPaper(context, found.script, content)
  const snapshot = versionOf(context, wanted)
  const before = snapshot && versionOfMost(await versionsBefore(context, snapshot))
  const changes = before && (await changesSince(context, wanted, found, [before, snapshot]))
  return { fileId, changes: changes && { ...changes, baseId: before.id } }
}

/** The changes since what each of these readers had, by address. Who had what most have gets what its sender has seen. */
export async function changesForReaders(
  context: Context,
  { draftId, data }: DistributionRow,
  found: Found,
  emails: readonly string[],
): Promise<Map<string, Changes | 'usual' | undefined>> {
  const snapshot = versionOf(context, { draftId, snapshotId: data.snapshotId })
  if (!snapshot) return new Map(emails.map((email) => [email, 'usual']))
  const { had, usual } = await versionsBefore(context, snapshot)
  // Keyed by base version, so readers who had the same one share a file. The base of the sent file
  // is there from the start and costs no work.
  const made = new Map<Id | undefined, Changes | 'usual' | undefined>([[data.baseId, 'usual']])
  for (const email of emails) {
    const before = had.get(email.toLowerCase()) ?? usual
    // It asks has, not get, because undefined is a finished answer: nothing changed. Waiting for
    // each in turn lets the next reader find it.
    if (!made.has(before?.id))
      made.set(before?.id, before && (await changesSince(context, { ...data, draftId }, found, [before, snapshot])))
  }
  return new Map(emails.map((email) => [email, made.get((had.get(email.toLowerCase()) ?? usual)?.id)]))
}
