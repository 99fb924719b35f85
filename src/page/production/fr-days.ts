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
  'Assign a location to this day before fetching weather data.': 'Donnez un lieu à ce jour avant de demander la météo.',
  'Daily forecast data available only for the next 8 days':
    'Les prévisions ne sont disponibles que pour les 8 prochains jours',
  'Fetch weather data': 'Demander la météo',
  'No forecast available for that day — showing the furthest one available.':
    'Aucune prévision pour ce jour : voici la plus lointaine qui existe.',
  'No forecast service is set up. Only the sun is known.':
    "Aucun service de prévisions n'est configuré. Seul le soleil est connu.",
  'The day’s location needs an address with map coordinates before weather can be fetched.':
    'Le lieu du jour doit avoir une adresse avec des coordonnées pour que la météo puisse être demandée.',
  'You don’t have permission to edit this day.': "Vous n'avez pas le droit de modifier ce jour.",
}
