import { equal } from '#domain/equal'
import { type AppDb, type AppEvent, defineEffects, type System } from '#page/core'
import { localWork, syncClean } from './session'

declare module '#page/core' {
  interface Effects {
    /**
     * The event follows once the server has all that was written. So it does when the line goes, or after `longest`
     * milliseconds: its handler looks at how things are then, and may wait again.
     */
    whenSynced: { event: AppEvent; longest?: number }
  }
}

interface Waiting {
  event: AppEvent
  hadLine: boolean
}

const waiting = new WeakMap<System, readonly Waiting[]>()

/** What was written here or lies on the disk, the server has it. */
export const isSynced = (db: AppDb): boolean => syncClean(db) && !localWork(db).unconfirmed

function goOn(system: System, due: readonly Waiting[]): void {
  const all = waiting.get(system) ?? []
  waiting.set(
    system,
    all.filter((one) => !due.includes(one)),
  )
  for (const one of all) if (due.includes(one)) system.dispatch(one.event)
}

export const effects = defineEffects({
  whenSynced: (system, { event, longest }) => {
    const others = waiting.get(system) ?? []
    if (others.some((other) => equal(other.event, event))) return
    const one = { event, hadLine: system.db.env.connected === true }
    waiting.set(system, [...others, one])
    if (longest !== undefined) setTimeout(() => goOn(system, [one]), longest)
  },
})

export function goOnWhenSynced(system: System): void {
  const all = waiting.get(system)
  if (!all?.length) return
  const { db } = system
  const due = isSynced(db) ? all : all.filter(({ hadLine }) => hadLine && !db.env.connected)
  if (due.length > 0) goOn(system, due)
}
