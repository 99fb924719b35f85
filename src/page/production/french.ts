import type { Dictionary } from '#page/core'

/** What film production says in French, but for `fr.ts` beside this: that belongs to what leads here. */
export const french = import.meta.glob<Dictionary>('./*/fr.ts', { import: 'fr', eager: true })
