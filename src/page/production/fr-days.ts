import type { Dictionary } from '#page/core'

/** What the days of a shoot say, in French. */
export const dayTexts: Dictionary['texts'] = {
  All: 'Toutes',
  'Auto-sort strips': 'Trier les bandes automatiquement',
  Calendar: 'Calendrier',
  'Day Out of Days': 'Présences par jour',
  DOOD: 'Présences',
  Hold: 'Attente',
  'INFEASIBLE: no day is left on which everybody can come for strip %1.':
    'IMPOSSIBLE : il ne reste aucun jour où tout le monde peut venir pour la bande %1.',
  'Next month': 'Mois suivant',
  'Previous month': 'Mois précédent',
  'No.': 'N°',
  Strips: 'Bandes',
  'Total Days': 'Jours',
  Work: 'Travail',
}
