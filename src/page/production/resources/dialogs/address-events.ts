/*
 * Suggests addresses while somebody types and writes the chosen one to the resource. A search
 * lists the typed words at once and asks the backend after a pause; the answer then fills the same
 * list. ui.addressQuery ties these steps together: a request or an answer whose query is no longer
 * the stored one is dropped. Saving an address clears it, so a late answer can't refill the list.
 */
import type { Id } from '#domain/ids'
import { type Location, setFields } from '#domain/schedule'
import { defineEvents, event, type Registries } from '#page/core'
import { pickListResults } from '#page/kit'
import type { Answered } from '#page/sync'
import type { FoundAddress } from '#protocol'

declare module '#page/core' {
  interface UiState {
    /** What the address field has asked for last. */
    addressQuery?: string
  }
  interface Events {
    'set-address': { resourceId: Id; address: string; location?: Location }
    'find-addresses': { query: string }
    'addresses-found': { query: string } & Answered<{ results: FoundAddress[] }>
  }
}

/**
 * Milliseconds that typing has to rest; a query replaced in the meantime fails the comparison in
 * 'find-addresses' and is never sent.
 */
const pause = 300

/** The typed words themselves come first: no list knows every street. */
const matches = (query: string, found: readonly FoundAddress[]) =>
  pickListResults('addresses', [
    ...(query.trim() === ''
      ? []
      : [{ description: query.trim() }, ...found].map((item) => ({ item, indexes: [], score: 0 }))),
  ])

/**
 * The query is stored untrimmed, exactly as the later events carry it, or their comparison would
 * fail. Below three trimmed characters, as with "Ul", only the typed words are listed.
 */
export const searches: Registries['searches'] = {
  addresses: (_context, query) => ({
    dbUpdates: [matches(query, []), { path: ['ui', 'addressQuery'], set: query }],
    dispatch: query.trim().length < 3 ? [] : [{ event: event('find-addresses', { query }), delayMs: pause }],
  }),
}

export const events = defineEvents({
  'find-addresses': ({ db }, { query }) =>
    db.ui.addressQuery === query
      ? {
          backendRequests: [{ request: ['address-search', { query }], onSuccess: event('addresses-found', { query }) }],
        }
      : undefined,
  'addresses-found': ({ db }, { query, response }) =>
    db.ui.addressQuery === query ? { dbUpdates: [matches(query, response?.results ?? [])] } : undefined,
  /** Coordinates of another address would be wrong for this one. */
  'set-address': (_context, { resourceId, address, location }) => ({
    dbUpdates: [{ path: ['ui', 'addressQuery'], set: undefined }],
    docOps: [setFields(resourceId, { address: address.trim() || undefined, location })],
  }),
})
