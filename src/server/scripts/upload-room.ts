import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Id, UploadRoomUse } from '#protocol'
import type { FreeSpace } from '../free-space'
import { isUnfinished } from '../kept-files'
import type { Pictures } from '../pictures/pictures'
import { Refusal } from '../refusal'
import type { Store } from '../store/store'
import { Turns } from '../turns'
import type { Recordings } from '../voices/recordings'

/** Files with two names take room once. */
async function bytesIn(folder: string, known: Set<number>): Promise<number> {
  let sum = 0
  for (const name of await readdir(folder).catch(() => [])) {
    if (isUnfinished(name)) continue
    const file = await stat(join(folder, name)).catch(() => undefined)
    if (!file || known.has(file.ino)) continue
    known.add(file.ino)
    sum += file.size
  }
  return sum
}

/** What the pictures and recordings of each account take, in all scripts that it owns. Text isn't counted and never refused. */
export class UploadRoom {
  /** Since it was last looked up, nothing has come that isn't in it; something may have gone. */
  private readonly used = new Map<Id, number>()
  private readonly turns = new Turns(1)

  constructor(
    private readonly store: Store,
    private readonly pictures: Pictures,
    private readonly recordings: Recordings,
    private readonly bytes: number,
    private readonly freeSpace: FreeSpace,
  ) {}

  /** What is deleted takes no more room, though it can still come back. */
  async use(accountId: Id): Promise<UploadRoomUse> {
    const known = new Set<number>()
    let used = await bytesIn(this.pictures.folder('profiles', accountId), known)
    const works: UploadRoomUse['works'] = []
    for (const id of this.store.column('scripts', 'id', 'ownerId = ? AND deletedAt IS NULL', accountId)) {
      const pictures = await bytesIn(this.pictures.folder('scripts', id), known)
      const recordings = await bytesIn(join(this.recordings.folder, id), known)
      const script = pictures + recordings > 0 ? this.store.find('scripts', id) : undefined
      used += pictures + recordings
      if (script) works.push({ draftId: script.mainDraftId, title: script.title, pictures, recordings })
    }
    return { used, room: this.bytes, works }
  }

  /** Counts a new file for the account, or refuses it. */
  async take(accountId: Id, size: number): Promise<void> {
    await this.freeSpace.ask(size)
    return this.turns.take(async () => {
      const fits = (used: number | undefined) => used !== undefined && used + size <= this.bytes
      const remembered = this.used.get(accountId)
      const used = remembered !== undefined && fits(remembered) ? remembered : (await this.use(accountId)).used
      this.used.set(accountId, used)
      if (!fits(used)) {
        const room = Math.round(this.bytes / 1e6).toLocaleString('en')
        throw new Refusal('too-large', [
          'There is no more room for pictures and recordings: an account has %1 MB for them.',
          room,
        ])
      }
      this.used.set(accountId, used + size)
    })
  }
}
