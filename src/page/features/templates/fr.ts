/*
 * Gives the French wording for the template dialog, prompts, menu entries, settings page and
 * toasts. The left side of an entry is the English fallback that the code hands to translate as
 * its second argument, so the two have to agree to the character: whoever rewords the English in a
 * view has to reword it here as well. One entry can serve several places, as 'Import template'
 * does for both the title and the button of a prompt.
 */
import type { Dictionary } from '#page/core'

/**
 * Placeholders have to survive translation: %1 takes the template's name, so a template called
 * Pilot gives « Pilot » in the question. The {{nom}} in the hint is no such placeholder but an
 * example of what a writer types, and so it may be translated. Dots and capitals count on the
 * left: the menu entry 'Create Template...' and the dialog title 'Create template' are two
 * entries.
 */
export const fr: Dictionary = {
  texts: {
    'Create template': 'Créer un modèle',
    'Create Template...': 'Créer un modèle...',
    'Choose a name': 'Choisissez un nom',
    'My Template': 'Mon modèle',
    'Write {{name}} in the script wherever each new one should have words of its own: you will be asked for them.':
      'Écrivez {{nom}} dans le scénario là où chaque nouveau doit avoir ses propres mots : ils vous seront demandés.',
    'Error creating template': "Le modèle n'a pas pu être créé",
    'Template created. New scripts can begin with it.':
      'Modèle créé. De nouveaux scénarios peuvent commencer avec lui.',
    "Template name can't be empty": 'Le nom du modèle ne peut pas être vide',
    'Error archiving template': "Le modèle n'a pas pu être archivé",
    'Template archived': 'Modèle archivé',
    'Template name': 'Nom du modèle',
    'This template supports custom data': 'Ce modèle demande des données',
    'Delete template': 'Supprimer le modèle',
    'Scripts that began with this template stay as they are.': 'Les scénarios créés avec ce modèle restent tels quels.',
    'Script templates': 'Modèles de scénario',
    'Format templates': 'Modèles de mise en page',
    'New scripts can begin with one of these.': "De nouveaux scénarios peuvent commencer avec l'un d'eux.",
    'No templates yet. Open a script and choose "Create Template…" in the menu "Export...".':
      "Aucun modèle pour l'instant. Ouvrez un scénario et choisissez « Créer un modèle… » dans le menu « Exporter... ».",
    'Apply formatting template': 'Appliquer un modèle de mise en forme',
    'Apply formatting template...': 'Appliquer un modèle de mise en forme...',
    'Are you sure you want to apply a template? This will:': 'Voulez-vous vraiment appliquer un modèle ? Cela va :',
    'Overwrite existing formatting': 'Remplacer la mise en forme existante',
    'Only import formatting of that template (no beats/outline)':
      "N'importer que la mise en forme de ce modèle (ni beats ni plan)",
    'Be irreversible': 'Être irréversible',
    'Select template to apply': 'Choisissez le modèle à appliquer',
    'Template applied!': 'Modèle appliqué !',
    'This template is not shared any more.': "Ce modèle n'est plus partagé.",
    'Add the template “%1” to yours?': 'Ajouter le modèle « %1 » aux vôtres ?',
    'New scripts can begin with it.': 'De nouveaux scénarios pourront commencer avec lui.',
    'Add template': 'Ajouter le modèle',
    'Link copied: whoever opens it can use this template.':
      'Lien copié : ceux qui l’ouvrent peuvent utiliser ce modèle.',
    'Import template': 'Importer un modèle',
    'Its text, beats and notes are added to this script.':
      'Son texte, ses beats et ses notes sont ajoutés à ce scénario.',
    'Select template to import': 'Choisir le modèle à importer',
    'Import failed': "L'importation a échoué",
    'Template Imported!': 'Modèle importé !',
    'Import template...': 'Importer un modèle...',
  },
}
