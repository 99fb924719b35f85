import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  keys: {
    'skills.all': 'Tout',
    'skills.blocks': 'Beats',
    'skills.category-notes': 'Notes',
    'skills.category-drafts': 'Versions',
    'skills.readme.name': 'README',
    'skills.notes.link': '((',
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
    'Skill Center': 'Apprendre',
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
    'Give it a title and write. To link to another note, type:':
      'Donnez-lui un titre et écrivez. Pour un lien vers une autre note, tapez :',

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
