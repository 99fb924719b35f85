import type { Connection } from './socket/connections'
import type { RecordRef } from './views'

/** Those that are read from many rows, anew for each who sees them. */
const lists = new Set<RecordRef[0]>(['deskData', 'assignments'])
const moment = 500
const mostInMoment = 3

interface Told {
  times: number
  held: Map<string, RecordRef>
}
const told = new WeakMap<Connection, Told>()

/** After a moment it hears of all that was held back; while there is more, it hears of it once in each. */
function begin(connection: Connection, times: number, tell: (records: readonly RecordRef[]) => void): Told {
  const state: Told = { times, held: new Map() }
  told.set(connection, state)
  setTimeout(() => {
    told.delete(connection)
    if (state.held.size === 0) return
    begin(connection, mostInMoment, tell)
    tell([...state.held.values()])
  }, moment).unref()
  return state
}

/**
 * What a connection is told now. When a whole class does something at once, its teacher's page doesn't get the same long
 * lists for each of them: `tell` sends those together a moment later.
 */
export function newsFor(
  connection: Connection,
  records: readonly RecordRef[],
  tell: (records: readonly RecordRef[]) => void,
): readonly RecordRef[] {
  const listed = records.filter(([branch]) => lists.has(branch))
  if (listed.length === 0) return records
  const state = told.get(connection) ?? begin(connection, 0, tell)
  if (state.times < mostInMoment) {
    state.times += 1
    return records
  }
  for (const record of listed) state.held.set(record.join('/'), record)
  return records.filter((record) => !listed.includes(record))
}
