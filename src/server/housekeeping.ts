import { dirname, join } from 'node:path'
import { setImmediate as othersFirst } from 'node:timers/promises'
import type { Time } from '#protocol'
import type { Services } from './context'
import { removeUnfinished } from './kept-files'
import { logger } from './log'
import { eraseDeleted, fewRows, type Kept, removeOrphans, untilDone } from './scripts/erasing'
import { removeCopies } from './store/opening'
import type { Store } from './store/store'
import { packChanges } from './sync/change-log'
import { forgetHandouts } from './teams/assignments'
import { shownUnderBell } from './views'

const log = logger('housekeeping')
const day = 24 * 3_600_000

type House = Kept & Pick<Services, 'exports'>

/** What people have put away or seen, and what lies below all that the bell still shows. */
const past = `accountId = ? AND createdAt < ? AND (archived = 1 OR bookmarked = 0 AND (seen = 1 OR id NOT IN (${shownUnderBell})))`

export async function removeOldNotifications(store: Store, olderThan: Time): Promise<void> {
  for (const accountId of store.column('accounts', 'id', 'true')) {
    await untilDone(() => store.removeSome('notifications', fewRows, past, accountId, olderThan, accountId))
  }
}

const keptFolders = ['images', 'recordings', 'table-reads']

/** Emails that never arrived, where nobody can see it. */
const unseen = `failedAt < ? AND id NOT IN (
  SELECT mailId FROM distributionLinks WHERE mailId IS NOT NULL UNION SELECT mailId FROM invitations WHERE mailId IS NOT NULL)`

/** Erases what was deleted a month ago and forgets sessions that nobody can come back to. */
async function tidyUp(house: House): Promise<void> {
  const { store, clips, exports } = house
  const monthAgo = Date.now() - 30 * day
  store.atomically(() => {
    store.remove('sessions', 'expiresAt < ? OR endedAt < ?', monthAgo, monthAgo)
    store.remove('oneTimeTokens', 'expiresAt < ?', Date.now())
    store.remove('mails', unseen, monthAgo)
  })
  forgetHandouts(store)
  await eraseDeleted(house, monthAgo)
  removeOrphans(house, monthAgo)
  await removeOldNotifications(store, monthAgo)
  store.remove('projects', 'deletedAt < ?', monthAgo)
  for (const draftId of store.column('drafts', 'id', 'true'))
    do await othersFirst()
    while (await packChanges(store, draftId, Date.now() - day))
  removeCopies(dirname(store.file), monthAgo)
  for (const folder of keptFolders) await removeUnfinished(join(dirname(store.file), folder), Date.now() - day)
  clips.removeUnheard()
  exports.removeOld()
  await untilDone(() => store.shrink())
  store.emptyLog()
  log.info('tidied up')
}

/** Now and every day; ends when the returned function is called. What fails, as on a full disk, can wait a day. */
export function keepTidy(house: House): () => void {
  const tidy = () =>
    tidyUp(house).catch((error: unknown) => {
      if (!house.store.isClosed) log.error('nothing could be tidied up', error)
    })
  void tidy()
  const timer = setInterval(tidy, day)
  return () => clearInterval(timer)
}
