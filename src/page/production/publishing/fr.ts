/*
 * Holds the French wording of the publish dialog and its messages. `translate` is called with an
 * id and an English text: entries in `keys` go by the id, those in `texts` by the English text.
 * `french.ts` collects this dictionary through its glob, which depends on the file name `fr.ts`,
 * its place one folder down and the export name `fr`.
 */
import type { Dictionary } from '#page/core'

/**
 * The English keys must match the texts in the code character for character, including curly
 * quotes and the three dots where the French has a single ellipsis. `%1` and `%2` stand for the
 * values passed to `translate`, in order: 3 and 10 give "3 scènes sur 10 ne sont pas numérotées."
 * "Assign" goes by its id, as the French names what is assigned here.
 */
export const fr: Dictionary = {
  keys: {
    'publishing.assign': 'Numéroter',
  },
  texts: {
    '%1/%2 pages are unlocked.': '%1 pages sur %2 ne sont pas verrouillées.',
    '%1/%2 scene numbers are unassigned.': '%1 scènes sur %2 ne sont pas numérotées.',
    'Board name': 'Nom du plan de travail',
    'Version of %1': 'Version de %1',
    'Add %1 missing elements': 'Ajouter %1 éléments manquants',
    'Add 1 missing element': 'Ajouter 1 élément manquant',
    'Add an episode number': "Ajouter un numéro d'épisode",
    'Add strips to a new board': 'Ajouter les bandes à un nouveau plan de travail',
    'Add strips to existing board: %1': 'Ajouter les bandes au plan de travail : %1',
    'All pages are locked.': 'Toutes les pages sont verrouillées.',
    'All scene numbers are assigned.': 'Toutes les scènes sont numérotées.',
    'Already publishing to schedule': 'Une publication est déjà en cours',
    'Apply changes of the script and its elements to the board.':
      'Reporter les changements du scénario et du dépouillement sur le plan de travail.',
    'Before publishing': 'Avant la publication',
    'Board to update': 'Plan de travail à mettre à jour',
    'Create elements for the cast and sets listed below.':
      'Créer les éléments pour les rôles et les décors ci-dessous.',
    'Current snapshot was published to schedule': 'La version actuelle est publiée dans le plan de travail',
    "Don't add strips to any board": "N'ajouter les bandes à aucun plan de travail",
    'Episode number': "Numéro d'épisode",
    'Loading schedule status...': 'Chargement du plan de travail…',
    'Lock all': 'Tout verrouiller',
    'Lock missing': 'Verrouiller le reste',
    'No pages locked.': "Aucune page n'est verrouillée.",
    'No scene numbers assigned.': "Aucune scène n'est numérotée.",
    'Page locking': 'Verrouillage des pages',
    'Prepare your script and choose what to include when publishing.':
      'Préparez le scénario et choisissez ce qui sera publié.',
    'Production draft': 'Version de production',
    'Publish script version': 'Publier une version du scénario',
    'Publish version': 'Publier',
    'Publishing to schedule...': 'Publication dans le plan de travail…',
    'Schedule board': 'Plan de travail',
    'The schedule could not be read': "Le plan de travail n'a pas pu être lu",
    'The version could not be published': "La version n'a pas pu être publiée",
    'This publish will replace “%1” with an updated version.':
      'Cette publication remplacera « %1 » par une version à jour.',
    'Update schedule board': 'Mettre à jour le plan de travail',
    'Version name': 'Nom de la version',
  },
}
