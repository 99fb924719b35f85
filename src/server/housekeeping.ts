import { logger } from './log'
import type { Store } from './store/store'

const log = logger('housekeeping')
const day = 24 * 3_600_000

/** Erases what was deleted a month ago and forgets sessions that nobody can come back to. */
export function tidyUp(store: Store): void {
  const monthAgo = Date.now() - 30 * day
  store.atomically(() => {
    store.remove('scripts', 'deletedAt < ?', monthAgo)
    store.remove('projects', 'deletedAt < ?', monthAgo)
    store.remove('sessions', 'expiresAt < ? OR endedAt < ?', monthAgo, monthAgo)
    store.remove('oneTimeTokens', 'expiresAt < ?', Date.now())
  })
  log.info('tidied up')
}

/** Now and every day; ends when the returned function is called. */
export function keepTidy(store: Store): () => void {
  tidyUp(store)
  const timer = setInterval(() => tidyUp(store), day)
  return () => clearInterval(timer)
}
