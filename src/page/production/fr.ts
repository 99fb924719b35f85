/*
 * Holds the French wording for the places that lead into production, with the English text itself
 * as the key of each entry.
 */
import type { Dictionary } from '#page/core'

/**
 * The glob in `french.ts` reaches only `fr.ts` files one folder down, so this dictionary is not
 * part of `french` and has to be imported separately.
 */
export const fr: Dictionary = {
  texts: {
    'Manage breakdown': 'Gérer le dépouillement',
    'Update Schedule...': 'Mettre à jour le plan de travail…',
    'Publish Schedule': 'Publier le plan de travail',
    'Open Schedule': 'Ouvrir le plan de travail',
    'Breakdown Mode': 'Mode dépouillement',
    'Shot List': 'Découpage',
    Distribution: 'Envois',
    'Breakdown Tags': 'Catégories du dépouillement',
    Contacts: 'Contacts',
    'Launch: Take your script into production': 'Nouveau : passez à la production',
    'Break it down, plan the shooting days, and send out call sheets.':
      'Dépouillez votre scénario, planifiez le tournage et envoyez les feuilles de service.',
    'Hide production banner': 'Cacher ce message',
    Reports: 'Rapports',
    'No schedule access': 'Pas d’accès au plan de travail',
    'contact an admin': 'contactez un administrateur',
  },
}
