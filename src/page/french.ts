import type { Dictionary } from '#page/core'

/** All that the page says in French before a wing has come: each folder has its own. */
export const french = import.meta.glob<Dictionary>(['./fr.ts', './*/fr.ts', './features/*/fr.ts'], {
  import: 'fr',
  eager: true,
})
