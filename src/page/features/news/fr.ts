/*
 * Holds the French wording for the release notes and their dialog, as a table from English text to
 * French text.
 */
import type { Dictionary } from '#page/core'

/**
 * The keys repeat the English wording used in the code, such as 'Learn more' in the dialog, so a
 * text changed there has to be changed here as well, down to its quotation marks and full stops.
 * Placeholders keep their numbers, not their order: in the sentence on updating, %1 is the app's
 * name, %2 the version required and %3 the one in use, as the dialog passes them. A translation
 * may move them within the sentence but must not renumber them.
 */
export const fr: Dictionary = {
  texts: {
    'Table reads': 'Lecture à voix haute',
    'From the first line to the last': 'De la première ligne à la dernière',
    'First release': 'Première version',
    Schedules: 'Plans de travail',
    'Publish a script, and each scene is a strip on a board. Drag them into days, or have an order proposed.':
      'Publiez un scénario, et chaque scène est une bande sur un tableau. Glissez-les dans les jours, ou faites-vous proposer un ordre.',
    'Call sheets': 'Feuilles de service',
    'They come filled from the schedule, and fit on their pages.':
      'Elles arrivent remplies par le plan de travail, et tiennent sur leurs pages.',
    'Mark a word, press a letter, tagged.': 'Marquez un mot, appuyez sur une lettre : classé.',
    'Hear your script, each character in a voice of their own.':
      'Écoutez votre scénario, chaque personnage avec sa propre voix.',
    'Focus and sprints': 'Concentration et sprints',
    'A page with nothing around it, a clock, and the days on which you wrote.':
      'Une page sans rien autour, une horloge, et les jours où vous avez écrit.',
    'Under “Skills”, beside your page: each points at things in your own window, and goes on as you use them.':
      'Sous « Leçons », à côté de votre page : chacune montre des choses dans votre propre fenêtre, et continue quand vous les utilisez.',
    'A whole text in a month': 'Un texte entier en un mois',
    'Choose one, and your desk shows what each day has brought.':
      'Choisissez-en un, et votre bureau montre ce que chaque jour a apporté.',
    'Press Ctrl+/ wherever you have a question.': 'Appuyez sur Ctrl+/ partout où vous avez une question.',
    'Learn more': 'En savoir plus',
    'Try it': 'Essayer',
    Unpublished: 'Non publié',
    'Update to version %1 or later': 'Mettre à jour vers la version %1 ou plus récente',
    'Update %1 to version %2 or later to use these features. You are using version %3.':
      'Mettez %1 à jour vers la version %2 ou plus récente pour profiter de ces nouveautés. Vous utilisez la version %3.',
    'Show after updates': 'Afficher après les mises à jour',
    'Request new Feature': 'Proposer une idée',
    'Minor improvements': 'Améliorations mineures',
  },
}
