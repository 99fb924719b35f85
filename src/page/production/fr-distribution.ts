import type { Dictionary } from '#page/core'

/** What the letters of a production say while they are written, in French. */
export const distributionTexts: Dictionary['texts'] = {
  '%1 opened': '%1 ouverts',
  '%1 recipients': '%1 destinataires',
  'Add Member': 'Ajouter',
  'Add recipient %1': 'Ajouter %1',
  "Adding someone to this group later won't give them access to this distribution.":
    "Qui rejoint ce groupe plus tard n'aura pas accès à cet envoi.",
  'Delete Group': 'Supprimer le groupe',
  Distribute: 'Envoyer',
  Distribution: 'Envois',
  'Distribution is only available in the desktop app.': "L'envoi se fait depuis l'application de bureau.",
  Downloaded: 'Ouvert',
  'Email Subject': "Objet de l'e-mail",
  'Error preparing distribution. Please try again or contact support.':
    "L'envoi n'a pas pu être préparé. Réessayez ou écrivez à l'assistance.",
  'Group Name': 'Nom du groupe',
  Groups: 'Groupes',
  Message: 'Message',
  'New Distribution': 'Nouvel envoi',
  'New Group': 'Nouveau groupe',
  'New group': 'Nouveau groupe',
  'No distributions yet': "Aucun envoi pour l'instant",
  'Open in App': "Ouvrir dans l'application",
  'Please review the attached distribution.': 'Merci de lire le document joint.',
  'Please write your message to the recipients below.': 'Écrivez ici votre message aux destinataires.',
  Reload: 'Actualiser',
  'Send Distribution': 'Envoyer',
}
