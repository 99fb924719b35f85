import type { Dictionary } from '#page/core'

/** What the days of a shoot say, in French. */
export const dayTexts: Dictionary['texts'] = {
  'Auto-sort strips': 'Trier les bandes automatiquement',
  'INFEASIBLE: no day is left on which everybody can come for strip %1.':
    'IMPOSSIBLE : il ne reste aucun jour où tout le monde peut venir pour la bande %1.',
}
