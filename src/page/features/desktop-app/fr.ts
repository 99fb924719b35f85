import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Connect the installed app to this server.': "Relier l'application installée à ce serveur.",
    'Install or update': 'Installer ou mettre à jour',
    'Download the Desktop App': "Télécharger l'application de bureau",
    'For the best experience with extended offline support, we recommend downloading our app.':
      "Pour travailler au mieux, même longtemps hors ligne, nous conseillons de télécharger l'application.",
    'This server has no program for your system. %1 works in your browser, also without a connection.':
      "Ce serveur n'a pas de programme pour votre système. %1 marche dans votre navigateur, même hors ligne.",
    'What there is to download could not be loaded.': "Ce qu'il y a à télécharger n'a pas pu être chargé.",
    'Download Intel': 'Télécharger pour Intel',
    'Download Apple Silicon': 'Télécharger pour Apple Silicon',
    'Download now': 'Télécharger',
    "I'm not sure which I need": 'Je ne sais pas lequel prendre',
    'Maybe later': 'Plus tard',
    'After downloading and installing, click the button below to sign yourself into the app.':
      "Après le téléchargement et l'installation, appuyez ici pour vous connecter dans l'application.",
    'Launch app & automatically sign in': "Ouvrir l'application et s'y connecter",
    'Download or update app': "Télécharger ou mettre à jour l'application",
    Configure: 'Configurer',
    'Configure app': "Configurer l'application",
    'Sign out of the installed app first. Allow your browser to open it, then accept the configuration. It will restart.':
      "Déconnectez-vous d'abord de l'application installée. Autorisez votre navigateur à l'ouvrir, puis acceptez la configuration. Elle redémarrera.",
    'Log in to app': "Se connecter dans l'application",
    'After the installed app restarts, log in with your current account.':
      "Après le redémarrage de l'application, connectez-vous avec votre compte actuel.",
    'Reset configuration': 'Réinitialiser la configuration',
    'Change configuration': 'Changer la configuration',
    'Sign out of this installed app, then choose Use standard Velmora on the login screen to reset its configuration.':
      "Déconnectez-vous de cette application, puis choisissez « Utiliser Velmora standard » sur l'écran de connexion.",
    'Sign out of this installed app before connecting it to another server.':
      'Déconnectez-vous de cette application avant de la relier à un autre serveur.',
    'Local Backups Recovery': 'Récupérer une sauvegarde locale',
    'A backup becomes a script of its own. What you have stays as it is.':
      'Une sauvegarde devient un scénario à part. Ce que vous avez reste comme il est.',
    '1 backup': '1 sauvegarde',
    '%1 backups': '%1 sauvegardes',
    Latest: 'La dernière',
    'You are a guest': 'Vous êtes invité',
    'Choose where automatic copies of your scripts are saved.':
      'Choisissez où les copies automatiques de vos scénarios sont enregistrées.',
    'Local backups': 'Sauvegardes locales',
    'Choose a folder for automatic backups on this computer.':
      'Choisissez un dossier pour les sauvegardes automatiques sur cet ordinateur.',
    'Saved when you stop editing a script.': 'Enregistrées quand vous quittez un scénario.',
    'Choose folder': 'Choisir un dossier',
    'Change folder': 'Changer de dossier',
    'We recommend using the desktop app for local backups and extended offline support.':
      "Pour des sauvegardes locales et un long travail hors ligne, nous conseillons l'application de bureau.",
    'Get app': "Obtenir l'application",
    'Opening %1…': 'Ouverture de %1…',
    'Having trouble?': 'Un problème ?',
    "Couldn't prepare the app launch. Please try again.":
      "L'ouverture de l'application n'a pas pu être préparée. Réessayez.",
    "App didn't open?": "L'application ne s'est pas ouverte ?",
    'If your browser asks, allow it to open %1. If nothing happens, check for blocked popups, or download and install the app first.':
      "Si votre navigateur le demande, autorisez-le à ouvrir %1. S'il ne se passe rien, cherchez une fenêtre bloquée, ou téléchargez et installez d'abord l'application.",
    Download: 'Télécharger',
    Backups: 'Sauvegardes',
    App: 'Application',
  },
}
