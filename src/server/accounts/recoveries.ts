import { newId } from '#domain/ids'
import type { Id } from '#protocol'
import type { Services } from '../context'
import { Refusal } from '../refusal'

/** Keeps work that could not become operations, written down. The answer names it, for people who ask for help. */
export function keepForRecovery(
  { store, recoveryRoom }: Pick<Services, 'store' | 'recoveryRoom'>,
  accountId: Id,
  reason: string,
  data: Uint8Array,
): string {
  if (store.bytesOfLong('recoveries', 'data', 0, 'accountId = ?', accountId) + data.length > recoveryRoom)
    throw new Refusal(
      'too-large',
      'There is no more room for unsynced work. Your profile lists what was kept: open some of it as new scripts first.',
    )
  const id = newId()
  const reference = id.slice(0, 8)
  store.insert('recoveries', { id, reference, accountId, reason, time: Date.now() }, { data })
  return reference
}
