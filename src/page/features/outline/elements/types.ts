import type { DocumentAnalysis } from '#domain/layout'

/** Somebody or some place that the script names, and how much of it there is. */
export interface NamedCount {
  name: string
  count: number
}

declare module '#page/core' {
  interface Subscriptions {
    /** By their names in the cues; the same object as long as nothing in it changes. */
    characters: () => DocumentAnalysis['characters'] | undefined
    /** Who speaks, by lines of dialogue. */
    'speaking-characters': () => readonly NamedCount[]
    /** Where scenes play, by their number. */
    'scene-locations': () => readonly NamedCount[]
  }
}
