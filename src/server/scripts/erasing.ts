import { existsSync, readdirSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setImmediate as othersFirst } from 'node:timers/promises'
import { isUuid, newId } from '#domain/ids'
import type { Id, Time } from '#protocol'
import type { Services } from '../context'
import { logger } from '../log'
import type { Store } from '../store/store'

// What somebody wrote in years takes long to erase. Nobody sees it any more, so it goes in pieces.

const log = logger('housekeeping')

export type Kept = Pick<Services, 'store' | 'pictures' | 'clips' | 'recordings'>

/** Rows that are erased between two requests of others. */
export const fewRows = 50

/** Answers whether there may be more to do; others get their turns in between. */
export async function untilDone(step: () => boolean): Promise<void> {
  while (step()) await othersFirst()
}

async function erase({ store, pictures, clips, recordings }: Kept, scriptId: Id): Promise<void> {
  for (const draftId of store.column('drafts', 'id', 'scriptId = ?', scriptId)) {
    await untilDone(() => store.removeSome('latestChanges', fewRows, 'draftId = ?', draftId))
    await untilDone(() => store.removeSome('packedChanges', 1, 'draftId = ?', draftId))
    await untilDone(() => store.removeSome('snapshots', 1, 'draftId = ?', draftId))
  }
  store.remove('scripts', 'id = ?', scriptId)
  pictures.removeAll('scripts', scriptId)
  clips.removeAll(scriptId)
  recordings.removeAll(scriptId)
}

/** Erases what was deleted before this time. */
export async function eraseDeleted(kept: Kept, before: Time): Promise<void> {
  for (const scriptId of kept.store.column('scripts', 'id', 'deletedAt < ?', before)) await erase(kept, scriptId)
}

/** The account that has the scripts of those who have left, until these are erased. */
export const nobody = 'nobody'

/** Takes all scripts from an account that is about to go, so that it can go at once; `eraseLeft` does the rest. */
export function leaveScripts(store: Store, accountId: Id): void {
  const ids = store.column('scripts', 'id', 'ownerId = ?', accountId)
  // Where an address would be stands what nobody can guess, so that no mail and no sign-in leads there.
  if (ids.length > 0 && !store.find('accounts', nobody))
    store.insert('accounts', { id: nobody, email: newId(), createdAt: Date.now(), settings: {}, info: {} })
  for (const id of ids) store.update('scripts', id, { ownerId: nobody, deletedAt: 1 })
}

const underWay = new WeakSet<Store>()

/** What isn't done when the server ends is done after its next start. */
export async function eraseLeft(kept: Kept): Promise<void> {
  const { store } = kept
  if (underWay.has(store)) return
  underWay.add(store)
  try {
    const next = () => store.column('scripts', 'id', 'ownerId = ? LIMIT 1', nobody)[0]
    for (let scriptId = next(); scriptId !== undefined; scriptId = next()) await erase(kept, scriptId)
  } catch (error) {
    if (!store.isClosed) log.error('the scripts of a deleted account were not erased', error)
  } finally {
    underWay.delete(store)
  }
}

/** Files of scripts that are no more. Data that was put back from a backup may lack the latest scripts for a while. */
export function removeOrphans({ store, pictures: { dataFolder } }: Kept, olderThan: Time): void {
  for (const place of ['images/scripts', 'table-reads', 'recordings']) {
    const folder = join(dataFolder, place)
    const ids = existsSync(folder) ? readdirSync(folder).filter(isUuid) : []
    for (const id of ids)
      if (store.count('scripts', 'id = ?', id) === 0 && statSync(join(folder, id)).mtimeMs < olderThan)
        rmSync(join(folder, id), { recursive: true, force: true })
  }
}
