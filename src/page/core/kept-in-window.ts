import type { Id } from '#domain/ids'
import type { System } from './system'
import type { AppDb, AppEvent, EffectsMap, EventContext } from './types'

interface Kept<T> {
  accountId?: Id
  value: T
}

/**
 * Something that a window goes on with when it is loaded again, as long as the same writer is in it. `keep` handles the
 * event that follows each change of it; `resume` runs when the page starts.
 */
export const keptInWindow = <T>(
  key: string,
  valueIn: (db: AppDb) => T | undefined,
  resumed: (value: T) => AppEvent,
) => ({
  keep: ({ db }: EventContext): EffectsMap => {
    const value = valueIn(db)
    const kept: Kept<T> | undefined = value && { accountId: db.currentAccount?.id, value }
    return { storage: { session: { [key]: kept } } }
  },
  resume: ({ components, db, dispatch }: System): void => {
    const kept = components.storage.get(key, 'session') as Kept<T> | undefined
    if (kept && kept.accountId === db.currentAccount?.id) dispatch(resumed(kept.value))
  },
})
