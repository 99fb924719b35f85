/*
 * Passes what the host's updater reports on to the pages as desktop events, and starts its checks.
 * Without an updater or a feed address nothing is started and the returned methods do nothing.
 * Otherwise the handlers are registered first, then comes the first check.
 */
import type { DesktopEvent } from '#protocol'
import type { ShellHost } from './host/types'
import { logger } from './log'

const log = logger('updates')
const hour = 3_600_000

export interface Updates {
  /** Nothing where this program isn't updated by itself. */
  isOffered: boolean
  check: () => void
  install: () => void
}

/** Looks for newer versions at the address that the program was built with, at start and every hour. */
export function startUpdates(
  { updater }: Pick<ShellHost, 'updater'>,
  feed: string | undefined,
  tell: (...events: DesktopEvent[]) => void,
): Updates {
  if (!updater || !feed) return { isOffered: false, check: () => undefined, install: () => undefined }
  // Set by the first progress and cleared by an error alone, so once a download has begun, neither
  // the timer nor `check` asks the updater again, even after it has finished.
  let isDownloading = false
  updater.start(feed, {
    progress(percent) {
      isDownloading = true
      tell(['update-progress', { percent }])
    },
    available: () => log.info('update-available'),
    notAvailable() {
      log.info('update-not-available')
      tell(['update-not-available', {}])
    },
    error(error) {
      isDownloading = false
      log.warn('update-check-error', error)
      tell(['update-error', { message: error.message }])
    },
    downloaded() {
      log.info('update-downloaded')
      tell(['update-progress', { percent: 100 }], ['update-downloaded', {}])
    },
  })
  const look = () => {
    if (!isDownloading) updater.check()
  }
  look()
  // `unref` keeps the timer from holding the process open.
  setInterval(look, hour).unref()
  return {
    isOffered: true,
    check() {
      look()
      tell(['update-checking', {}])
    },
    install: () => updater.install(),
  }
}
