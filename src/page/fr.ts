import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Back to desk': 'Retour au bureau',
    'Subject of your question or request (optional)': 'Sujet de votre question ou demande (facultatif)',
    'An error occurred. Please contact support if you require assistance.':
      "Une erreur s'est produite. Contactez l'assistance si vous avez besoin d'aide.",
    'Something could not be shown. Your work is not affected.':
      "Un élément n'a pas pu être affiché. Votre travail n'est pas touché.",
    'Describe the issue you encountered:': 'Décrivez le problème que vous avez rencontré :',
    'Please describe what you were doing when this error occurred...':
      'Dites-nous ce que vous faisiez quand cette erreur est survenue...',
    'This could not be sent. Please try again in a moment.': "L'envoi a échoué. Réessayez dans un instant.",
    'Thank you! Your message has been sent to support.': "Merci ! Votre message a été envoyé à l'assistance.",
    'I require assistance': "J'ai besoin d'aide",
    'Tell us what’s happening with your upgrade.': 'Dites-nous ce qui se passe avec votre mise à jour.',
    'Describe the problem…': 'Décrivez le problème…',
    'Upgrade required': 'Mise à jour nécessaire',
    'Reload to continue.': 'Rechargez la page pour continuer.',
    'Upgrade later': 'Mettre à jour plus tard',
  },
}
