import { idMadeOf, newId } from '#domain/ids'
import { keyText } from '#domain/paths'
import type { Id, SyncSession, Topic } from '#protocol'
import type { Services } from '../context'
import { Refusal } from '../refusal'

/**
 * A page may go before it hears that its work is safe, and the next one hands it over once more. With nothing unsent a draft
 * at one version has one text; of unsent words nobody can say so.
 */
export function idOfSettled(accountId: Id, topic: Topic, session: unknown): Id | undefined {
  const { baseId, inFlight, pending } = (session ?? {}) as Partial<SyncSession>
  const isSettled = baseId !== undefined && !inFlight && pending?.length === 0
  return isSettled ? idMadeOf('recovery', accountId, keyText(topic), String(baseId)) : undefined
}

/** Keeps work that could not become operations, written down. The answer names it, for people who ask for help. */
export function keepForRecovery(
  { store, recoveryRoom }: Pick<Services, 'store' | 'recoveryRoom'>,
  accountId: Id,
  reason: string,
  data: Uint8Array,
  id = newId(),
): string {
  const reference = id.slice(0, 8)
  // What was opened as a new script has its name.
  if (store.count('recoveries', 'id = ?', id) > 0 || store.find('scripts', id)) return reference
  if (store.bytesOfLong('recoveries', 'data', 0, 'accountId = ?', accountId) + data.length > recoveryRoom)
    throw new Refusal(
      'too-large',
      'There is no more room for unsynced work. Your profile lists what was kept: open some of it as new scripts first.',
    )
  store.insert('recoveries', { id, reference, accountId, reason, time: Date.now() }, { data })
  return reference
}
