/*
 * Keeps track of recordings, both the finished files and the progress of those being made.
 * Beginning writes a row and an entry in memory, progress changes the memory alone, and the end
 * writes the last status back and drops the entry. Progress and end need a recording under way for
 * the draft, so callers check that first. A lookup for downloads finds finished recordings and
 * applies the access rules of their draft and script.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { documentTitle } from '#domain/document'
import { isUuid } from '#domain/ids'
import type { Role } from '#domain/roles'
import type { ExportStatus, Id } from '#protocol'
import { demandExport, draftFor } from '../access'
import type { Context } from '../context'
import { notFound } from '../refusal'
import type { RecordingRow } from '../store/rows'
import type { Store } from '../store/store'

/**
 * The end has to name one of the two final states; a recording can't end while still generating.
 */
type Ended = Partial<ExportStatus> & { state: 'ready' | 'failed' }

/** Grows over all recordings of a draft, also when the server starts anew. */
const counterAfter = (before?: ExportStatus): number => Math.max(Date.now(), (before?.counter ?? 0) + 1)

/** A recording for somebody who may hear the script, and take it out of the house. */
export function recordingFor({ store, accountId, services }: Context, id: Id, role: Role = 'readonly') {
  const recording = store.first('recordings', "id = ? AND state = 'ready'", id)
  if (!recording) throw notFound()
  // The role is checked on the draft, the right to export on the script. Both have to hold before
  // name and path are given out.
  const { draft, script } = draftFor(store, accountId, recording.draftId, role)
  demandExport(store, accountId, script)
  const title = documentTitle({ title: script.title, subtitle: script.info.subtitle })
  // Slashes would read as folders in a file name: "Day 1/2" becomes "Day 1-2.mp3".
  const name = `${title.replace(/[/\\]/g, '-')}.mp3`
  return { draft, script, name, path: services.recordings.path(script.id, id) }
}

/** Whole scripts as they are heard, and how far those are that are being made: of a draft one at a time. */
export class Recordings {
  readonly folder: string
  /**
   * Keyed by draft, which is what limits a draft to one recording at a time.
   */
  private readonly underWay = new Map<Id, { id: Id; status: ExportStatus }>()

  constructor(
    private readonly store: Store,
    dataFolder: string,
  ) {
    this.folder = join(dataFolder, 'recordings')
    const message = 'The server was restarted before the recording was finished.'
    // Memory is empty after a start, so rows still marked as under way belong to work that nobody
    // goes on with. They end as failed, with a higher counter.
    for (const { id, data } of store.list('recordings', 'state = ?', 'under way'))
      this.keep(id, { ...data, counter: counterAfter(data), state: 'failed', reason: 'fault', message })
  }

  private keep(id: Id, data: ExportStatus): void {
    // The state is written twice, as a column for queries and inside the data, and the two have to
    // agree.
    this.store.update('recordings', id, { state: data.state as RecordingRow['state'], data })
  }

  /** Of the recording of a draft that was begun last. */
  status(draftId: Id): ExportStatus | undefined {
    const latest = 'draftId = ? ORDER BY createdAt DESC LIMIT 1'
    return this.underWay.get(draftId)?.status ?? this.store.first('recordings', latest, draftId)?.data
  }

  begin(id: Id, begun: Omit<ExportStatus, 'counter'>): void {
    const { draft: draftId, script: scriptId } = begun
    // Comes before the removal below, which may delete the very row whose counter is to be
    // surpassed. With 500 before and a clock at 400, the next is 501.
    const status = { ...begun, counter: counterAfter(this.status(draftId)) }
    this.store.remove('recordings', "draftId = ? AND state = 'failed'", draftId)
    this.store.insert('recordings', { id, draftId, scriptId, createdAt: Date.now(), state: 'under way', data: status })
    this.underWay.set(draftId, { id, status })
  }

  /**
   * Without an id it asks whether anything is under way for the draft. With one, it also tells an
   * earlier recording from the one that took its place.
   */
  isUnderWay(draftId: Id, id = this.underWay.get(draftId)?.id): boolean {
    return id !== undefined && this.underWay.get(draftId)?.id === id
  }

  /**
   * Progress isn't written to the store. After a restart the row still has the status from the
   * beginning.
   */
  goOn(draftId: Id, changes: Partial<ExportStatus>): ExportStatus {
    const { id, status: before } = this.underWay.get(draftId)!
    const status = { ...before, ...changes, counter: counterAfter(before) }
    this.underWay.set(draftId, { id, status })
    return status
  }

  end(draftId: Id, changes: Ended): ExportStatus {
    const { id } = this.underWay.get(draftId)!
    const status = this.goOn(draftId, changes)
    this.underWay.delete(draftId)
    // A finished recording takes the id made from its content, a failed one keeps the id it began
    // with.
    const { exportId = id } = status
    if (exportId !== id) {
      // An earlier recording with the same content has to go first, so that its id is free for
      // this row.
      this.store.remove('recordings', 'id = ? AND draftId = ?', exportId, draftId)
      this.store.update('recordings', id, { id: exportId })
    }
    this.keep(exportId, status)
    return status
  }

  /** Where a recording lies, or will lie. */
  path(scriptId: Id, id: Id): string {
    // Both ids become parts of a path, so whatever isn't a UUID is refused before it can name
    // another place.
    if (!isUuid(scriptId) || !isUuid(id)) throw new Error('Recordings have ids of their own')
    return join(this.folder, scriptId, `${id}.mp3`)
  }

  remove(scriptId: Id, id: Id): void {
    // Deletes the file alone and doesn't mind if it is missing; the row is left to the caller.
    rmSync(this.path(scriptId, id), { force: true })
  }

  removeAll(scriptId: Id): void {
    if (isUuid(scriptId)) rmSync(join(this.folder, scriptId), { recursive: true, force: true })
  }
}
