import { defineEvents, defineFeature } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** Does nothing but stand in the history. */
    'gallery-pressed': { what: string }
  }
  interface UiValues {
    gallery: string | number
  }
}

export const galleryFeature = defineFeature({
  name: 'gallery',
  events: defineEvents({ 'gallery-pressed': () => undefined }),
})
