/*
 * Holds the French wording of messages about syncing, accounts, sharing, files, the assistant,
 * voices, film production and the server, as plain data with no logic of its own. Each entry of
 * `texts` pairs a whole English sentence, which serves as the key, with its French counterpart.
 * Control never passes through here: the object is built once when the module loads, and whoever
 * imports `fr` reads from it. The comments inside group the entries by subject for the reader
 * only, since all of them share one flat set of keys and the grouping has no effect on a lookup.
 */
import type { Dictionary } from '#page/core'

/**
 * A key has to match the English sentence character for character, including the final full stop
 * and the kind of apostrophe: "Guests can’t invite others." has a curly one, "You don't administer
 * this team." a straight one, and swapping them makes a different key. Rewording an English
 * message therefore means changing its key here too. Where a key contains %1, the French keeps the
 * same marker, though it may move: "There are..." style limits such as "You can invite %1 people a
 * day" become "Vous pouvez inviter %1 personnes par jour", so 20 in that place reads "inviter 20
 * personnes". Dropping the marker would lose the value.
 */
export const fr: Dictionary = {
  texts: {
    'You are offline. Your changes are saved as soon as you are connected.':
      'Vous êtes hors ligne. Vos modifications seront enregistrées dès que vous serez connecté.',
    'The server answers, but a proxy in between lets nothing through that you write. Tell whoever runs this server.':
      'Le serveur répond, mais un proxy intermédiaire ne laisse rien passer de ce que vous écrivez. Prévenez la personne qui gère ce serveur.',
    'Working...': 'En cours...',
    'This server takes no error reports.': "Ce serveur ne reçoit pas de rapports d'erreur.",
    'Sending report...': 'Envoi du rapport...',
    'Disk error – cannot work offline': 'Erreur de disque – travail hors ligne impossible',
    'Error accessing script, try again.': "Le scénario n'est pas accessible, réessayez.",
    'No offline support': 'Pas de travail hors ligne',
    'The app cannot access your disk, so we cannot offer offline support.':
      "L'application n'a pas accès à votre disque, le travail hors ligne est impossible.",
    'Sync error': 'Erreur de synchronisation',

    // signing in, and one's account
    'Please sign in first.': "Connectez-vous d'abord.",
    'Please sign in again.': 'Reconnectez-vous.',
    'Please sign in first. Then this link confirms your address.':
      "Connectez-vous d'abord. Ce lien confirmera alors votre adresse.",
    'This sign-in link has expired. Please sign in again.': 'Ce lien de connexion a expiré. Reconnectez-vous.',
    'This way to sign in is not set up on this server.':
      "Cette façon de se connecter n'est pas configurée sur ce serveur.",
    '%1 could not confirm who you are. Please try again.': "%1 n'a pas pu confirmer votre identité. Réessayez.",
    '%1 names no confirmed email address of yours. Sign up with one here.':
      '%1 ne donne aucune adresse e-mail confirmée. Inscrivez-vous ici avec une adresse.',
    'You have an account with this email address already. Sign in as you did before, then connect %1 in your settings.':
      'Vous avez déjà un compte avec cette adresse e-mail. Connectez-vous comme avant, puis reliez %1 dans vos réglages.',
    'Somebody else here signs in with this %1 account.': "Quelqu'un d'autre se connecte ici avec ce compte %1.",
    'Somebody else is signed in here now.': "Quelqu'un d'autre est maintenant connecté ici.",
    'There is an account with this email address already. Please sign in.':
      'Il existe déjà un compte avec cette adresse e-mail. Connectez-vous.',
    'Please enter a valid email address.': 'Saisissez une adresse e-mail valable.',
    '"%1" is not an email address.': "« %1 » n'est pas une adresse e-mail.",
    'Please confirm your email address first.': "Confirmez d'abord votre adresse e-mail.",
    'Please confirm your email address first. A sharing link can be made at once.':
      "Confirmez d'abord votre adresse e-mail. Un lien de partage peut être créé tout de suite.",
    'Please confirm who you are first.': "Confirmez d'abord votre identité.",
    'Passwords have at least 8 characters.': 'Un mot de passe a au moins 8 caractères.',
    'Password needs 8 characters minimum': 'Le mot de passe doit avoir au moins 8 caractères',
    'This account is set up already.': 'Ce compte est déjà configuré.',
    'Enter the code from your authenticator app.': "Saisissez le code de votre application d'authentification.",
    'This code is wrong or was used before.': 'Ce code est incorrect ou a déjà servi.',
    'This code is wrong or has expired.': 'Ce code est incorrect ou a expiré.',
    'This code is not valid.': "Ce code n'est pas valable.",
    'Two-factor authentication is on already.': "L'authentification à deux facteurs est déjà activée.",
    'This took too long. Please start again.': 'Cela a pris trop de temps. Recommencez.',
    'This took too long. Please sign in again.': 'Cela a pris trop de temps. Reconnectez-vous.',
    'This took too long. Please start again in your settings.':
      'Cela a pris trop de temps. Recommencez dans vos réglages.',
    'This took too long, or it began in another browser. Please try again.':
      'Cela a pris trop de temps, ou a commencé dans un autre navigateur. Réessayez.',
    'The verification is out of reach. Please try again in a few minutes.':
      'La vérification est injoignable. Réessayez dans quelques minutes.',
    'You are a guest here. Create a free account to do this.':
      'Vous êtes ici en invité. Créez un compte gratuit pour faire cela.',
    'Nobody else administers "%1". Name somebody before you delete your account.':
      "Personne d'autre n'administre « %1 ». Désignez quelqu'un avant de supprimer votre compte.",
    'This API key is not valid.': "Cette clé d'API n'est pas valable.",

    // rights and sharing
    "You don't have the right to do this.": "Vous n'avez pas le droit de faire cela.",
    'Only admins of the script can invite others.':
      "Seuls les administrateurs du scénario peuvent inviter d'autres personnes.",
    'Guests can’t invite others.': "Les invités ne peuvent pas inviter d'autres personnes.",
    'Guests can be invited to a single script only.': 'On ne peut inviter des invités que dans un seul scénario.',
    'Only the link to a single script can offer a copy, and only to people with an account.':
      'Seul le lien vers un seul scénario peut proposer une copie, et seulement à des personnes qui ont un compte.',
    'You can invite %1 people a day. A link invites any number.':
      'Vous pouvez inviter %1 personnes par jour. Un lien en invite autant que vous voulez.',
    'You can share a copy with people of this script.':
      'Vous pouvez partager une copie avec les personnes de ce scénario.',
    "The owner can't leave.": 'Le propriétaire ne peut pas partir.',
    "The owner's share can't be changed.": 'Les droits du propriétaire ne peuvent pas être modifiés.',
    'This is your own script.': "C'est votre propre scénario.",
    'Somebody else has taken up this review.': "Quelqu'un d'autre a déjà accepté cette lecture.",
    'Only a whole thread can be private.': 'Seul un fil entier peut être privé.',
    'This comment is too long.': 'Ce commentaire est trop long.',

    // teams and classes
    "You don't administer this team.": "Vous n'administrez pas cette équipe.",
    "You don't teach this class.": "Vous n'enseignez pas dans cette classe.",
    'Somebody has to administer this team.': "Quelqu'un doit administrer cette équipe.",
    'Somebody has to administer this organization.': "Quelqu'un doit administrer cette organisation.",
    'They are in the team already.': "Cette personne est déjà dans l'équipe.",
    'That team belongs to somebody else.': "Cette équipe appartient à quelqu'un d'autre.",
    'The last email left a moment ago. Please wait a few minutes.':
      'Le dernier e-mail vient de partir. Patientez quelques minutes.',
    'The team owns this account. Release it first, or let another team manage it.':
      "Ce compte appartient à l'équipe. Libérez-le d'abord, ou confiez-le à une autre équipe.",
    "You can't remove yourself.": 'Vous ne pouvez pas vous retirer vous-même.',
    "You can't change your own role.": 'Vous ne pouvez pas changer votre propre rôle.',
    "You can't delete your own account here.": 'Vous ne pouvez pas supprimer votre propre compte ici.',
    'This document belongs to its project and stays there.': 'Ce document appartient à son projet et y reste.',
    'This link has let in as many guests as it can. Please ask for another one.':
      'Ce lien a laissé entrer autant d’invités que possible. Demandez-en un autre.',
    'Only its owner can delete a script.': 'Seul son propriétaire peut supprimer un scénario.',
    'Others have answered here. What they said can’t be hidden from them.':
      'D’autres ont répondu ici. Leurs réponses ne peuvent pas leur être cachées.',
    'This was handed in for an assignment. Only its owner can delete it.':
      'Ce travail a été rendu pour un devoir. Seul son propriétaire peut le supprimer.',

    // scripts, drafts and copies
    Renamed: 'Renommé',
    'Copy published': 'Copie publiée',
    'Copy merged': 'Copie fusionnée',
    'Copy made': 'Copie créée',
    'Version restored': 'Version rétablie',
    'Version filed': 'Version gardée',
    'Review requested': 'Avis demandé',
    'Role changed': 'Rôle changé',
    Unarchived: 'Désarchivé',
    'Info changed': 'Infos changées',
    'Status changed': 'Statut changé',
    'There is a folder named "%1" already.': 'Il y a déjà un dossier nommé « %1 ».',
    'A folder cannot be moved into itself.': 'Un dossier ne peut pas être déplacé dans lui-même.',
    'This folder belongs to another project.': 'Ce dossier appartient à un autre projet.',
    'This script belongs to no project.': "Ce scénario n'appartient à aucun projet.",
    "The main draft can't be archived.": 'La version principale ne peut pas être archivée.',
    'This version of the draft is not known any more.': "Cet état de la version n'est plus connu.",
    'These changes do not fit the document.': 'Ces modifications ne correspondent pas au document.',
    'The drafts have changed since they were compared.': 'Les versions ont changé depuis leur comparaison.',
    'A copy is merged into its own main draft.': 'Une copie se fusionne avec sa propre version principale.',
    'Copies are made of the main draft.': 'Les copies se font à partir de la version principale.',
    'This copy holds only a part of the script.': "Cette copie ne contient qu'une partie du scénario.",
    'This copy holds only a part of the script. Publish the main draft.':
      "Cette copie ne contient qu'une partie du scénario. Publiez la version principale.",
    'This copy holds only a part of the script. Export the main draft.':
      "Cette copie ne contient qu'une partie du scénario. Exportez la version principale.",
    'This status was deleted.': 'Ce statut a été supprimé.',
    'There is no text in this.': 'Il n’y a pas de texte ici.',

    // files
    'This file holds no text.': 'Ce fichier ne contient pas de texte.',
    'There is no text in this file.': "Il n'y a pas de texte dans ce fichier.",
    'This file can’t be read: it is damaged.': 'Ce fichier est illisible : il est endommagé.',
    'This file can’t be read: it is damaged, or no Final Draft script.':
      "Ce fichier est illisible : il est endommagé, ou ce n'est pas un scénario Final Draft.",
    'This file can’t be read: it is damaged, or no Word document.':
      "Ce fichier est illisible : il est endommagé, ou ce n'est pas un document Word.",
    'This file can’t be read: it is damaged, or no PDF.':
      "Ce fichier est illisible : il est endommagé, ou ce n'est pas un PDF.",
    'This file can’t be read: it is no Word document. Files with the ending .doc must be saved as .docx.':
      "Ce fichier est illisible : ce n'est pas un document Word. Les fichiers .doc doivent être enregistrés en .docx.",
    'This PDF is locked with a password. Please import one without.':
      'Ce PDF est protégé par un mot de passe. Importez-en un qui ne le soit pas.',
    'This PDF has too many pages.': 'Ce PDF a trop de pages.',
    'This PDF holds pictures of pages, and no text that could be read.':
      'Ce PDF contient des images de pages, et aucun texte lisible.',
    'This file is too long for one document.': 'Ce fichier est trop long pour un seul document.',
    'This text is too long for one document. Please import it in parts.':
      'Ce texte est trop long pour un seul document. Importez-le en plusieurs parties.',
    'Texts can have up to 10 MB.': "Un texte peut avoir jusqu'à 10 Mo.",
    'Choose .fdx, .fountain, .txt, .md, .docx, .pdf or .zip':
      'Choisissez un fichier .fdx, .fountain, .txt, .md, .docx, .pdf ou .zip',
    'Choose a PDF, Word, RTF, text, Markdown, Excel, or CSV file.':
      'Choisissez un fichier PDF, Word, RTF, texte, Markdown, Excel ou CSV.',
    'Pictures can have up to 20 MB.': "Une image peut avoir jusqu'à 20 Mo.",
    'Only PNG, GIF and JPEG pictures can be used.': 'Seules les images PNG, GIF et JPEG sont acceptées.',
    'There is no more room for pictures and recordings: an account has %1 MB for them.':
      "Il n'y a plus de place pour les images et les enregistrements : un compte dispose de %1 Mo.",
    'There are no open comments to print.': "Il n'y a aucun commentaire ouvert à imprimer.",
    'There is nothing to print.': "Il n'y a rien à imprimer.",
    'No page has changed.': "Aucune page n'a changé.",
    'This character has no scene to print.': "Ce personnage n'a aucune scène à imprimer.",
    'The script has no such page.': "Le scénario n'a pas cette page.",
    'No scenes to export for this day.': 'Aucune scène à exporter pour ce jour.',
    'This server cannot write this kind of file yet.': 'Ce serveur ne sait pas encore écrire ce type de fichier.',
    'This file is no longer here.': "Ce fichier n'est plus là.",
    'This file is no longer here. Please export it again.': "Ce fichier n'est plus là. Exportez-le de nouveau.",

    // the assistant
    'The AI assistant is switched off in your settings.': "L'assistant IA est désactivé dans vos réglages.",
    'No AI model for pictures is set up on this server.':
      "Aucun modèle d'IA pour les images n'est configuré sur ce serveur.",
    'No AI model for videos is set up on this server.':
      "Aucun modèle d'IA pour les vidéos n'est configuré sur ce serveur.",
    'The assistant is still busy with this.': "L'assistant y travaille encore.",
    'The assistant could not finish this.': "L'assistant n'a pas pu terminer.",
    'This was stopped.': 'Cela a été arrêté.',
    'Please say what is to change.': 'Dites ce qui doit changer.',
    'Please say what you want to know.': 'Dites ce que vous voulez savoir.',
    'Please describe what is to be seen first.': "Décrivez d'abord ce que l'on doit voir.",
    'There is no text here yet.': "Il n'y a pas encore de texte ici.",
    'There is no scene to tag yet.': "Il n'y a pas encore de scène à étiqueter.",
    'Somebody has deleted this scene.': "Quelqu'un a supprimé cette scène.",
    'Somebody has deleted this meanwhile.': "Quelqu'un a supprimé cela entre-temps.",
    'Somebody has written a synopsis meanwhile.': "Quelqu'un a écrit un synopsis entre-temps.",
    'These lines have other words by now. Please ask again.':
      'Ces lignes ont changé entre-temps. Demandez-le de nouveau.',
    'Everything in this scene is translated already.': 'Tout est déjà traduit dans cette scène.',
    'Only MP4 and WebM videos can be used.': 'Seules les vidéos MP4 et WebM peuvent être utilisées.',
    'A video is made of a picture in a note.': "Une vidéo se fait à partir d'une image dans une note.",
    'Changes aren’t marked here, so the AI editor changes nothing.':
      'Les modifications ne sont pas marquées ici : le correcteur IA ne change donc rien.',
    'Edits are made in a copy of the main draft. Please ask for them there.':
      'Les retouches se font dans une copie de la version principale. Demandez-les là-bas.',
    'The whole text is too much at once. Please name the scenes that you mean.':
      "Tout le texte, c'est trop à la fois. Nommez les scènes dont vous parlez.",
    'This is too much at once. Please name the scenes that you mean.':
      "C'est trop à la fois. Nommez les scènes dont vous parlez.",
    'This is too long for the AI model.': "C'est trop long pour le modèle d'IA.",
    'The AI model refuses to answer this.': "Le modèle d'IA refuse de répondre à cela.",
    'The answer of the AI model is too long, and was cut off.':
      "La réponse du modèle d'IA est trop longue et a été coupée.",
    'The AI model answered something else than this paragraph. Please try again.':
      "Le modèle d'IA a répondu autre chose que ce paragraphe. Réessayez.",
    'The AI model answered something else than comments. Please try again.':
      "Le modèle d'IA a répondu autre chose que des commentaires. Réessayez.",
    'The AI model answered something else than a synopsis. Please try again.':
      "Le modèle d'IA a répondu autre chose qu'un synopsis. Réessayez.",
    'The AI model answered something else than an outline. Please try again.':
      "Le modèle d'IA a répondu autre chose qu'un plan. Réessayez.",
    'The AI model answered something else than a note. Please try again.':
      "Le modèle d'IA a répondu autre chose qu'une note. Réessayez.",
    'The AI model broke off in the middle. Please try again.': "Le modèle d'IA s'est interrompu. Réessayez.",
    'The AI model didn’t answer in time. Please try again.': "Le modèle d'IA n'a pas répondu à temps. Réessayez.",
    'The AI model can’t be reached at the moment. Please try again later.':
      "Le modèle d'IA est injoignable pour le moment. Réessayez plus tard.",
    'The AI model doesn’t answer as it should. Please try again later.':
      "Le modèle d'IA ne répond pas comme il devrait. Réessayez plus tard.",
    'The AI model has too much to do, or its quota is used up. Please try again later.':
      "Le modèle d'IA est surchargé, ou son quota est épuisé. Réessayez plus tard.",
    'The AI model doesn’t accept the key of this server. Tell whoever runs it.':
      "Le modèle d'IA n'accepte pas la clé de ce serveur. Prévenez la personne qui le gère.",
    'The AI model that this server asks for isn’t there. Tell whoever runs it.':
      "Le modèle d'IA que demande ce serveur n'existe pas. Prévenez la personne qui le gère.",

    // voices
    'The provider of the voices sent something that is no sound.':
      "Le fournisseur des voix a envoyé quelque chose qui n'est pas du son.",
    'The provider has no voices for this server.': "Le fournisseur n'a pas de voix pour ce serveur.",
    'The server was restarted before the recording was finished.':
      "Le serveur a redémarré avant la fin de l'enregistrement.",
    'The server could not speak this line.': "Le serveur n'a pas pu dire cette réplique.",
    'The voices of this server have no sound for this.': "Les voix de ce serveur n'ont pas de son pour cela.",
    'The voices of this server have no sound for any of these lines.':
      "Les voix de ce serveur n'ont de son pour aucune de ces répliques.",

    // film production
    'Schedule publishing requires a project': 'Pour publier un plan de travail, il faut un projet',
    'Select scenes to split off; keep at least one on the original resource':
      "Choisissez les scènes à séparer ; laissez-en au moins une à la ressource d'origine",
    'Files must be 5 MB or smaller.': 'Les fichiers peuvent avoir 5 Mo au plus.',
    'A schedule takes up to %1 scenes and elements of a script.':
      "Un plan de travail prend jusqu'à %1 scènes et éléments d'un scénario.",
    'The original script is unavailable.': "Le scénario d'origine n'est pas disponible.",
    'The new resource needs a name of its own.': 'La nouvelle ressource doit avoir son propre nom.',
    'There are too many categories.': 'Il y a trop de catégories.',
    'There are too many colors.': 'Il y a trop de couleurs.',
    'There are too many names.': 'Il y a trop de noms.',
    'There are too many contacts.': 'Il y a trop de contacts.',
    'There are too many groups.': 'Il y a trop de groupes.',
    'There are too many people in this group.': 'Il y a trop de personnes dans ce groupe.',
    'There are too many templates.': 'Il y a trop de modèles.',
    'There are too many tags. Delete some first.': "Il y a trop d'étiquettes. Supprimez-en d'abord.",
    'This invitation has arrived, or is on its way.': 'Cette invitation est arrivée, ou en route.',
    'There is no more room for templates. Delete some first.':
      "Il n'y a plus de place pour les modèles. Supprimez-en d'abord.",
    'Please choose somebody to send it to.': 'Choisissez au moins un destinataire.',
    'This was sent already.': 'Cela a déjà été envoyé.',
    'You can send %1 papers a day, each person’s counted. Ask whoever runs this server for more.':
      'Vous pouvez envoyer %1 documents par jour, un par personne. Demandez-en plus à qui gère ce serveur.',
    'You can send papers to %1 people a day who have no part in your projects. Invite the others first, or ask whoever runs this server for more.':
      "Vous pouvez envoyer des documents à %1 personnes par jour qui ne participent pas à vos projets. Invitez d'abord les autres, ou demandez plus à la personne qui gère ce serveur.",
    'We have sent you several emails. Please wait five minutes before the next one.':
      "Nous vous avons envoyé plusieurs e-mails. Attendez cinq minutes avant d'en demander un autre.",
    'Only people whom a team has invited can sign up here. Please follow the link of your invitation.':
      "Ici, seules les personnes invitées par une équipe peuvent s'inscrire. Suivez le lien de votre invitation.",
    'Too many people have signed up from here. Please try again in an hour.':
      "Trop de personnes se sont inscrites d'ici. Réessayez dans une heure.",
    'Too many guests have come from here today. Please sign up, or ask for another link.':
      "Trop d'invités sont venus d'ici aujourd'hui. Inscrivez-vous, ou demandez un autre lien.",
    'Somebody is signing up with this address right now. If it is yours, follow the email that we sent there.':
      "Quelqu'un s'inscrit en ce moment avec cette adresse. Si c'est la vôtre, suivez l'e-mail que nous y avons envoyé.",
    'The forecast is out of reach. Please try again in a few minutes.':
      'La météo est injoignable. Réessayez dans quelques minutes.',

    // the server itself
    'Something went wrong on our end, please try again later. (Reference %1)':
      "Quelque chose n'a pas marché chez nous, réessayez plus tard. (Référence %1)",
    'The disk of this server is full, so nothing can be saved. Tell whoever runs it.':
      'Le disque de ce serveur est plein : rien ne peut être enregistré. Prévenez la personne qui le gère.',
    'The disk of this server is nearly full, so it takes nothing but letters. Tell whoever runs it.':
      "Le disque de ce serveur est presque plein : il n'accepte plus que du texte. Prévenez la personne qui le gère.",
    'There is no more room for unsynced work. Your profile lists what was kept: open some of it as new scripts first.':
      "Il n'y a plus de place pour le travail non synchronisé. Votre profil montre ce qui a été gardé : ouvrez-en d'abord une partie comme nouveaux scénarios.",
    'There is no more room for reports. Please tell whoever runs this server.':
      "Il n'y a plus de place pour les rapports. Prévenez la personne qui gère ce serveur.",
    'There is no more room for settings.': "Il n'y a plus de place pour les réglages.",
    'There is no more room for comments on this draft. Delete some first.':
      "Il n'y a plus de place pour les commentaires de cette version. Supprimez-en d'abord.",
    'There is no more room for this.': "Il n'y a plus de place pour cela.",
    'The server restarts.': 'Le serveur redémarre.',
    'This is not possible on this server yet.': "Ce n'est pas encore possible sur ce serveur.",
    'This is too much for the server. Please try it with less.': "C'est trop pour le serveur. Essayez avec moins.",
    'This server has another name. Whoever runs it can say in VELMORA_URL how people reach it.':
      'Ce serveur porte un autre nom. La personne qui le gère peut indiquer dans VELMORA_URL comment on y accède.',
    "This is too large for this server's proxy. Whoever runs it can allow more.":
      "C'est trop volumineux pour le proxy de ce serveur. La personne qui le gère peut autoriser davantage.",
    'This is too large to be sent.': "C'est trop volumineux pour être envoyé.",
    'Too many windows are open. Please close some of them.': 'Trop de fenêtres sont ouvertes. Fermez-en quelques-unes.',
    'This is not an address.': "Ce n'est pas une adresse.",
    'This address cannot be reached from here.': "Cette adresse est injoignable d'ici.",
    'There is nothing to read at this address.': "Il n'y a rien à lire à cette adresse.",
    'What stands at this address is too large.': 'Le contenu de cette adresse est trop volumineux.',
    'What stands at this address could not be read to its end.':
      "Le contenu de cette adresse n'a pas pu être lu jusqu'au bout.",
  },
}
