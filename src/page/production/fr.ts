import type { Dictionary } from '#page/core'

/** All that film production says, in French; what the house says, too, stands in its own dictionary. */
export const fr: Dictionary = {
  keys: {},
  texts: {
    'New Tag': 'Nouvelle catégorie',
    'Error adding breakdown tag': "La catégorie n'a pas pu être ajoutée",
    'Error editing breakdown tag': "La catégorie n'a pas pu être modifiée",
    'Breakdown categories': 'Catégories du dépouillement',
    'Merge with existing tagging?': 'Fusionner avec le marquage existant ?',
    '“%1” already exists in this category. Merging will also merge future matches automatically.':
      '« %1 » existe déjà dans cette catégorie. Les prochaines occurrences seront aussi fusionnées automatiquement.',
    'Do not suggest merging taggings': 'Ne plus proposer de fusionner les marquages',
    'You can change this later in Settings → Breakdown Tags.':
      'Vous pourrez le changer dans Réglages → Catégories du dépouillement.',
    'Keep separate': 'Garder séparés',
    'Project required': 'Projet nécessaire',
    'Would you like to create a project for "%1"?': 'Voulez-vous créer un projet pour « %1 » ?',
    'Create Project': 'Créer le projet',
    'Remove tagging': 'Retirer le marquage',
    'Add tagging': 'Ajouter un marquage',
    'Choose a tag': 'Choisir une catégorie',
    'Search taggings': 'Chercher un marquage',
    'Search taggings...': 'Chercher un marquage…',
    tagging: 'marquage',
    'Script Day': 'Jour du récit',
    'Scene Synopsis': 'Résumé de la séquence',
    Breakdown: 'Dépouillement',
    'Add Cast and Location taggings from script': 'Ajouter les rôles et décors du scénario',
    'Edit tagging title…': 'Nom du marquage…',
    'Appears %1 times': 'Apparaît %1 fois',
    'Press a key to assign a new shortcut': 'Appuyez sur une touche pour la nouvelle lettre',
    'Tag name': 'Nom de la catégorie',
    'Shortcut of %1': 'Raccourci de %1',
    'Add this script to a project to break it down.': 'Ajoutez ce scénario à un projet pour le dépouiller.',
    'Stop asking whether to merge new taggings with matching text in the same category.':
      'Ne plus demander si un nouveau marquage du même nom doit être fusionné dans la même catégorie.',
    'Add board': 'Ajouter un plan de travail',
    'Name of the board': 'Nom du plan de travail',
    'No boards yet': "Aucun plan de travail pour l'instant",
  },
}
