import { newId } from '#domain/ids'
import type { Id } from '#protocol'
import type { Store } from '../store/store'

/** Keeps work that could not become operations, written down. The answer names it, for people who ask for help. */
export function keepForRecovery(store: Store, accountId: Id, reason: string, data: Uint8Array): string {
  const id = newId()
  const reference = id.slice(0, 8)
  store.insert('recoveries', { id, reference, accountId, reason, time: Date.now() }, { data })
  return reference
}
