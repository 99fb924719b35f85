/*
 * Registers the gallery's event, which changes nothing, its details dialog and its search, and
 * declares the names and payloads that go with them in the page's types.
 */
import { defineEvents, defineFeature, type System } from '#page/core'
import { fuzzySearch, pickListResults, UiDetailsDialog } from '#page/kit'

const places = ['Tide office', 'Harbour wall', 'Chapel', 'Net loft'].map((label) => ({ id: label, label }))

declare global {
  interface Window {
    /** The gallery's system: tests look at what was dispatched. */
    system: System
  }
}

declare module '#page/core' {
  interface Events {
    /** Does nothing but stand in the history. */
    'gallery-pressed': { what: string }
  }
  interface Modals {
    'gallery-details': undefined
  }
  interface Forms {
    gallery: { hidden?: boolean }
  }
  interface UiValues {
    gallery: string | number
  }
}

export const galleryFeature = defineFeature({
  name: 'gallery',
  events: defineEvents({ 'gallery-pressed': () => undefined }),
  modals: {
    'gallery-details': () => (
      <UiDetailsDialog title="Ines Varga" subtitle="Appears in 14 scenes">
        Keeps the tide tables, and has never seen the sea.
      </UiDetailsDialog>
    ),
  },
  searches: {
    // Answers under the id "gallery", which the location field passes as its searchId. An empty
    // query gives an empty list, not all four places.
    gallery: (_context, query) => ({
      dbUpdates: [pickListResults('gallery', query ? fuzzySearch(query, ['label'], places) : [])],
    }),
  },
})
