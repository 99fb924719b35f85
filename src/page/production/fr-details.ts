import type { Dictionary } from '#page/core'

/** What is said where one thing of the schedule is looked at and edited, in French. */
export const detailsTexts: Dictionary['texts'] = {
  'Please use a time of day: 7:30 or 19:30.': 'Écrivez une heure : 7:30 ou 19:30.',
  'Please use a whole number.': 'Écrivez un nombre entier.',
  'Please use minutes, or minutes and seconds: 2 or 2:10.':
    'Écrivez des minutes, ou des minutes et des secondes : 2 ou 2:10.',
}
