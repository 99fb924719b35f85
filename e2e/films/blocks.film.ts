/*
 * Films the board, where a story is laid out in cards that belong to places in its text. Most
 * films start from `planned`, which makes the cards and leaves the board open; their own
 * preparations add to that state. Cards are found by title, columns by place with the inbox at 0,
 * and headings and signs by their order in the text. Titles and positions used here therefore have
 * to agree with the plan in `./board`. Each drag or deletion changes what later steps find.
 */
import { paragraphs } from '../people'
import {
  addCard,
  addColumn,
  backToContents,
  boardTab,
  card,
  closeRightSidebar,
  column,
  headings,
  inContents,
  lastCard,
  lookAt,
  menuItem,
  planned,
  signs,
  textTab,
  topOf,
} from './board'
import { type Film, film } from './film'

film(
  'how-to-use-blocks',
  async (film) => {
    await film.tell(
      'You have some moments of a story, but not their order yet. Lay them out on the board.',
      'Vous tenez quelques moments d’une histoire, pas encore leur ordre. Posez-les sur le tableau.',
    )
    await film.click(boardTab(film))
    await film.tell('Each gets a card. A few words will do.', 'À chacun sa carte. Quelques mots suffisent.')
    // Place 1 is the first real column, since 0 is the inbox.
    await film.click(addCard(film, 1))
    await film.type('No high water')
    await film.tell('Shift and Enter begins the next one.', 'Maj + Entrée commence la suivante.')
    await film.press('Shift+Enter')
    await film.type('One boat more')
    await film.press('Shift+Enter')
    await film.type('A street in the mud')
    // Ends the typing, so that the cards can be dragged.
    await film.press('Escape')
    await film.tell('The street has to come sooner? Drag it there.', 'La rue doit venir plus tôt ? Faites-la glisser.')
    // Dropped on the card itself and not on `topOf`, which would put it in front. From “No high
    // water, One boat more, A street” comes “No high water, A street, One boat more”, so the first
    // heading in the text still belongs to “No high water”.
    await film.drag(card(film, 'A street'), card(film, 'No high water'))
    await film.tell(
      'Your script now has a place for each of them, in this order. Write.',
      'Votre scénario a maintenant une place pour chacun, dans cet ordre. Écrivez.',
    )
    await film.click(textTab(film))
    await film.click(headings(film).first(), 300)
    // A book's chapter is called like its card, while a script's scene begins with place and time.
    await film.type(film.isProse ? 'No high water' : 'ext. harbor wall - dawn')
  },
  { isEmpty: true, prepare: closeRightSidebar },
)

film(
  'blocks-and-columns',
  async (film) => {
    const { page } = film
    await film.tell(
      'One long row of cards doesn’t show where a story turns. Divide it.',
      'Une longue suite de cartes ne montre pas où l’histoire bascule. Divisez-la.',
    )
    await film.click(addColumn(film), 300)
    // The inbox is 0 and the planned cards are in 1, so the new column is 2.
    await film.moveTo(column(film, 2))
    await film.tell('A new column begins with its first card.', 'Une nouvelle colonne commence par sa première carte.')
    // Typed without a click: the new column's first card already takes the keys, title first and,
    // after Enter, its text.
    await film.type('The bell')
    await film.press('Enter')
    await film.type('It rings under the stones, and every dog in town answers.')
    await film.press('Escape')
    await film.tell('Drag what belongs there, too.', 'Faites-y glisser ce qui en fait partie.')
    // `lastCard` is “One boat more” in a script and “Wait” in a book, which ends one chapter
    // earlier. Let go at the top of “The bell”, it comes before it, and the first column keeps
    // four cards or three.
    await film.drag(card(film, lastCard(film)), topOf(film, 'The bell'))
    await film.tell('Each column takes a name of yours.', 'Donnez à chaque colonne le nom que vous voulez.')
    await film.click(column(film, 2).locator('input.act-name'), 300)
    // Selects the old name, so that typing replaces it and doesn't add to it.
    await film.press('ControlOrMeta+a')
    await film.type('What the sea hid')
    await film.press('Enter')
    await film.tell(
      'At its end stands how long the text of all its cards is.',
      'Au bout se lit la longueur du texte de toutes ses cartes.',
    )
    await film.moveTo(column(film, 1).locator('header > span'))
    await film.look(1500)
    await film.tell(
      'So many cards? The bird’s eye view shows them all at once.',
      'Tant de cartes ? La vue d’ensemble les montre toutes à la fois.',
    )
    await film.click(page.getByRole('button', { name: "Bird's eye view" }), 2000)
  },
  { prepare: planned },
)

/** At the end of the story stands a card whose text nobody has written yet. */
async function withNext(film: Film): Promise<void> {
  const { keyboard } = film.page
  // Leaves the board open, which `addCard` needs. It also presses the button of the right sidebar,
  // so it should run only once per film.
  await planned(film)
  await addCard(film, 1).click()
  await keyboard.type('The door')
  await keyboard.press('Enter')
  await keyboard.type('Between two curbstones. The wood is dry.')
  await keyboard.press('Escape')
  // The new card is the last of the story, so the last sign in the text is its own.
  await lookAt(film, signs(film).last())
  // Goes from the card's panel back to the list. The film opens that panel itself by pressing the
  // sign.
  await backToContents(film).click()
}

film(
  'writing-with-blocks',
  async (film) => {
    const { page, isProse } = film
    const panel = page.locator('.beat-panel')
    await film.tell(
      'What comes next is planned. What was it about again? Press its sign.',
      'La suite est prévue. De quoi parlait-elle, déjà ? Cliquez sur son signe.',
    )
    // This is the sign of “The door”, the card that `withNext` added at the end.
    await film.click(signs(film).last())
    await film.tell(
      'Its card stays beside the page while you write.',
      'Sa carte reste à côté de la page pendant que vous écrivez.',
    )
    // The last heading is the place that the new card has in the text, still waiting for its
    // words.
    await film.click(headings(film).last(), 300)
    await film.type(isProse ? 'The door' : 'ext. seabed - night')
    await film.press('Enter')
    await film.type('Ines wipes the mud off a handle. It turns, as if it had been used this morning.')
    await film.tell('An idea for later? Put it on the card.', 'Une idée pour plus tard ? Notez-la sur la carte.')
    await film.click(panel.locator('.beat-text'), 300)
    // The click can land anywhere in the card's text. Going to its end first gives “The wood is
    // dry. Who oiled it?”, for which the typed text brings its own leading space.
    await page.keyboard.press('ControlOrMeta+End')
    await film.type(' Who oiled it?')
    await film.tell('And when it is written, say so.', 'Et quand c’est écrit, dites-le.')
    // The button is found by the state it shows, so this works only as long as nobody has changed
    // the card's progress.
    await film.click(panel.getByRole('button', { name: 'Not Started' }), 1500)
    await film.click(menuItem(film, /^Done/), 1500)
  },
  { prepare: withNext },
)

film(
  'moving-deleting-blocks',
  async (film) => {
    await film.tell(
      'The street is the better beginning. Drag its card to the front: its text goes along.',
      'La rue ferait un meilleur début. Faites glisser sa carte devant : son texte suit.',
    )
    // `topOf` puts the card in front of “Six-oh-four”. A script then runs: “A street”,
    // “Six-oh-four”, “The tide office”, “Wait”, “One boat more”.
    await film.drag(card(film, 'A street'), topOf(film, 'Six-oh-four'))
    await film.tell(
      'The bell leads nowhere? Delete it with a right click.',
      'La cloche ne mène à rien ? Supprimez-la d’un clic droit.',
    )
    await film.click(card(film, 'The bell'), 1500, 'right')
    await film.click(menuItem(film, /^Delete/))
    await film.tell('A column goes with its last card.', 'Une colonne disparaît avec sa dernière carte.')
    await film.look(600)
    await film.tell('You miss it? These keys bring it back.', 'Elle vous manque ? Ces touches la ramènent.')
    // One undo has to bring back both the card and the column that went with it, so nothing else
    // may be changed between deleting and this.
    await film.press('ControlOrMeta+z')
    await film.look(1000)
  },
  {
    prepare: async (film) => {
      await planned(film)
      // “The bell” gets a column to itself. With a second card in it, deleting this one would
      // leave the column standing, and the film couldn't show it going.
      await addColumn(film).click()
      await film.page.keyboard.type('The bell')
      await film.page.keyboard.press('Escape')
    },
  },
)

film(
  'block-inbox',
  async (film) => {
    await film.tell(
      'A good idea, and no place for it yet? Put it into the inbox.',
      'Une bonne idée, et pas encore de place pour elle ? Mettez-la en attente.',
    )
    // Place 0 is the inbox, so this card gets no place in the story yet.
    await film.click(addCard(film, 0))
    await film.type('A bell under the stones')
    await film.press('Escape')
    await film.tell('Once you know where it belongs, drag it there.', 'Quand vous savez où elle va, faites-la glisser.')
    // Part of a title is enough for `card`. The idea is let go in front of “Wait” and so comes
    // right after “A street”.
    await film.drag(card(film, 'A bell'), topOf(film, 'Wait'))
    await film.tell(
      'What you doubt goes the other way. Its text waits in the stash.',
      'Ce dont vous doutez fait le chemin inverse. Son texte attend dans la réserve.',
    )
    // The inbox is empty again after the drag above, so there is no card in it to aim at. Its
    // button for adding one is there in any case.
    await film.drag(card(film, 'The tide office'), addCard(film, 0))
    await film.tell(
      'Drag it back, and every line is in its place again.',
      'Faites-la revenir, et chaque ligne retrouve sa place.',
    )
    // “The tide office” stood directly before “A street” in the plan, so letting it go there
    // restores the old order.
    await film.drag(card(film, 'The tide office'), topOf(film, 'A street'))
  },
  { prepare: planned },
)

/**
 * Typed as the name and later used as a pattern for the menu, so it should hold no signs with a
 * meaning in regular expressions.
 */
const thread = 'The town below'

/** Something that runs through the story, with a colour: a storyline, in a book a note. */
async function withThread(film: Film): Promise<void> {
  const { page, isProse } = film
  const { keyboard } = page
  if (isProse) {
    await page.locator('#sidebar-tab-notes-btn').click()
    await page.locator('#notes--add-note-btn').click()
  } else await page.getByRole('button', { name: 'Add: Storylines' }).click()
  await keyboard.type(thread)
  // A storyline has to be confirmed and then opened before its color can be chosen. A new note
  // needs neither step.
  if (!isProse) {
    await keyboard.press('Enter')
    await page.getByRole('button', { name: thread }).click()
  }
  await page.getByRole('button', { name: 'Color: None' }).click()
  await page.getByRole('radio', { name: 'Red' }).click()
  if (isProse) {
    // `exact` matters here: “Note” would otherwise fit a region called “Notes”, too.
    await page.getByRole('region', { name: 'Note', exact: true }).getByRole('button', { name: 'Close' }).click()
    await page.getByRole('tab', { name: 'Contents' }).click()
  }
  // Comes last because it ends on the open board, where the film begins.
  await planned(film)
}

film(
  'block-features',
  async (film) => {
    const { page, isProse } = film
    const panel = page.locator('.beat-panel')
    // The same thread is a note in a book and a storyline in a script, so the region's name
    // differs.
    const threads = panel.getByRole('region', { name: isProse ? 'Notes' : 'Storylines' })
    await film.tell(
      'Press a card, and you see all that it can say.',
      'Cliquez sur une carte : vous voyez tout ce qu’elle peut dire.',
    )
    await film.click(topOf(film, 'A street'))
    await film.tell(
      'Does it belong to the town below? Then it gets the color of that.',
      'Elle fait partie de la ville engloutie ? Elle en prend la couleur.',
    )
    await film.click(threads.getByRole('button', { name: /^Add/ }), 1200)
    await film.click(menuItem(film, new RegExp(thread)))
    await page.keyboard.press('Escape')
    await film.tell('How far is it?', 'Où en est-elle ?')
    await film.click(panel.getByRole('button', { name: 'Not Started' }), 1200)
    await film.click(menuItem(film, /^In Progress/))
    if (isProse) await film.tell('The card shows it to everybody.', 'La carte le montre à tous.')
    else
      await film.tell(
        'The card shows it to everybody, and how long its scenes are.',
        'La carte le montre à tous, avec la longueur de ses scènes.',
      )
    await film.moveTo(card(film, 'A street').locator('.beat-foot'))
    await film.look(1000)
    await film.tell('Looking for one of many? Filter them.', 'Vous en cherchez une parmi beaucoup ? Filtrez-les.')
    await film.press('ControlOrMeta+Shift+f')
    // Among the planned cards only “A street” has this word, in its title as well as in its text,
    // so the filter has a single card to find.
    await film.type('street')
  },
  { prepare: withThread },
)

film(
  'connecting-blocks',
  async (film) => {
    await film.tell(
      'This passage has no card yet. These keys make one.',
      'Ce passage n’a pas encore de carte. Ces touches lui en donnent une.',
    )
    // Counted from zero, this is the fourth heading. The preparation gave cards to the first three
    // only, so it is the first without one.
    await film.click(headings(film).nth(3), 400)
    await film.press('ControlOrMeta+Shift+b')
    if (film.isProse) {
      await film.tell(
        'It begins further down? Drag its sign there.',
        'Elle commence plus bas ? Faites glisser son signe.',
      )
      // Three signs stand before it, so the new card's sign is number 3 as well. A book's card is
      // named after its chapter, which is why only the script types a title.
      await film.drag(signs(film).nth(3), paragraphs(film.page).filter({ hasText: 'For what?' }))
    } else await film.type('Wait')
    await film.tell(
      'Disconnect the two, and the text stays. The card waits in the inbox.',
      'Détachez-les : le texte reste, et la carte est mise en attente.',
    )
    await film.click(signs(film).nth(3), 1500, 'right')
    await film.click(menuItem(film, /^Disconnect/), 1200)
    // What follows finds the card by the title “Wait”, which was typed in the script's branch. The
    // book's film ends with the card disconnected.
    if (film.isProse) return
    // Leads from the card's own panel to the list, where the card can be taken hold of.
    await film.click(backToContents(film))
    await film.tell(
      'To connect them again, drag the card to its place.',
      'Pour les relier à nouveau, faites glisser la carte à sa place.',
    )
    await film.drag(inContents(film, 'Wait'), headings(film).nth(3))
  },
  {
    prepare: async (film) => {
      await planned(film, 3)
      // `planned` ends on the board, but this film begins in the text. `lookAt` goes there and
      // puts the heading without a card in the middle.
      await lookAt(film, headings(film).nth(3))
    },
  },
)
