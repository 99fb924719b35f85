/*
 * Holds the French wording for the texts of opening, saving and leaving drafts. Each entry is
 * found by its full English sentence and not by the short key that translate gets as well:
 * 'Browser offline limit' here belongs to the call with 'sync.offline-limit'. The English text in
 * the code and the key here must therefore agree to the letter. Whoever rewords one has to change
 * the other in the same step, or the French entry no longer matches.
 */
import type { Dictionary } from '#page/core'

/**
 * Punctuation is part of a key: the sentence about data security has a long dash first and a plain
 * hyphen after it, and "Syncing..." ends in three single dots. The mark %1 must stay in the
 * translation, as the reference ID takes its place. Two keys with the same wording can't stand
 * side by side, so a sentence that is used in several places shares one translation. That is also
 * why the notes on automatic saving have two entries, one for a script and one for a document. The
 * reader is addressed as "vous" throughout.
 */
export const fr: Dictionary = {
  texts: {
    'Insufficient rights to edit this document': 'Vous ne pouvez pas modifier ce document',
    'Error loading draft': "Le document n'a pas pu être chargé",
    'This document is archived. Restore it from the desk before opening it.':
      "Ce document est archivé. Sortez-le des archives sur le bureau avant de l'ouvrir.",
    'This document requires restoration, but your pending changes could not be saved locally. Keep this document open and export a copy before leaving.':
      "Ce document doit être restauré, mais vos dernières modifications n'ont pas pu être enregistrées ici. Gardez-le ouvert et exportez une copie avant de partir.",
    'Your latest changes were kept': 'Vos dernières modifications ont été conservées',
    'The server went back to an earlier copy of its data, which lacks them. You can open the script as you had it as a new one.':
      'Le serveur est revenu à une copie antérieure de ses données, où elles manquent. Vous pouvez ouvrir le scénario tel que vous l’aviez comme un nouveau.',
    Show: 'Afficher',
    'We had to reset local changes. If data needs to be recovered, contact support with reference ID: %1':
      "Des modifications locales ont dû être annulées. Pour les récupérer, contactez l'assistance avec la référence : %1",
    'Could not write to disk on exit.': "L'écriture sur le disque a échoué à la fermeture.",
    'You are offline, and this script is not stored on this computer. It opens as soon as you are online again.':
      "Vous êtes hors ligne et ce scénario n'est pas enregistré sur cet ordinateur. Il s'ouvrira dès que vous serez reconnecté.",
    'This script was deleted, or it is no longer shared with you.':
      "Ce scénario a été supprimé, ou il n'est plus partagé avec vous.",
    'This script is open in another window now.': 'Ce scénario est maintenant ouvert dans une autre fenêtre.',
    'This change is too large to be saved online': 'Cette modification est trop grande pour être enregistrée en ligne',
    'A single paragraph holds more text than the server takes. Keep a copy of the script on this computer; it then opens again as it was before the change.':
      "Un seul paragraphe contient plus de texte que le serveur n'en accepte. Gardez une copie du scénario sur cet ordinateur ; il s'ouvrira ensuite tel qu'il était avant la modification.",
    'Save a copy and reopen': 'Enregistrer une copie et rouvrir',
    'This document is being restored. Please open it again once restoration finishes.':
      'Ce document est en cours de restauration. Rouvrez-le quand elle sera terminée.',
    'Changes that you made offline could not be restored. They are kept on this computer, and the script is read-only until they are saved online.':
      "Des modifications faites hors ligne n'ont pas pu être restaurées. Elles restent sur cet ordinateur, et le scénario est en lecture seule jusqu'à leur enregistrement en ligne.",
    'You are in session mode, so we cannot save your data while offline. Continuing without internet connectivity will lead to data loss.':
      "Votre session est temporaire : rien n'est enregistré hors ligne. Continuer sans connexion fera perdre des données.",
    'Offline. Saved locally.': 'Hors ligne. Enregistré ici.',
    'Offline. Not saved.': 'Hors ligne. Non enregistré.',
    'Browser offline limit': 'Limite hors ligne du navigateur',
    'We cannot guarantee data security – or offer support - if you continue working from the browser while offline. Please go online to sync regularly.':
      'Nous ne pouvons garantir ni vos données ni notre assistance si vous continuez hors ligne dans le navigateur. Reconnectez-vous régulièrement pour synchroniser.',
    'You have been offline for more than 10 minutes. Please use the app for extended offline work – the browser app is for online work only.':
      "Vous êtes hors ligne depuis plus de 10 minutes. Pour travailler longtemps hors ligne, utilisez l'application installée : celle du navigateur est faite pour le travail en ligne.",
    'Saved and synced.': 'Enregistré et synchronisé.',
    'Syncing...': 'Synchronisation...',
    'We save your script automatically': "Votre scénario s'enregistre tout seul",
    'We save your document automatically': "Votre document s'enregistre tout seul",
    'You can read this document, but not edit it.': 'Vous pouvez lire ce document, mais pas le modifier.',
    'Branch copy': 'Copie',
    "This draft doesn't have access to the script": "Cette version n'a pas accès au scénario",
  },
}
