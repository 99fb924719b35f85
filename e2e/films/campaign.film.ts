/*
 * Records two films for the `velmorapro` edition, both starting from `screenplayWithBeats`. In the
 * first, the rest of a story is planned as beats on a board; in the second, scenes are written for
 * some of those beats. Each scene is a fixed sequence in which a step relies on the caret and the
 * open view that the step before it left. `finishStory` rebuilds the end of the first film before
 * the second is recorded, taking most of its words from `plan`, so beats changed in one place have
 * to be changed in the other.
 */
import type { Locator, Page } from '@playwright/test'
import { paragraphs } from '../people'
import { type Film, film } from './film'
import { screenplayWithBeats } from './story'

/**
 * Exact, because a role name otherwise matches as a part of longer names, whatever the case.
 */
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const column = (page: Page, name: string) => page.locator('.beat-board').getByRole('region', { name })
/**
 * `hasText` looks at the whole card and not just its title. Words that also stood in another card
 * would match twice, and Playwright refuses to act on two elements.
 */
const card = (page: Page, title: string): Locator => page.locator('.beat-card', { hasText: title })
/**
 * A click on this paragraph puts the caret into the last written scene, which is where both films
 * add their first beat.
 */
const lastScene = /The whole town stands on the wall/

/**
 * Expects the caret in the title of a fresh card and leaves it in that card's text. So a caller
 * first adds an act or a beat, and afterwards can go straight on with Shift+Enter.
 */
async function writeBeat(film: Film, title: string, text: string): Promise<void> {
  await film.look(700)
  await film.type(title)
  // Goes from the title to the text. Sent by the page's own keyboard, it shows no key on the
  // screen and takes no time in the film.
  await film.page.keyboard.press('Enter')
  await film.type(text)
}

film(
  'beats-video-1',
  async (film) => {
    const { page } = film
    await film.tell(
      'Five scenes are written. Then the story stops.',
      'Cinq scènes sont écrites. Puis l’histoire s’arrête.',
    )
    await film.tell(
      'These keys add a beat to the scene that you are in. Say in a few words what happens there.',
      'Ces touches ajoutent un beat à la scène où vous êtes. Dites en quelques mots ce qui s’y passe.',
    )
    // The beat goes to the scene with the caret, which `prepare` has put there. On the screen the
    // keys read “Ctrl Shift B”.
    await film.press('ControlOrMeta+Shift+B')
    await writeBeat(film, 'One boat more', 'Forty in the morning. Forty-one at night.')
    // `say` returns as soon as the words appear, so the board opens while they can still be read.
    // `tell` would hold the click back until the reading time is over.
    await film.say(
      'On the board, each beat is a card. This is what you have.',
      'Sur le tableau, chaque beat est une carte. Voilà ce que vous avez.',
    )
    await film.click(tab(page, 'Beats'))
    await film.click(page.locator('#sidebar-btn'), 1500)
    await film.tell(
      'The next step is easy: somebody goes and looks. A new act begins.',
      'La suite est facile : quelqu’un va voir. Un nouvel acte commence.',
    )
    await film.click(page.getByRole('button', { name: 'Add act' }))
    await writeBeat(film, 'The boat nobody owns', 'It is dry inside. The tea on the table is still warm.')
    await film.tell(
      'After that, nothing comes. So don’t look for the next scene. Look for the last one.',
      'Après, plus rien ne vient. Ne cherchez donc pas la scène suivante. Cherchez la dernière.',
    )
    // The caret is still in the card just written, so the card is left before a button of the
    // board is used.
    await page.keyboard.press('Escape')
    await film.click(page.getByRole('button', { name: 'Add act' }))
    await writeBeat(film, 'Six-oh-four', 'The water comes back. Sam is still in the street below.')
    await film.tell(
      'One more, and it is over. These keys begin the next card.',
      'Encore une, et c’est la fin. Ces touches commencent la carte suivante.',
    )
    // No Escape here: the keys continue from the card that has the caret, in the same act.
    await film.press('Shift+Enter')
    await writeBeat(film, 'The next morning', 'There is a number in the tide table again. It is in Sam’s hand.')
    await film.tell(
      'Now you know where it all leads. What has to happen before that?',
      'Vous savez maintenant où tout cela mène. Que doit-il se passer avant ?',
    )
    await page.keyboard.press('Escape')
    // Every act can offer such a button, so the search stays within one column. The act added last
    // is the third; this goes back to the second.
    await film.click(column(page, 'Act 2').getByRole('button', { name: 'Add beat' }))
    await writeBeat(film, 'Somebody knocks', 'Ines digs out a front door. The knocking comes from inside.')
    // The longer of the two texts sets the pause. The French one has 35 characters, so unless the
    // edition words it differently, this stands for 1000 + 50 * 35 = 2750 ms.
    await film.tell('One step on each card, no more.', 'Une étape par carte, pas davantage.')
    await film.press('Shift+Enter')
    await writeBeat(film, 'Slack water', 'Between ebb and flood, the sea stands still. Only then is the street open.')
    await film.tell(
      'An idea comes too late for its place. Write it down all the same.',
      'Une idée arrive trop tard pour sa place. Notez-la quand même.',
    )
    // Written behind “Slack water” on purpose, so that there is a card to drag to its place below.
    await film.press('Shift+Enter')
    await writeBeat(film, 'Sam has a key', 'Nobody ever asked him what it opens.')
    await page.keyboard.press('Escape')
    await film.tell('A closed door, a key: here it belongs.', 'Une porte fermée, une clé : voilà sa place.')
    // The share 0.1 aims close to the upper edge of the card: 12 pixels down if it is 120 high.
    // Dropped there, the key comes before “Slack water”, which is the order that `plan` repeats.
    await film.drag(card(page, 'Sam has a key'), card(page, 'Slack water'), 0.1)
    await film.tell(
      'Now read it in one go, and you hear whether anything is missing.',
      'Lisez maintenant le tout d’une traite : vous entendrez s’il manque quelque chose.',
    )
    await film.click(tab(page, 'Outline'), 1500)
    await film.moveTo(page.locator('.outline-beat').last())
    // One picture held for six seconds of film. The test itself doesn't wait that long.
    await film.look(6000)
    await film.tell(
      'Nothing is missing. The story is finished, from the first beat to the last.',
      'Il ne manque rien. L’histoire est finie, du premier beat au dernier.',
    )
    await film.say(
      'In the script, each new beat has its place already. Now you only have to write.',
      'Dans le scénario, chaque nouveau beat a déjà sa place. Il ne reste qu’à écrire.',
    )
    await film.click(tab(page, 'Script'), 3500)
  },
  {
    only: 'velmorapro',
    text: screenplayWithBeats,
    // Runs before the recording, so the film opens with the caret already in the last scene.
    prepare: async ({ page }) => {
      await page.locator('#sidebar-right-btn').click()
      await paragraphs(page).filter({ hasText: lastScene }).click()
    },
  },
)

/**
 * One list for each added act, with a title and a text for each beat. The order is that of the
 * board after the drag, so nothing has to be moved when it is typed in. “One boat more” is missing
 * because it belongs to a scene already written.
 */
const plan = [
  [
    ['The boat nobody owns', 'It is dry inside. The tea on the table is still warm.'],
    ['Somebody knocks', 'Ines digs out a front door. The knocking comes from inside.'],
    ['Sam has a key', 'Nobody ever asked him what it opens.'],
    ['Slack water', 'Between ebb and flood, the sea stands still. Only then is the street open.'],
  ],
  [
    ['Six-oh-four', 'The water comes back. Sam is still in the street below.'],
    ['The next morning', 'There is a number in the tide table again. It is in Sam’s hand.'],
  ],
] as const

/** As the first of the two films leaves it. */
async function finishStory({ page }: Film): Promise<void> {
  // Uses the bare keyboard and plain clicks instead of the film's methods, which would add pauses
  // and pictures that nobody sees.
  const { keyboard } = page
  await paragraphs(page).filter({ hasText: lastScene }).click()
  await keyboard.press('ControlOrMeta+Shift+B')
  await keyboard.type('One boat more')
  await keyboard.press('Enter')
  await keyboard.type('Forty in the morning. Forty-one at night.')
  await tab(page, 'Beats').click()
  for (const beats of plan) {
    // Matters from the second act on, when the caret is still in the last card of the act before.
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Add act' }).click()
    for (const [index, [title, text]] of beats.entries()) {
      // A new act brings its first card along. The first list, with four beats, therefore needs
      // three presses.
      if (index > 0) await keyboard.press('Shift+Enter')
      await keyboard.type(title)
      await keyboard.press('Enter')
      await keyboard.type(text)
    }
  }
  await keyboard.press('Escape')
  await tab(page, 'Script').click()
  // The film begins with a click in the contents, so they have to be in view.
  await page.getByRole('button', { name: 'Back to Contents' }).click()
  await page.locator('#sidebar-right-btn').click()
}

/** A line of the screenplay: the keyboard gives the element. */
async function writeLine(film: Film, text: string, isSpeaker = false): Promise<void> {
  // Nobody knows each next line at once.
  await film.look(900)
  await film.page.keyboard.press('Enter')
  // Makes the new paragraph a speaker's, so it comes before the text. The scenes ask for it where
  // a name follows action; after a spoken line the next name goes without.
  if (isSpeaker) await film.page.keyboard.press('Tab')
  await film.type(text)
}

film(
  'beats-video-2',
  async (film) => {
    const { page } = film
    const contents = page.getByRole('navigation', { name: 'Contents' })
    const panel = page.getByRole('region', { name: 'Beat', exact: true })
    await film.tell(
      'The story is planned, from the first beat to the last. For today, one of them is enough.',
      'L’histoire est prête, du premier beat au dernier. Pour aujourd’hui, un seul suffit.',
    )
    // Leads to the scene of this beat. Nothing later clicks into the page before the heading is
    // typed, so the writing depends on this step.
    await film.click(contents.getByRole('button', { name: 'The boat nobody owns' }), 1500)
    await film.tell(
      'What happens in it stands beside the page. Its scene is waiting for you.',
      'Ce qui s’y passe est écrit à côté de la page. Sa scène vous attend.',
    )
    await film.tell(
      'A hundred words will do. The clock counts them for you.',
      'Cent mots suffiront. L’horloge les compte pour vous.',
    )
    await film.click(page.locator('#sprint-button'))
    await film.click(page.locator('#target-goals').getByRole('button', { name: '100', exact: true }))
    // No Enter first: the planned scene already has an empty line for its heading.
    await film.type('int. unknown boat - night')
    await writeLine(film, 'Ines climbs down with her lamp. Dry boards. A table laid for two.')
    await writeLine(film, 'Two cups. One of them is full. She touches the teapot, and pulls her hand away.')
    await writeLine(film, 'sam', true)
    await writeLine(film, 'Who lives here?')
    await writeLine(film, 'ines')
    await writeLine(film, 'Somebody who is expecting us.')
    await film.tell('It is written. Say so on the card.', 'C’est écrit. Dites-le sur la carte.')
    await film.click(panel.getByRole('button', { name: 'Not Started' }))
    await film.click(page.getByRole('menuitemradio', { name: 'Done' }))
    await film.tell(
      'Still in the mood? The next scene begins below, and its beat comes along.',
      'Encore envie d’écrire ? La scène suivante commence en dessous, et son beat vous suit.',
    )
    // Counted from zero. The five written scenes are 0 to 4 and the boat is 5, so 6 is the scene
    // of “Somebody knocks”.
    await film.click(page.locator('.kind-scene .paragraph-text').nth(6))
    await film.type('ext. sunken street - night')
    await writeLine(film, 'Ines digs until there is a door. Somebody knocks on it. From inside.')
    await writeLine(film, 'She takes a step back. There is a number on the door: 604.')
    await writeLine(film, 'ines', true)
    await writeLine(film, 'Who is it?')
    await writeLine(film, 'voice')
    await writeLine(film, 'You’re late.')
    await film.tell(
      'That wasn’t in the plan, and it is better. So change the plan.',
      'Ce n’était pas prévu, et c’est mieux. Changez donc le plan.',
    )
    await film.click(panel.locator('.beat-text'))
    // The click lands somewhere within the text. This takes the caret to its end, and the words
    // that follow bring their own space.
    await page.keyboard.press('ControlOrMeta+End')
    await film.type(' They have been waiting since 1911.')
    await film.say('This one is written, too.', 'Celui-ci est écrit, lui aussi.')
    // The panel now shows the beat of the second scene, so the button has its first name again.
    await film.click(panel.getByRole('button', { name: 'Not Started' }))
    await film.click(page.getByRole('menuitemradio', { name: 'Done' }))
    await film.tell(
      'On the board you see what is done, and what is left for the other days.',
      'Le tableau montre ce qui est fait, et ce qui reste pour les autres jours.',
    )
    await film.click(tab(page, 'Beats'))
    await film.click(page.locator('#sidebar-btn'), 1500)
    await film.tell(
      'What if Sam had the key before Ines finds the door? Move the card. Its scene goes along.',
      'Et si Sam avait la clé avant qu’Ines trouve la porte ? Déplacez la carte. Sa scène la suit.',
    )
    // Dropped near the upper edge, the card goes before “Somebody knocks”, and its scene moves
    // with it in the script.
    await film.drag(card(page, 'Sam has a key'), card(page, 'Somebody knocks'), 0.1)
    await film.look(1500)
    await film.click(tab(page, 'Script'))
    await film.click(page.locator('#sidebar-btn'), 1500)
    await film.tell(
      'The next day, you don’t ask what to write. It stands there.',
      'Le lendemain, vous ne vous demandez pas quoi écrire. C’est déjà là.',
    )
    // The same number as before, but another scene: since the card was moved, 6 is the scene of
    // Sam's key.
    await film.click(page.locator('.kind-scene .paragraph-text').nth(6))
    await film.type('int. tide office - night')
    await writeLine(film, 'Sam takes the tide table off the wall. Behind it hangs a key.')
    await writeLine(film, 'ines', true)
    await writeLine(film, 'Since when?')
    await writeLine(film, 'sam')
    await writeLine(film, 'Since my grandfather. He said I would know when.')
    await film.say(
      'One beat a day. At the end of the month, there is a script.',
      'Un beat par jour. À la fin du mois, le scénario est là.',
    )
    // Longer than the last words need: 59 characters take 3950 ms, so `film` adds no more reading
    // time after it.
    await film.look(5000)
  },
  { only: 'velmorapro', text: screenplayWithBeats, prepare: finishStory },
)
