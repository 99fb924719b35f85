/*
 * Holds the French wording for the lessons: their titles, summaries, step texts and the labels
 * around them. It is plain data in two tables that are looked up differently. `keys` goes by
 * dotted names that say nothing about the wording, while `texts` uses the English sentence itself
 * as the key. An English sentence that is reworded elsewhere therefore needs its key changed here
 * as well, or the two no longer meet.
 */
import type { Dictionary } from '#page/core'

/**
 * Keys in `texts` must match the English to the letter: capitals, final stops, `**` marks, and the
 * apostrophe, which is straight in "Let's go!" but curved in "You needn’t". Titles that look
 * alike, such as "Customize" and "Customizing Your Writing Experience", are separate entries. A
 * value has to keep `%1`, where the number goes, and its `**` in pairs, though these may enclose
 * other words than in English. Some names recur and should change together: Skills is Leçons,
 * Blocks are beats, and the Drafts to open are Versions, while a private or sharing draft is a
 * copie.
 */
export const fr: Dictionary = {
  keys: {
    'skills.all': 'Tout',
    'skills.blocks': 'Beats',
    'skills.category-notes': 'Notes',
    'skills.category-drafts': 'Versions',
    'skills.readme.name': 'README',
    'skills.palette.dark': 'thème sombre',
    'skills.palette.system': 'celui du système',
  },
  texts: {
    Guide: 'Guide',
    'Skip Step': 'Passer cette étape',
    'Exit Guide': 'Quitter le guide',
    "Let's go!": "C'est parti !",
    Learned: 'Appris',
    '%1 sec': '%1 s',
    '1 click': '1 clic',
    '%1 clicks': '%1 clics',
    'Which skills': 'Quelles leçons',
    'For you': 'Pour vous',
    'Search skills': 'Chercher une leçon',
    'Clear filter': 'Enlever le filtre',
    'You learned everything there is to learn.': "Vous avez appris tout ce qu'il y a à apprendre.",

    Basics: 'Premiers pas',
    Productivity: 'Productivité',
    'Writing month': "Mois d'écriture",

    'Learn how to learn': 'Apprendre à apprendre',
    'Where these lessons are, and how they work.': 'Où sont ces leçons, et comment elles marchent.',
    'A lesson points at things in your own window, and goes on when you have used them.':
      'Une leçon montre des choses dans votre propre fenêtre, et avance quand vous vous en êtes servi.',
    'This button puts the sidebar away, and brings it back. **Press it.**':
      'Ce bouton range la barre latérale et la ramène. **Appuyez dessus.**',
    '**The same button** brings it back. What you have yet to try waits there, under Skills.':
      "**Le même bouton** la ramène. Ce que vous n'avez pas essayé vous attend là, sous Leçons.",

    'One shortcut to rule them all': 'Un raccourci pour tous les autres',
    'Whatever the application can do, you find it by its name.':
      "Tout ce que l'application sait faire se trouve par son nom.",
    'All that can be done here has a name. These keys find it:':
      'Tout ce qui peut se faire ici a un nom. Ces touches le trouvent :',
    'Type this and press Enter:': 'Tapez ceci, puis Entrée :',
    'By day and by night like your other windows? The same keys, and then:':
      'Clair ou sombre comme vos autres fenêtres ? Les mêmes touches, puis :',

    'Understanding Document Basics': 'Les bases du document',
    'A scene, and how little it takes to write it.': "Une scène, et le peu qu'il faut pour l'écrire.",
    'How to Use Blocks': 'Se servir des beats',
    'Customizing Your Writing Experience': 'Une fenêtre à votre goût',
    'The window as you like it, from the theme to the bars.': 'La fenêtre comme vous l’aimez, du thème aux barres.',
    'For what is good and doesn’t belong there yet.': 'Pour ce qui est bon et n’a pas encore sa place.',
    'Productivity Features': 'Écrire régulièrement',
    'What helps you to begin, and to go on.': 'Ce qui aide à commencer, et à continuer.',
    'Working With Blocks & Columns': 'Beats et colonnes',
    'Acts beside each other, and what stands in them.': 'Les actes côte à côte, et leurs cartes.',
    'Writing With Blocks': 'Écrire avec les beats',
    'The plan beside the page while you write.': 'Le plan à côté de la page pendant que vous écrivez.',
    'Moving and Deleting Blocks & Columns': 'Déplacer et supprimer beats et colonnes',
    'Turn your story round, and nothing is lost.': 'Retournez votre histoire, rien ne se perd.',
    'The Block Inbox': 'Les beats en attente',
    'For ideas that have no place yet.': 'Pour les idées qui n’ont pas encore de place.',
    'Block Features': 'Ce que sait faire un beat',
    'Colors, lengths, and what else a card can say.': 'Couleurs, longueurs, et ce qu’une carte peut dire encore.',
    'Connecting and Disconnecting Blocks to Your Document': 'Relier les beats au document, et les détacher',
    'Which pages belong to which card.': 'Quelles pages vont avec quelle carte.',
    'Intro to Notes': 'Les notes',
    'All that you know about your story, in one place.': 'Tout ce que vous savez de votre histoire, à un seul endroit.',
    'Organizing Your Notes with Links': 'Relier les notes entre elles',
    'Notes that lead to each other.': 'Des notes qui mènent l’une à l’autre.',
    'How to Use Block Notes': 'Les notes d’un beat',
    'What you think of a scene, beside the scene.': 'Ce que vous pensez d’une scène, à côté d’elle.',
    'Intro to Collaboration': 'Écrire à plusieurs',
    'Two people, one page.': 'Deux personnes, une page.',
    'Intro to Comments': 'Les commentaires',
    'Say it beside the line that you mean.': 'Dites-le à côté de la ligne concernée.',
    'Tagging & Sorting Comments': 'Étiqueter et trier les commentaires',
    'Find what is still to be done among a hundred.': 'Trouvez ce qui reste à faire parmi cent.',
    'Working with Comments': 'Travailler avec les commentaires',
    'Go through them one by one, until none is left.': 'Passez-les un à un, jusqu’au dernier.',
    'Adding and Removing Collaborators': 'Inviter et retirer des collaborateurs',
    'Who may read, who may write, and until when.': 'Qui peut lire, qui peut écrire, et jusqu’à quand.',
    'Seeing Collaborators and Their Contributions': 'Voir les autres et ce qu’ils ont écrit',
    'Where the others are, and what they wrote.': 'Où sont les autres, et ce qu’ils ont écrit.',
    'How to Create Private Drafts': 'Créer une copie privée',
    'Try it where nobody looks, and bring back what is good.':
      'Essayez là où personne ne regarde, et ramenez ce qui est bon.',
    'Intro to Branch & Merge': 'Copier et fusionner',
    'A copy to try things in, and the way back.': 'Une copie pour essayer, et le chemin du retour.',
    'How to Create Sharing Drafts': 'Créer une copie à partager',
    'Give others a copy, and decide about each of their changes.':
      'Donnez une copie aux autres, et décidez de chacun de leurs changements.',
    'Saving Your Document and Filing Drafts': 'Enregistrer et classer les versions',
    'It saves itself. When you keep a version, give it a name.':
      'Tout s’enregistre seul. Une version que vous gardez a un nom.',
    'How to Track Changes': 'Suivre les changements',
    'What is new since the last version, on every page.':
      'Ce qui est nouveau depuis la dernière version, page par page.',
    'Working With Old Drafts & Revert Mode': 'Les anciennes versions, et le retour',
    'Look at what it was, and take back what was better.': 'Regardez ce que c’était, et reprenez ce qui valait mieux.',
    'Video 1: Finish the Story By Adding Beats': 'Film 1 : finir l’histoire en ajoutant des beats',
    'Video 2: Write the Script With Beats As Your Guide': 'Film 2 : écrire le scénario, guidé par les beats',
    'From a card to a scene, every day.': 'D’une carte à une scène, chaque jour.',
    'The board, from the first card to the last.': 'Le tableau, de la première carte à la dernière.',
    'Watch video': 'Voir le film',
    Unlocked: 'Nouveau',
    'Changing paragraph type': "Changer le type d'un paragraphe",
    'Whatever a line is, it can become something else.': 'Chaque ligne peut devenir autre chose.',
    'The sign beside a line shows what it is. **Press the one at your caret**, then Change element. Or press:':
      "Le signe à côté d'une ligne dit ce qu'elle est. **Appuyez sur celui de votre ligne**, puis Changer d'élément. Ou bien :",

    'Open a different document': 'Ouvrir un autre document',
    'By the desk, or by its name.': 'Par le bureau, ou par son nom.',
    'All your work lies on the desk. **Press the house** to go there.':
      'Tout votre travail est sur le bureau. **Appuyez sur la maison** pour y aller.',
    'You needn’t come here for it: these keys open a document by its name, from anywhere.':
      "Il n'est pas nécessaire de venir ici : ces touches ouvrent un document par son nom, de partout.",

    'Customize Your Writing Experience': 'Écrire à votre manière',
    'Dark or light, larger letters, another typeface.': 'Sombre ou clair, lettres plus grandes, autre police.',
    'How the page looks is up to you. **Open the settings.**':
      "L'apparence de la page dépend de vous. **Ouvrez les réglages.**",
    'Light, dark, or as your system has it. **Choose a theme.**':
      'Clair, sombre, ou comme votre système. **Choisissez un thème.**',
    '**Make the page larger** or smaller. Every line still ends where it did.':
      '**Agrandissez la page** ou réduisez-la. Chaque ligne finit toujours au même endroit.',
    '**Choose another typeface.** Only your screen changes; what is printed stays as it is.':
      "**Choisissez une autre police.** Seul votre écran change ; l'imprimé reste comme il est.",

    'Sprint Timer and Word Count goals': 'Minuteur et objectifs de mots',
    'A short run of writing, and nothing else.': "Un moment d'écriture, et rien d'autre.",
    'How many words, or how many minutes? **Press the clock and choose.** Then just write.':
      "Combien de mots, ou combien de minutes ? **Appuyez sur l'horloge et choisissez.** Puis écrivez.",
    'The clock shows what is left. To end earlier, **press it again, then Stop.**':
      "L'horloge montre ce qui reste. Pour finir plus tôt, **appuyez encore, puis Arrêter.**",

    'Turn on focus-mode': 'Passer en mode concentration',
    'The page, and nothing around it.': 'La page, et rien autour.',
    'Too much around your page? **Press this**, or:': 'Trop de choses autour de la page ? **Appuyez ici**, ou :',
    'Quiet. **The same button** brings everything back.': 'Le calme. **Le même bouton** ramène tout.',

    'Switch to the outlining board': 'Passer au tableau',
    'Your story as cards, to be moved about.': 'Votre histoire en cartes, à déplacer.',
    'Your story also stands on a board, a card for each beat. **Open it here.**':
      'Votre histoire est aussi sur un tableau, une carte par beat. **Ouvrez-le ici.**',
    'Drag the cards, write on them, add some. **Your text is here**, where you left it.':
      "Déplacez les cartes, écrivez dessus, ajoutez-en. **Votre texte est ici**, là où vous l'avez laissé.",

    'How to create Notes': 'Créer des notes',
    'What you know about the story, beside it.': "Ce que vous savez de l'histoire, à côté d'elle.",
    'Notes belong to your work, and never to its pages. **Open Notes and press the plus.**':
      'Les notes font partie de votre travail, jamais de ses pages. **Ouvrez Notes et appuyez sur le plus.**',
    'Give it a title and write. To link a word to another note, **select it and press the chain** below.':
      'Donnez-lui un titre et écrivez. Pour relier un mot à une autre note, **sélectionnez-le et cliquez sur la chaîne** en bas.',

    'Add a README to your document': 'Ajouter un README à votre document',
    'What everybody should read first.': "Ce que chacun devrait lire d'abord.",
    'One note can greet whoever opens your work. **Open Notes and press the plus.**':
      'Une note peut accueillir ceux qui ouvrent votre travail. **Ouvrez Notes et appuyez sur le plus.**',
    'Call it as below. It opens for everybody until they have closed it once.':
      "Nommez-la comme ci-dessous. Elle s'ouvre pour chacun jusqu'à ce qu'il l'ait fermée.",

    'Save and access previous drafts': 'Garder et retrouver les versions',
    'Nothing that you wrote is ever gone.': "Rien de ce que vous avez écrit n'est jamais perdu.",
    'Every day’s work is kept. **Open Drafts, then Full history.**':
      "Le travail de chaque jour est gardé. **Ouvrez Versions, puis l'historique complet.**",
    'Each row opens your text as it was then. **The arrow leads back.**':
      'Chaque ligne ouvre votre texte tel qu’il était. **La flèche ramène.**',
    'Before a big change, press **Snapshot**: it keeps this version under a name of its own.':
      'Avant un grand changement, **prenez un instantané** : il garde cette version sous son propre nom.',

    'How to start tracking changes': 'Suivre les modifications',
    'See what is new since today.': "Voir ce qui est nouveau depuis aujourd'hui.",
    '**Switch on Changes.** From now on, new words are marked, for everybody who writes here.':
      'Activez **les modifications.** Dès lors, les nouveaux mots sont marqués, pour tous ceux qui écrivent ici.',
    'Write something, and look at the mark beside it.': 'Écrivez quelque chose, et regardez la marque à côté.',
    'This opens what else there is: colors, and the version to compare with.':
      'Ici, le reste : les couleurs, et la version à laquelle comparer.',

    'Start by opening all beats!': 'Commencez par ouvrir tous les beats !',
    'A month goes better with a plan.': 'Un mois se passe mieux avec un plan.',
    'Whoever knows the next scene writes it. Look at the whole story before you begin.':
      "Qui connaît la scène suivante l'écrit. Regardez toute l'histoire avant de commencer.",
    'On the board, **this button opens all cards** with their texts.':
      'Sur le tableau, **ce bouton ouvre toutes les cartes** avec leurs textes.',
    'A card without a text is a scene that you still have to find. Write a line on each.':
      'Une carte sans texte est une scène à trouver. Écrivez une ligne sur chacune.',
  },
}
