/*
 * Holds the French texts of the help feature, keyed by the English ones that the components give
 * to `translate` as their second argument.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'The guides could not be loaded.': "Les guides n'ont pas pu être chargés.",
    'Your message has arrived. Thank you.': 'Votre message est bien arrivé. Merci.',
    account: 'compte',
    script: 'scénario',
    Billing: 'Facturation',
    Other: 'Autre',
    'I hereby grant the %1 development team access to my script for debugging purposes. Access is granted temporarily (for the duration necessary to resolve my issue) and confidentially (all developers who are granted access must be under an NDA).':
      "J'autorise l'équipe de développement de %1 à accéder à mon scénario pour en corriger les erreurs. L'accès est temporaire (le temps de résoudre mon problème) et confidentiel (tous les développeurs concernés sont tenus au secret).",
    'We are here to help': 'Nous sommes là pour vous aider',
    'Go back to search': 'Revenir à la recherche',
    'What are you having trouble with?': 'Avec quoi avez-vous un problème\u00a0?',
    'Choose...': 'Choisir...',
    'Error sending request': "Erreur lors de l'envoi",
    'More details': 'Plus de détails',
    'Report a problem': 'Signaler un problème',
    'Contact support to resolve an issue': "Contacter l'assistance pour résoudre un problème",
    'Feature request': 'Proposer une idée',
    'Have an idea how we might make your work easier? Tell us!':
      'Une idée pour vous faciliter le travail\u00a0? Dites-la-nous\u00a0!',
    'Search our help center...': "Chercher dans l'aide...",
    'Browse all guides': 'Tous les guides',
    'Clear search': 'Effacer la recherche',
    'Debug Support': 'Aide au diagnostic',
    'Open Console': 'Ouvrir la console',
    'Reload App': "Recharger l'application",
    'Reset offline cache': 'Vider le cache hors ligne',
    'Inspect state': "Inspecter l'état",
    'Download state': "Télécharger l'état",
    'Upload state': "Envoyer l'état",
    Details: 'Détails',
    Help: 'Aide',
  },
}
