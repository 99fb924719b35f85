import { logger } from './log'
import type { Pictures } from './pictures'
import type { Store } from './store/store'

const log = logger('housekeeping')
const day = 24 * 3_600_000

/** Erases what was deleted a month ago and forgets sessions that nobody can come back to. */
function tidyUp(store: Store, pictures: Pictures): void {
  const monthAgo = Date.now() - 30 * day
  const erased = store.column('scripts', 'id', 'deletedAt < ?', monthAgo)
  store.atomically(() => {
    store.remove('scripts', 'deletedAt < ?', monthAgo)
    store.remove('projects', 'deletedAt < ?', monthAgo)
    store.remove('sessions', 'expiresAt < ? OR endedAt < ?', monthAgo, monthAgo)
    store.remove('oneTimeTokens', 'expiresAt < ?', Date.now())
  })
  for (const scriptId of erased) pictures.removeAll('scripts', scriptId)
  log.info('tidied up')
}

/** Now and every day; ends when the returned function is called. What fails, as on a full disk, can wait a day. */
export function keepTidy(store: Store, pictures: Pictures): () => void {
  const tidy = () => {
    try {
      tidyUp(store, pictures)
    } catch (error) {
      log.error('nothing could be tidied up', error)
    }
  }
  tidy()
  const timer = setInterval(tidy, day)
  return () => clearInterval(timer)
}
