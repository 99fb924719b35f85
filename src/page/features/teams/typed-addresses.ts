import type { Id } from '#domain/ids'
import { type AppDb, defineEvents, defineSubscriptions, type EffectsMap, set } from '#page/core'

/** One place for each list: windows that add people to different teams don't undo each other's. */
const keyOf = (id: Id) => `typed-addresses ${id}`

/** Also from an earlier visit. */
const addressesOf = ({ typedAddresses, storedValues }: AppDb['env'], id: Id): string | undefined =>
  typedAddresses?.[id] ?? (storedValues?.[keyOf(id)] as string | undefined)

export const typedAddresses = (db: AppDb, id: Id): string => addressesOf(db.env, id) ?? ''

/** They outlast the page until they are sent: nobody types a class twice. */
export const keepAddresses = (id: Id, text: string): EffectsMap => ({
  dbUpdates: [set(['env', 'typedAddresses', id], text)],
  storage: { current: { [keyOf(id)]: text || undefined } },
})

export const typedEvents = defineEvents({
  'type-addresses': (_context, { id, text }) => keepAddresses(id, text),
})

export const typedSubscriptions = defineSubscriptions({
  'typed-addresses': (id) => (subscribe) => addressesOf(subscribe('env'), id),
})
