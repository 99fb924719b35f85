/*
 * Films how drafts are copied, changed, compared, merged and brought back. The films with a copy
 * share one path: a copy is opened, `review` opens the panel of changes, `decide` settles one
 * change at a call, and `merge` leads back to the main draft. That order matters, because each
 * helper starts from the page that the one before it has left. The helpers work on whatever window
 * the film shows at the time, so a scene that has turned to Sam's window must turn back before it
 * calls them.
 */
import type { Page } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { type Film, film } from './film'

/**
 * The first call asks him in, with a browser window of his own; later calls give the same page.
 * That is why `prepare` can call it early and the scene again without delay.
 */
const sam = (film: Film) => film.colleague('Sam Oduya')

/** Words that go on behind “as if the sky had got it wrong.”. */
const doubt = (film: Film) => (film.isProse ? ' It had.' : ' It has.')

/** The bar above the page has room for the names of drafts. */
const makeRoom = (film: Film) => film.page.locator('#sidebar-right-btn').click()

/**
 * The first match will do where words stand in several paragraphs. It also serves as a sign that
 * the text of a draft has arrived.
 */
const line = (page: Page, words: string) => paragraphs(page).filter({ hasText: words }).first()

/**
 * Opens the menu and no more; the caller chooses what kind of copy it will be.
 */
const newCopy = (film: Film) => film.click(film.page.getByRole('button', { name: 'New Branch Copy' }), 1200)

/** Goes into a copy that only its writer sees. */
async function copyPrivately(film: Film): Promise<void> {
  const { page } = film
  // The copy has an address of its own, so leaving this one shows that it is open.
  const main = page.url()
  await newCopy(film)
  await film.click(page.getByRole('menuitem', { name: 'Private Copy for Me' }), 2500)
  // The pointer's way is filmed, but the click is a plain one. `film.click` would take a picture
  // soon after it, while the copy may still be loading.
  await film.moveTo(page.getByRole('button', { name: 'Create Branch Copy' }))
  await page.getByRole('button', { name: 'Create Branch Copy' }).click()
  await page.waitForURL((url) => url.href !== main)
  // A new address doesn't mean that the text is there yet. The camera goes on when this line is on
  // the page.
  await line(page, 'High water').waitFor()
  await film.look(1200)
}

const changes = (page: Page) => page.getByRole('complementary', { name: 'Changes to review' })

async function review(film: Film): Promise<void> {
  const { page } = film
  // What was typed just before has to be settled first, as the comparison should contain it.
  await settled(page)
  // The panel of drafts has it, too.
  const start = page.getByRole('button', { name: 'Merge', exact: true }).last()
  // Filmed up to the button, then pressed without the camera until the panel is there, as in
  // `copyPrivately`.
  await film.moveTo(start)
  await start.click()
  await changes(page).waitFor()
  await film.look(1500)
}

/** What becomes of the first change that is still open. */
async function decide(film: Film, decision: string, standing = 'Needs review'): Promise<void> {
  // Takes the first change whose button still bears `standing`. A change that is decided loses
  // that name, so calling this again goes on to the next one.
  const { page } = film
  await film.click(changes(page).getByRole('button', { name: standing }).first(), 1200)
  // The menu is looked for on the whole page and not within the panel.
  await film.click(page.getByRole('menuitem', { name: decision }))
}

async function merge(film: Film): Promise<void> {
  const { page } = film
  // Kept to notice when the page has left the copy for the main draft.
  const copy = page.url()
  await film.click(page.getByRole('button', { name: 'Merge into Main' }), 1200)
  await film.moveTo(page.getByRole('button', { name: 'Confirm Merge' }))
  // Again a plain click, so that the picture is next taken when the main draft can be read.
  await page.getByRole('button', { name: 'Confirm Merge' }).click()
  await page.waitForURL((url) => url.href !== copy)
  await line(page, 'High water').waitFor()
  await film.look(1500)
}

film(
  'intro-to-branch-merge',
  async (film) => {
    await film.tell(
      'An idea, but is it a good one? Try it in a copy.',
      'Une idée, mais est-elle bonne ? Essayez-la dans une copie.',
    )
    await copyPrivately(film)
    // Clicks just inside the right edge of the full stop, which puts the caret behind it. The
    // words must stand within one piece of text, or `wordsAt` throws.
    await film.goBehind('wrong.')
    await film.type(doubt(film))
    await film.tell(
      'It is good. Merge shows what the copy has changed.',
      'Elle est bonne. Fusionner montre ce que la copie a changé.',
    )
    await review(film)
    // One insertion was made in the copy, so one decision is enough before the merge.
    await decide(film, 'Accept')
    await merge(film)
    await film.tell('Now it stands in the main draft.', 'La voilà dans la version principale.')
    await film.look(1000)
  },
  { prepare: makeRoom },
)

film(
  'private-drafts',
  async (film) => {
    const { page } = film
    // `prepare` has already asked him in, so this just fetches his page.
    const other = await sam(film)
    await film.tell(
      'You want to try something, and nobody should look over your shoulder yet.',
      'Vous voulez essayer quelque chose, sans que personne regarde déjà par-dessus votre épaule.',
    )
    await copyPrivately(film)
    await film.tell(
      'Only you see this copy. Try what you like.',
      'Personne d’autre ne voit cette copie. Essayez ce que vous voulez.',
    )
    await film.goBehind('wrong.')
    await film.type(doubt(film))
    // Drags the pointer over the word and leaves it selected, so what is typed next replaces it.
    await film.select('looking')
    await film.type('spilling')
    await film.tell(
      'No need to decide today. The copy waits under Drafts.',
      'Rien ne presse. La copie attend sous Versions.',
    )
    await film.click(page.locator('#sidebar-tab-drafts-btn'), 2000)
    await film.tell(
      'This is Sam’s window. Nothing has changed there, and he writes on in peace.',
      'Voici la fenêtre de Sam. Rien n’y a changé, et il écrit tranquillement.',
    )
    // From here the film's own methods act on Sam's window, too.
    await film.show(other)
    await film.look(2500)
    // Has to come before `review`, which works on the window that is shown.
    await film.show(page)
    await film.tell(
      'What is good comes home with Merge. You decide on each change.',
      'Ce qui est bon revient par Fusionner. Vous décidez de chaque modification.',
    )
    await review(film)
    // The copy has two changes, the added words and the replaced one. Each call takes the first
    // that is still open, so one is kept and the other dropped.
    await decide(film, 'Accept')
    await decide(film, 'Discard')
    await merge(film)
    await film.tell('Sam sees what you have kept, and only that.', 'Sam voit ce que vous avez gardé, et rien d’autre.')
    await film.show(other)
    await film.look(2000)
  },
  {
    // Signing Sam up happens before the recording. Asking him in brings the first window to the
    // front again, ready for the next step.
    async prepare(film) {
      await sam(film)
      await makeRoom(film)
    },
  },
)

/**
 * Kept to the dialog and to the exact name, so that a button of the page behind it can't be meant.
 */
const dialogButton = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })

film(
  'saving-and-filing-drafts',
  async (film) => {
    const { page } = film
    await film.tell(
      'Just write. Every word is saved as you type, and this sign says so.',
      'Écrivez, c’est tout. Chaque mot est enregistré aussitôt, et ce signe le dit.',
    )
    await film.goBehind('wrong.')
    await film.type(doubt(film))
    // Points at the sign without pressing it.
    await film.moveTo(page.locator('#connection-status'))
    await film.look(1200)
    await film.tell(
      'To find this version again, give it a name. That is a snapshot.',
      'Pour retrouver cette version plus tard, donnez-lui un nom : c’est un instantané.',
    )
    // The second argument is what the viewer reads. Made from the key itself, it would be “Ctrl
    // Shift KeyS”.
    await film.press('ControlOrMeta+Shift+KeyS', 'Ctrl Shift S')
    // Nothing is clicked first: the dialog opens with the caret in its field.
    await film.type('First draft')
    await film.click(dialogButton(page, 'Save'))
    // Changes the text after the snapshot, so that the two differ from now on.
    await film.select('yellow')
    await film.type('red')
    await film.tell(
      'It lies under Drafts, whatever you write from now on.',
      'Il se trouve sous Versions, quoi que vous écriviez désormais.',
    )
    await film.click(page.locator('#sidebar-tab-drafts-btn'), 2000)
    await film.tell(
      'And what you didn’t name is there, too: Full history has every step.',
      'Et ce que vous n’avez pas nommé y est aussi : l’historique complet garde chaque étape.',
    )
    await film.click(page.getByRole('button', { name: 'Full history' }).first(), 2500)
  },
  { prepare: makeRoom },
)

film(
  'track-changes',
  async (film) => {
    const { page } = film
    await film.tell(
      'Everybody has read this version. From now on they should see what is new.',
      'Tout le monde a lu cette version. Désormais, on doit voir ce qui est nouveau.',
    )
    // The switch and the button further down are both called “Changes”; the role tells them apart.
    // This one turns the marks on and off, the other opens a menu.
    const marks = page.getByRole('switch', { name: 'Changes' })
    // Comes before the typing, so that the three edits below are marked.
    await film.click(marks)
    await film.goBehind('wrong.')
    await film.type(doubt(film))
    await film.select('looking')
    await film.type('spilling')
    await film.select('Ring')
    await film.type('Wake')
    await film.tell(
      'What you write is colored. The arrows lead from one change to the next.',
      'Ce que vous écrivez est en couleur. Les flèches mènent d’une modification à l’autre.',
    )
    const next = page.getByRole('button', { name: 'Next change' })
    // Three presses for three changes: the added words, “spilling” and “Wake”.
    await film.click(next)
    await film.click(next)
    await film.click(next)
    await film.tell(
      'What was there before? Let deletions be shown.',
      'Qu’y avait-il avant ? Affichez les suppressions.',
    )
    await film.moveTo(page.getByRole('main'))
    await film.click(page.getByRole('button', { name: 'Changes', exact: true }), 2000)
    await film.click(page.getByRole('menuitemcheckbox', { name: 'Show deletions' }))
    await film.press('Escape')
    await film.look(1500)
    await film.tell(
      'Everybody has seen it? Turn Changes off, and the page is clean. Nothing of your text goes.',
      'Tout le monde a vu ? Désactivez Modifications, et la page est nette. Votre texte reste entier.',
    )
    // The second press of the same switch, which turns the marks off.
    await film.click(marks, 2000)
  },
  { prepare: makeRoom },
)

film(
  'old-drafts-revert',
  async (film) => {
    const { page } = film
    await film.tell(
      'The cattle were good, and now they are gone. But every old draft is still here.',
      'Le troupeau endormi était une belle image, et il a disparu. Mais toutes les anciennes versions sont là.',
    )
    await film.click(page.locator('#sidebar-tab-drafts-btn'), 1200)
    await film.click(page.getByRole('button', { name: 'First draft', exact: true }))
    // `prepare` has deleted these words from the present text, so seeing them means that the old
    // draft is open.
    await line(page, 'sleeping cattle').waitFor()
    await film.tell(
      'This is how it was. Revert Mode shows what has changed since, and what each change was before.',
      'Voici comment c’était. Le mode Rétablir montre ce qui a changé depuis, et ce qu’il y avait avant.',
    )
    await film.look(1000)
    await film.click(page.getByRole('button', { name: 'Changes', exact: true }), 1500)
    await film.click(page.getByRole('menuitem', { name: 'Enable Revert Mode' }), 2000)
    await film.click(dialogButton(page, 'OK'))
    // The marks come some time after the dialog is closed, and the explanation needs them in the
    // picture.
    await page.locator('.changemark-del').first().waitFor()
    await film.look(1500)
    await film.tell(
      'Take back what was better. The first press asks, the second does it.',
      'Reprenez ce qui était mieux. Le premier clic demande, le second le fait.',
    )
    // A locator is looked up again at each use. Both presses therefore go to whatever is the first
    // such button at that moment, and the second has to meet the one that the first has asked
    // about.
    const revert = page.getByRole('button', { name: 'Revert', exact: true }).first()
    await film.click(revert, 1500)
    await film.click(revert, 1500)
    await film.tell(
      'Back in the present, the cattle sleep again.',
      'De retour au présent, le troupeau dort de nouveau.',
    )
    await film.press('ControlOrMeta+Alt+ArrowUp')
    await line(page, 'sleeping cattle').waitFor()
    await film.look(3500)
  },
  {
    // Makes the past that the film goes back to. The snapshot has to come before the edits, or it
    // would lack the cattle as well.
    async prepare(film) {
      const { page } = film
      await makeRoom(film)
      await page.keyboard.press('ControlOrMeta+Shift+KeyS')
      await page.locator('#revision-config-description-input').fill('First draft')
      await dialogButton(page, 'Save').click()
      // The words are selected with the mouse, which would hit the dialog while it is still open.
      await page.getByRole('dialog').waitFor({ state: 'hidden' })
      // The film's methods can be used here, too: their pictures and time are thrown away before
      // the scene begins. The space in front goes with the words, so no double space is left.
      await film.select(' like sleeping cattle')
      await page.keyboard.press('Backspace')
      await film.select('looking')
      await page.keyboard.type('spilling')
      await settled(page)
    },
  },
)

film(
  'sharing-drafts',
  async (film) => {
    const { page } = film
    const other = await sam(film)
    const dialog = page.getByRole('dialog')
    await film.tell(
      'How people talk is Sam’s field. Give him a copy to work in, while you go on here.',
      'Les dialogues, c’est l’affaire de Sam. Donnez-lui une copie où travailler, et continuez ici.',
    )
    await newCopy(film)
    await film.click(page.getByRole('menuitem', { name: 'Share Copy With Collaborators' }), 1200)
    await film.type('How they talk')
    await film.click(dialogButton(page, 'Select collaborators'))
    await film.tell(
      'Everybody, or only some? Choose who gets it, and say what it is for.',
      'Tout le monde, ou quelques-uns ? Choisissez qui la reçoit, et dites à quoi elle sert.',
    )
    await film.click(dialog.getByRole('radio', { name: 'Custom' }))
    await film.click(dialog.getByPlaceholder('Enter names or emails...'))
    await film.click(page.getByRole('option', { name: /Sam Oduya/ }))
    await film.click(dialog.getByPlaceholder('Message to collaborators...'))
    await film.type('Only what they say, please.')
    await film.click(dialogButton(page, 'Create'), 1500)
    // Remembered to tell later that the page is back in this copy.
    const copy = page.url()
    await film.tell('Sam opens it, and writes as he likes.', 'Sam l’ouvre et écrit comme il l’entend.')
    await film.show(other)
    await film.click(other.getByRole('button', { name: 'How they talk' }), 1200)
    // Capitals count: this finds “Ring” and not the “ring” that is changed next.
    await film.select('Ring')
    await film.type('Wake')
    await film.select('about to ring')
    await film.type('going to wake')
    await film.tell('What he changes is marked, for both of you.', 'Ce qu’il change est marqué, pour vous deux.')
    await film.look(1500)
    // Sam's changes have to be settled before the film leaves his window and the copy is compared.
    await settled(other)
    await film.tell(
      'Meanwhile the main draft has gone on, in the same line, too.',
      'Entre-temps, la version principale a avancé, sur la même réplique aussi.',
    )
    await film.show(page)
    await film.click(page.getByRole('button', { name: 'Main Draft' }).first())
    // The same word that Sam has changed, now in the main draft: this makes the conflict for the
    // merge.
    await film.select('Ring')
    await film.type('Call')
    await settled(page)
    await film.tell(
      'Sam is done. Open his copy, and Merge lays both versions side by side.',
      'Sam a fini. Ouvrez sa copie : Fusionner met les deux versions côte à côte.',
    )
    await film.click(page.getByRole('button', { name: 'How they talk' }).first())
    await page.waitForURL(copy)
    await review(film)
    await film.tell(
      'Where both wrote, you choose. What loses can stay as an alternative.',
      'Là où vous avez écrit tous deux, choisissez. L’autre texte peut rester en variante.',
    )
    // “Ring” became “Wake” in the copy and “Call” in the main draft, so it stands as a conflict
    // and is found under that name. “going to wake” was changed on one side alone and needs just
    // the usual decision after it.
    await decide(film, 'Keep Main as Option, Use Alt', 'Conflict')
    await decide(film, 'Accept')
    await merge(film)
    await film.tell(
      'One script again, with the best of both.',
      'De nouveau un seul scénario, avec le meilleur des deux.',
    )
    await film.look(1500)
  },
  {
    async prepare(film) {
      await sam(film)
      await makeRoom(film)
    },
  },
)
