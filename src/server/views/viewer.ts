import type { Id } from '#protocol'
import type { Services } from '../context'
import type { Store } from '../store/store'

/** For whom a record is read: everybody sees their own part of it. */
export interface Viewer {
  store: Store
  services: Services
  accountId: Id
  sessionId: Id | undefined
}
