import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    Templates: 'Modèles',
    '%1 management': 'Gestion : %1',
    'School management': 'Gestion des écoles',
    'Organization management': 'Gestion des organisations',
    Teams: 'Équipes',
    Type: 'Type',
  },
}
