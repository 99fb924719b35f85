/*
 * French wording for branch copies, looked up by the English text. The keys equal the English
 * defaults that the dialog and the event handlers pass to `translate`, not the dotted names such
 * as "copies.numbered". Rewording a default there means changing its key here as well, down to
 * punctuation and the three dots.
 */
import type { Dictionary } from '#page/core'

/**
 * `%1` has to stay in a translation, because the value is put in its place: "Branch Copy %1" with
 * 3 becomes "Copie 3". Terms are kept the same throughout: "copie" stands for both branch and
 * Branch Copy, "version principale" for Main Draft, and "beat" stays as it is. "Les copies servent
 * aux" ends in a plural article, so the phrase meant to follow it must start with a plural noun,
 * as "modifications" does; change the two together. Texts with an apostrophe are in double quotes,
 * which saves escaping it.
 */
export const fr: Dictionary = {
  texts: {
    "Can't change beats in this branch": 'Les beats ne peuvent pas être modifiés dans cette copie',
    'Action forbidden in beat-focused branch': "Cette copie ne concerne qu'un beat : action impossible ici",
    "You can't add, remove, or rearrange beats or acts in this branch.":
      'Dans cette copie, les beats et les actes ne peuvent être ni ajoutés, ni supprimés, ni déplacés.',
    Beat: 'Beat',
    'Script content': 'Contenu du scénario',
    'Which parts to include?': 'Quelles parties inclure ?',
    Visibility: 'Visibilité',
    'Sharing only the Beats also includes the Script, but hides it from invited collaborators by default. Collaborators can still affect the Script by adding/removing Beats from the board.':
      'Partager seulement les beats inclut aussi le scénario, mais le cache aux collaborateurs invités. Ils peuvent tout de même agir sur lui en ajoutant ou en retirant des beats sur le tableau.',
    Both: 'Les deux',
    'Name of branch copy...': 'Nom de la copie...',
    'You are creating a Branch Copy to share with collaborators.':
      'Vous créez une copie à partager avec vos collaborateurs.',
    'Include Main Draft comments': 'Inclure les commentaires de la version principale',
    'Message to collaborators': 'Message aux collaborateurs',
    'Choose people with access': 'Choisir les personnes qui y ont accès',
    Everyone: 'Tout le monde',
    Permission: 'Droits',
    'Add myself': "M'ajouter",
    'Share Copy With Collaborators': 'Partager une copie avec des collaborateurs',
    'Select collaborators': 'Choisir les collaborateurs',
    'Branch Copy %1': 'Copie %1',
    'You are creating a Branch Copy.': 'Vous créez une copie.',
    "Don't show this info again": 'Ne plus afficher cette information',
    'Create Branch Copy': 'Créer la copie',
    'You need to add yourself or invitees to draft': "Ajoutez-vous vous-même ou invitez quelqu'un",
    'Preparing copy...': 'Préparation de la copie...',
    'The copy could not be made.': "La copie n'a pas pu être créée.",
    'The copy is on its way to your collaborators.': 'La copie est en route vers vos collaborateurs.',
    'Create branch copy': 'Créer une copie',
    'Private Copy for Me': 'Copie privée pour moi',
    'You can invite collaborators later': 'Vous pourrez inviter des collaborateurs plus tard',
    'Copy to new Branch Copy': 'En faire une nouvelle copie',
    'Branch copies are for': 'Les copies servent aux',
    'alternate edits you may or may not use': 'modifications que vous garderez peut-être, ou pas',
    'If you want to file a draft of your script, create a Snapshot instead.':
      'Pour archiver une version de votre scénario, prenez plutôt un instantané.',
    "Don't keep branches going forever": 'Ne gardez pas vos copies indéfiniment',
    'They are temporary workspaces. Keep it focused to a specific task (like an edit pass or scene rewrite) and then merge.':
      "Ce sont des espaces de travail temporaires. Consacrez-les à une tâche précise (une relecture, la réécriture d'une scène), puis fusionnez-les.",
  },
}
