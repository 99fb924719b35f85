import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  keys: {
    'shortcuts.view': 'Affichage',
  },
  texts: {
    Confetti: 'Confettis',
    Commands: 'Commandes',
    Search: 'Rechercher',
    'Search commands': 'Rechercher une commande',
    'Search commands...': 'Rechercher une commande...',
    'Search scripts': 'Rechercher un scénario',
    'Open script': 'Ouvrir un scénario',
    'Go to project': 'Aller à un projet',
    'Search projects': 'Rechercher un projet',
    "Open script '%1'": 'Ouvrir le scénario « %1 »',
    'Add Link': 'Ajouter un lien',
    'Command palette': 'Palette de commandes',
    'Show Scripts': 'Afficher les scénarios',
    'Keyboard shortcuts': 'Raccourcis clavier',
    'Comments and notes': 'Commentaires et notes',
  },
}
