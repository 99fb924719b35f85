import type { Dictionary } from './dictionaries/translator'

export const fr: Dictionary = {
  texts: {
    Reload: 'Recharger',
    Error: 'Erreur',
    'This could not be loaded. Your work is not affected.': "Le chargement a échoué. Votre travail n'est pas touché.",
    'Browser not supported': 'Navigateur non pris en charge',
    'Download the app or upgrade your browser.': "Téléchargez l'application ou mettez votre navigateur à jour.",
    Undo: 'Annuler',
    'This could not be done. Your text is as it was.': "Cela n'a pas pu se faire. Votre texte est resté tel quel.",
    'Undo conflict with collaborative edits': "L'annulation se heurte aux modifications des autres",
    'Try again': 'Réessayer',
    Text: 'Texte',
    center: 'au centre',
    'Failed to load Draft': "La version n'a pas pu être chargée",
    'Page not found': 'Page introuvable',
    'This server has another address': 'Ce serveur a une autre adresse',
    'Download App': "Télécharger l'application",
    'Go there': 'Y aller',
    'It answers only at %1. If you can’t go there, tell whoever runs it to say in VELMORA_URL how people reach it.':
      "Il ne répond qu'à l'adresse %1. Si elle est inaccessible, demandez à la personne qui le gère d'indiquer dans VELMORA_URL comment on y accède.",
    'Nothing is kept at this address. It may have been copied incompletely.':
      "Il n'y a rien à cette adresse. Elle a peut-être été copiée en partie.",
    'The server restarts in %1 seconds': 'Le serveur redémarre dans %1 secondes',
    'Go on writing. What you type is kept here until the server is back.':
      "Continuez d'écrire. Ce que vous tapez est gardé ici jusqu'au retour du serveur.",
    'There is a new version of %1': 'Il y a une nouvelle version de %1',
    'Reload when it suits you. What you wrote is kept.':
      'Rechargez la page quand cela vous convient. Ce que vous avez écrit est gardé.',
  },
}
