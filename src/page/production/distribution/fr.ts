import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    '%1 on their way': '%1 en route',
    '%1 opened': '%1 ouverts',
    '%1 recipients': '%1 destinataires',
    '1 recipient': '1 destinataire',
    '%1 people have a paper of a day that is gone: %2.': '%1 personnes ont un document pour un jour supprimé : %2.',
    '1 person has a paper of a day that is gone: %1.': '1 personne a un document pour un jour supprimé : %1.',
    'The next distribution tells those who get it.': "Le prochain envoi l'apprendra à ses destinataires.",
    'Whoever has one of these is told that it is no longer in force: %1':
      "Qui a l'un de ces documents apprend qu'il n'est plus valable : %1",
    'They have one and don’t get this email: %1': 'En ont un et ne reçoivent pas cet e-mail : %1',
    '%1 with Changes': '%1 avec modifications',
    'Add Member': 'Ajouter',
    'Add recipient %1': 'Ajouter %1',
    "Adding someone to this group later won't give them access to this distribution.":
      "Qui rejoint ce groupe plus tard n'aura pas accès à cet envoi.",
    'Blue Revision': 'Révision bleue',
    'Delete Group': 'Supprimer le groupe',
    'Distribution is only available in the desktop app.': "L'envoi se fait depuis l'application de bureau.",
    "Don't show this again": 'Ne plus afficher',
    Downloaded: 'Ouvert',
    'Email Subject': "Objet de l'e-mail",
    Enable: 'Activer',
    'Send each version to those who work with it, and see who has opened it.':
      "Envoyez chaque version à celles et ceux qui s'en servent, et voyez qui l'a ouverte.",
    'Error preparing distribution. Please try again or contact support.':
      "L'envoi n'a pas pu être préparé. Réessayez ou écrivez à l'assistance.",
    'Group name': 'Nom du groupe',
    Groups: 'Groupes',
    'Incomplete auto-generated changelog – please cross-check with script preview':
      'Liste établie automatiquement et incomplète : comparez avec le scénario',
    Message: 'Message',
    'Never arrived': 'Jamais arrivé',
    'New Distribution': 'Nouvel envoi',
    'New group': 'Nouveau groupe',
    'No distributions yet': "Aucun envoi pour l'instant",
    'On its way': 'En route',
    'Open in app': "Ouvrir dans l'application",
    'PDF settings': 'Réglages du PDF',
    'Please review the attached distribution.': 'Merci de lire le document joint.',
    'Please write your message to the recipients below.': 'Écrivez ici votre message aux destinataires.',
    'Recipient group': 'Groupe de destinataires',
    Recipients: 'Destinataires',
    'Remove %1': 'Retirer %1',
    'Scene 12 now plays at night.': 'La scène 12 se passe maintenant la nuit.',
    'Select a group...': 'Choisir un groupe...',
    'Send Distribution': 'Envoyer',
    'These emails never arrived: %1': 'E-mails jamais arrivés : %1',
    'The ferry is gone from scene 30.': 'Le bac a disparu de la scène 30.',
    'Whoever has an older version also gets the script with its changes marked:':
      'Qui a une version plus ancienne reçoit aussi le scénario avec ses modifications marquées :',
  },
}
