import { defineEvents, defineFeature, type System } from '#page/core'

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
  interface UiValues {
    gallery: string | number
  }
}

export const galleryFeature = defineFeature({
  name: 'gallery',
  events: defineEvents({ 'gallery-pressed': () => undefined }),
})
