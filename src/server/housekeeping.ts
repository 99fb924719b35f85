import { dirname } from 'node:path'
import { setImmediate as othersFirst } from 'node:timers/promises'
import type { Id } from '#protocol'
import type { Services } from './context'
import { logger } from './log'
import { removeCopies } from './store/opening'
import type { Store } from './store/store'
import { packChanges } from './sync/change-log'
import { forgetHandouts } from './teams/assignments'

const log = logger('housekeeping')
const day = 24 * 3_600_000

type Kept = Pick<Services, 'store' | 'pictures' | 'clips' | 'recordings'>

/** Rows and pages that are erased between two requests of others. */
const fewRows = 50

/** Answers whether there may be more to do; others get their turns in between. */
async function untilDone(step: () => boolean): Promise<void> {
  while (step()) await othersFirst()
}

/** A long script takes long to erase. Nobody sees it any more, so it may go in pieces. */
async function eraseScript(store: Store, scriptId: Id): Promise<void> {
  for (const draftId of store.column('drafts', 'id', 'scriptId = ?', scriptId)) {
    await untilDone(() => store.removeSome('latestChanges', fewRows, 'draftId = ?', draftId))
    await untilDone(() => store.removeSome('packedChanges', 1, 'draftId = ?', draftId))
    await untilDone(() => store.removeSome('snapshots', 1, 'draftId = ?', draftId))
  }
  store.remove('scripts', 'id = ?', scriptId)
}

/** Erases what was deleted a month ago and forgets sessions that nobody can come back to. */
async function tidyUp({ store, pictures, clips, recordings }: Kept): Promise<void> {
  const monthAgo = Date.now() - 30 * day
  store.atomically(() => {
    store.remove('sessions', 'expiresAt < ? OR endedAt < ?', monthAgo, monthAgo)
    store.remove('oneTimeTokens', 'expiresAt < ?', Date.now())
  })
  forgetHandouts(store)
  for (const scriptId of store.column('scripts', 'id', 'deletedAt < ?', monthAgo)) {
    await eraseScript(store, scriptId)
    pictures.removeAll('scripts', scriptId)
    clips.removeAll(scriptId)
    recordings.removeAll(scriptId)
  }
  store.remove('projects', 'deletedAt < ?', monthAgo)
  for (const draftId of store.column('drafts', 'id', 'true'))
    do await othersFirst()
    while (await packChanges(store, draftId, Date.now() - day))
  removeCopies(dirname(store.file), monthAgo)
  clips.removeUnheard()
  await untilDone(() => store.shrink())
  store.emptyLog()
  log.info('tidied up')
}

/** Now and every day; ends when the returned function is called. What fails, as on a full disk, can wait a day. */
export function keepTidy(kept: Kept): () => void {
  const tidy = () =>
    tidyUp(kept).catch((error: unknown) => {
      if (!kept.store.isClosed) log.error('nothing could be tidied up', error)
    })
  void tidy()
  const timer = setInterval(tidy, day)
  return () => clearInterval(timer)
}
