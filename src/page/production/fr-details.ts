import type { Dictionary } from '#page/core'

/** What is said where one thing of the schedule is looked at and edited, in French. */
export const detailsTexts: Dictionary['texts'] = {
  'Please use a time of day: 7:30 or 19:30.': 'Écrivez une heure : 7:30 ou 19:30.',
  'Please use a whole number.': 'Écrivez un nombre entier.',
  'Please use minutes, or minutes and seconds: 2 or 2:10.':
    'Écrivez des minutes, ou des minutes et des secondes : 2 ou 2:10.',
  'Schedule settings': 'Réglages du plan de travail',
  Conditions: 'Conditions',
  'Low (%1)': 'Minimum (%1)',
  'High (%1)': 'Maximum (%1)',
  Sunrise: 'Lever du soleil',
  Sunset: 'Coucher du soleil',
  'Edit day': 'Modifier le jour',
  'Crew call': "Convocation de l'équipe",
  'Day length': 'Durée du jour',
  Weather: 'Météo',
  'Search sets...': 'Chercher un décor…',
  'No matching sets.': 'Aucun décor trouvé.',
  'Edit strip': 'Modifier la bande',
  'Edit sheet': 'Modifier la fiche',
  'Strip number': 'Numéro de la bande',
  'Sheet number': 'Numéro de la fiche',
  'Setup Time': "Temps d'installation",
  'Edit details': 'Modifier les détails',
  'Not now': 'Plus tard',
  Apply: 'Appliquer',
}
