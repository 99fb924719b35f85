import type { Dictionary } from '#page/core'
import { breakdownTexts } from './fr-breakdown'
import { callSheetTexts } from './fr-call-sheets'
import { contactTexts } from './fr-contacts'
import { dayTexts } from './fr-days'
import { detailsTexts } from './fr-details'
import { distributionTexts } from './fr-distribution'
import { paperTexts } from './fr-papers'
import { publishingTexts } from './fr-publishing'
import { resourceTexts } from './fr-resources'
import { scheduleTexts } from './fr-schedule'
import { shotTexts } from './fr-shots'
import { viewTexts } from './fr-views'

/** All that film production says, in French; what the house says, too, stands in its own dictionary. */
export const fr: Dictionary = {
  keys: {
    'reports.share': 'Part',
    'reports.length': 'Longueur',
    'schedule.board': 'Plan',
  },
  texts: {
    ...breakdownTexts,
    ...callSheetTexts,
    ...contactTexts,
    ...dayTexts,
    ...resourceTexts,
    ...scheduleTexts,
    ...paperTexts,
    ...publishingTexts,
    ...distributionTexts,
    ...shotTexts,
    ...viewTexts,
    ...detailsTexts,
    'Add board': 'Ajouter un plan de travail',
    'Name of the board': 'Nom du plan de travail',
    'No boards yet': "Aucun plan de travail pour l'instant",
  },
}
