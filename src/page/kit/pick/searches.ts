/*
 * Lets lists be filled by searches that are registered elsewhere. The event finds the search by
 * its id and hands back the effects that it returns. The matches lie in the UI state under that
 * same id, where the subscription reads them, so a late answer takes the same way as an immediate
 * one.
 */
import type { PathOp } from '#domain/operations'
import { at, defineEvents, defineSubscriptions, type EffectsMap, type EventContext, set } from '#page/core'
import type { Match } from '../search/fuzzy-search'

/** Looks for a text; what it finds it stores with `pickListResults`, now or when an answer comes. */
export type PickListSearch = (context: EventContext, query: string) => EffectsMap | undefined

declare module '#page/core' {
  interface Registries {
    /** Searches behind lists that are filled from elsewhere. */
    searches: Record<string, PickListSearch>
  }
  interface UiState {
    pickListResults?: Readonly<Record<string, readonly Match<unknown>[]>>
  }
  interface Events {
    'pick-list-search': { searchId: string; query: string }
  }
  interface Subscriptions {
    'pick-list-results': (searchId: string) => readonly Match<unknown>[] | undefined
  }
}

/**
 * Each id has its own place, so lists with different ids don't overwrite each other's matches.
 */
export const pickListResults = (searchId: string, matches: readonly Match<unknown>[]): PathOp =>
  set(['ui', 'pickListResults', searchId], matches)

export const events = defineEvents({
  'pick-list-search': (context, { searchId, query }) => {
    const search = context.registry('searches')[searchId]
    // An unregistered id is a programming error and fails loudly.
    if (!search) throw new Error(`Nobody searches for '${searchId}'`)
    return search(context, query)
  },
})

export const subscriptions = defineSubscriptions({
  'pick-list-results': (searchId) => at('ui', 'pickListResults', searchId),
})
