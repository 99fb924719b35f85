/*
 * Holds the French wording of the desktop feature's texts, each under the English text that the
 * feature's code hands to translate as its default. The short names given there as well, such as
 * server.busy, don't appear here, so two calls with the same English words share one entry: both
 * menu.customize-elements and menu.customize say 'Customize elements...'. Rewording an English
 * default therefore means changing its key here too.
 */
import type { Dictionary } from '#page/core'

/**
 * Keys have to match the English character for character, including the three dots at the end and
 * the curved apostrophe in 'Let’s try that again', which other keys write straight. Each %1 must
 * survive in the translation, though it may move: 'Getting %1 ready' puts it first in French. Menu
 * entries are told apart by menu and label, so two entries of one menu shouldn't get the same
 * French. 'Layout...' and 'Page Layout...' do share theirs, but they belong to document menus that
 * are never built together, one for the appId 'quorvel' and one for the others.
 */
export const fr: Dictionary = {
  texts: {
    'Check for app updates': 'Chercher des mises à jour',
    Choose: 'Choisir',
    'Recovered script': 'Scénario récupéré',
    'Cannot use directory for backups': 'Dossier inutilisable pour les sauvegardes',
    'No access rights at chosen directory, please choose different one':
      "Vous n'avez pas accès à ce dossier, choisissez-en un autre",
    'Could not create backup': "La sauvegarde n'a pas pu être créée",
    'Please check disk space or choose different folder': "Vérifiez l'espace disque ou choisissez un autre dossier",
    'recovering %1': 'récupération de %1',
    '%1 (backup of %2)': '%1 (sauvegarde du %2)',
    'Recovered as “%1”': 'Récupéré sous le nom « %1 »',
    'The backup could not be recovered': "La sauvegarde n'a pas pu être récupérée",
    'It stays where it is. Please try again later.': 'Elle reste à sa place. Réessayez plus tard.',
    'Unsupported Windows version': 'Version de Windows non prise en charge',
    "Velmora requires a supported Windows version. You're currently using Windows %1. Some features may not work correctly. Please update to Windows 11 or later. In the near future, the app won't support your system anymore.":
      "Velmora a besoin d'une version récente de Windows. Vous utilisez Windows %1. Certaines fonctions peuvent mal marcher. Passez à Windows 11 ou plus récent. L'application ne prendra bientôt plus votre système en charge.",
    'Unsupported macOS version': 'Version de macOS non prise en charge',
    "Velmora requires a supported macOS version. You're currently using macOS %1. Some features may not work correctly. Please update to macOS 12 or later. In the near future, the app won't support your system anymore.":
      "Velmora a besoin d'une version récente de macOS. Vous utilisez macOS %1. Certaines fonctions peuvent mal marcher. Passez à macOS 12 ou plus récent. L'application ne prendra bientôt plus votre système en charge.",
    'Could not save at location.': "Impossible d'enregistrer à cet endroit.",
    'Choose a different folder.': 'Choisissez un autre dossier.',
    'Log out before changing the app configuration.':
      "Déconnectez-vous avant de changer la configuration de l'application.",
    'An app configuration change is already in progress.': 'Un changement de configuration est déjà en cours.',
    'Apply configuration %1?': 'Appliquer la configuration %1 ?',
    'The app will connect to %1. This clears guest access, cached data, and pending local data. Local backups will be archived in a separate folder. Presentation preferences will be kept.':
      "L'application se connectera à %1. Les accès d'invité, les copies et les données locales en attente seront effacés. Les sauvegardes locales seront rangées dans un dossier à part. Les préférences d'affichage seront gardées.",
    'Accept configuration': 'Accepter la configuration',
    'Use standard Velmora?': 'Utiliser Velmora standard ?',
    'The app will restart. Local backups will be archived in a separate folder.':
      "L'application redémarrera. Les sauvegardes locales seront rangées dans un dossier à part.",
    'The app configuration is invalid. Nothing was changed.':
      "La configuration n'est pas valable. Rien n'a été changé.",
    'Sign out of this installed app before configuring it for another server.':
      'Déconnectez-vous de cette application avant de la configurer pour un autre serveur.',
    'This link is for standard Velmora.': 'Ce lien est fait pour Velmora standard.',
    'Your app is currently set up for %1. Reset your app configuration to use standard Velmora.':
      'Votre application est configurée pour %1. Réinitialisez sa configuration pour utiliser Velmora standard.',
    'This link is for a different Velmora setup.': 'Ce lien est fait pour une autre installation de Velmora.',
    'Your app is currently set up for %1. If you have access, sign in to the Velmora website this link came from, then go to Settings → App → Configure app.':
      "Votre application est configurée pour %1. Si vous y avez accès, connectez-vous au site d'où vient ce lien, puis allez dans Réglages → Application → Configurer l'application.",
    'A different account is logged in': 'Un autre compte est connecté',
    'You are logged in to a different account in the app than in your browser. Please log out of the app first, then open it again from your browser.':
      "Vous n'êtes pas connecté au même compte dans l'application et dans votre navigateur. Déconnectez-vous d'abord de l'application, puis ouvrez-la de nouveau depuis votre navigateur.",
    'Log out': 'Se déconnecter',
    'Break dual dialog': 'Séparer le dialogue simultané',
    'Make dual dialog': 'Créer un dialogue simultané',
    'Document format...': 'Format du document...',
    'Paragraph Type': 'Type de paragraphe',
    Element: 'Élément',
    Highlight: 'Surligner',
    'Layout...': 'Mise en page...',
    'Document info...': 'Informations du document...',
    'Title page...': 'Page de titre...',
    'Page Layout...': 'Mise en page...',
    'Page headers & footers...': 'En-têtes et pieds de page...',
    'Updating...': 'Mise à jour...',
    'Update available': 'Mise à jour disponible',
    'Update %1': 'Mettre à jour %1',
    'Please upgrade in the App Store to continue.': "Mettez l'application à jour dans l'App Store pour continuer.",
    'Restart %1': 'Redémarrer %1',
    'Let’s try that again': 'Réessayons',
    'The update couldn’t be downloaded. Try again, or download the latest app manually.':
      "La mise à jour n'a pas pu être téléchargée. Réessayez, ou téléchargez vous-même la dernière version.",
    'Ready for a fresh start': 'Tout est prêt',
    'The latest version is downloaded. Restart %1 to finish upgrading.':
      'La dernière version est téléchargée. Redémarrez %1 pour terminer la mise à jour.',
    'Getting %1 ready': '%1 se prépare',
    'We’re upgrading your app to the latest version.': 'Nous mettons votre application à jour.',
    'Download complete': 'Téléchargement terminé',
    'Downloading update': 'Téléchargement de la mise à jour',
    'Update download': 'Téléchargement de la mise à jour',
    '%1 will restart to finish the upgrade.': '%1 redémarrera pour terminer la mise à jour.',
    'Taking too long? Download the latest app directly.':
      "C'est trop long ? Téléchargez directement la dernière version.",
    'Download manually': 'Télécharger soi-même',
    'Configure backups': 'Régler les sauvegardes',
    'Choose a directory for automatic backups.': 'Choisissez un dossier pour les sauvegardes automatiques.',
    'Choose backup directory': 'Choisir le dossier',
    'No, thanks': 'Non, merci',
    Open: 'Ouvrir',
    'Basic format...': 'Format de base...',
    'Customize elements...': 'Personnaliser les éléments...',
    'Suggest layout tweaks...': 'Suggérer des ajustements de mise en page...',
    '[Beta] Start tracking changes...': '[Bêta] Commencer à suivre les modifications...',
    'Strike-through': 'Barré',
    'Check spelling...': "Vérifier l'orthographe...",
  },
}
