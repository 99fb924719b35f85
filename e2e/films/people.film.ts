/*
 * Registers the films in which a second person takes part, played on a Playwright page of his own.
 * The film's actions work on the recorded page, while the colleague is driven directly with mouse
 * and keyboard. What one side does has to reach the other, so steps wait for it on the page where
 * it should appear. The preparations open the right sidebar, and some also leave comments from Sam
 * before the scenario starts. Words to select or comment on are found by their text, so they must
 * match the story of the edition being recorded.
 */
import type { Page } from '@playwright/test'
import { settled } from '../people'
import { type Film, film, wordsAt } from './film'

const sam = (film: Film) => film.colleague('Sam Oduya')

/** Somebody else is there, and the panel beside the page makes room for what people say. */
async function withSam(film: Film): Promise<void> {
  // The page that this returns is dropped here. A scenario that needs it calls `sam` again.
  await sam(film)
  await film.page.locator('#sidebar-right-btn').click()
}

const thread = (page: Page) => page.getByRole('region', { name: 'Comment thread' })

/** Comments on words, and goes on. */
async function comment(page: Page, words: string, text: string): Promise<void> {
  // Measured anew for each comment, as these points are good only while the layout stands still.
  // That is also why the function waits at its end, after the thread has closed.
  const { start, end } = await wordsAt(page, words)
  await page.mouse.click(start.x, start.y)
  await page.mouse.move(start.x, start.y)
  // Playwright counts this press as a single click unless told otherwise, so it starts a plain
  // drag from the first letter to the last, although a click at the same place came just before.
  await page.mouse.down()
  await page.mouse.move(end.x, end.y)
  await page.mouse.up()
  await page.keyboard.press('ControlOrMeta+Alt+m')
  // Until the new field has the focus, the words in the script are still selected, and typing
  // could replace them.
  await page.getByRole('region', { name: 'New comment' }).locator('[contenteditable=true]:focus').waitFor()
  await page.keyboard.type(text)
  await page.keyboard.press('Enter')
  // Shows that the comment has arrived in its thread before Escape closes it.
  await thread(page).getByText(text).first().waitFor()
  await page.keyboard.press('Escape')
  await thread(page).waitFor({ state: 'hidden' })
  // The page takes its room back.
  await page.waitForTimeout(500)
}

/** Somebody else types, and the film sees what comes of it. */
async function watch(film: Film, other: Page, text: string): Promise<void> {
  // Letter by letter, with a look after each, so that the typing itself is seen. " Not one bell
  // rings." has 20 letters and signs: 20 looks of 100 and a last one of 600 make 2600.
  for (const letter of text) {
    await other.keyboard.type(letter)
    await film.look(100)
  }
  await film.look(600)
}

film(
  'intro-to-comments',
  async (film) => {
    const { page } = film
    const other = await sam(film)
    await film.tell('A word makes you wonder? Select it.', 'Un mot vous fait hésiter ? Sélectionnez-le.')
    await film.select('yellow')
    await film.tell(
      'These keys open a comment beside the line. Your pages stay as they are.',
      'Ces touches ouvrent un commentaire à côté de la ligne. Vos pages restent telles quelles.',
    )
    await film.press('ControlOrMeta+Alt+m')
    await film.type('Does it have to be yellow?')
    await film.press('Enter')
    await film.tell(
      'Whoever writes with you sees it at once, and can answer there.',
      'Ceux qui écrivent avec vous le voient aussitôt et peuvent y répondre.',
    )
    await other.getByRole('button', { name: 'Open comment' }).click()
    // The reply is typed with the bare keyboard, so the field must have the focus first.
    await thread(other).locator('[contenteditable=true]:focus').waitFor()
    await other.keyboard.type('It does. We have to find her on the seabed.', { delay: 20 })
    await film.look(1500)
    await other.keyboard.press('Enter')
    // Waits on the recorded page, not on Sam's: the answer has to have come across before anybody
    // replies to it.
    await thread(page).getByText('on the seabed').first().waitFor()
    await film.look(1500)
    await film.type('Then yellow it is.')
    await film.press('Enter')
    await film.tell(
      'All is said? Resolve it, and the line is clean again.',
      'Tout est dit ? Cliquez sur Résoudre, et la ligne redevient nette.',
    )
    await film.click(thread(page).getByRole('button', { name: 'Resolve' }))
    await film.tell(
      'Nothing is lost: the filters bring back what was resolved.',
      'Rien n’est perdu : les filtres font réapparaître ce qui a été résolu.',
    )
    await film.click(page.getByRole('button', { name: 'Comments', exact: true }))
    await film.click(page.getByRole('button', { name: 'Filters' }))
    await film.click(page.getByRole('checkbox', { name: 'Include resolved comments' }), 2000)
  },
  { prepare: withSam },
)

film(
  'intro-to-collaboration',
  async (film) => {
    const { page } = film
    const other = await sam(film)
    await film.tell(
      'Some things are written better by two. The plus up here asks somebody in.',
      'Certaines choses s’écrivent mieux à deux. Le plus, en haut, sert à inviter quelqu’un.',
    )
    await film.moveTo(page.getByRole('button', { name: 'Manage collaborators...' }))
    await film.look(1200)
    await film.tell(
      'Here is Sam: his face beside it, and his caret in the text.',
      'Voici Sam : son visage à côté, et son curseur dans le texte.',
    )
    // Measured on Sam's page, because the click that follows happens there and the two pages need
    // not be laid out alike.
    const { end } = await wordsAt(other, 'sleeping cattle.')
    await other.mouse.click(end.x, end.y)
    await film.look(1500)
    await film.tell(
      'Write at the same time. Nobody waits, and nobody’s words are lost.',
      'Écrivez en même temps. Personne n’attend, et aucun mot ne se perd.',
    )
    // The two editions word this sentence differently, "Her watch said half past." and "Her watch
    // says 6:31.", so the place is chosen by edition.
    await film.goBehind(film.isProse ? 'said half past.' : 'says 6:31.')
    const his = ' Not one bell rings.'
    const own = ' Not a wave, not a gull.'
    // Both type in turns, one letter each per round. The loop follows `own`, which has 24
    // characters, while `his` has 20. In the last four rounds `his[index]` is undefined and Sam
    // types nothing. Were `his` the longer one, its end would be cut off.
    for (let index = 0; index < own.length; index++) {
      await page.keyboard.type(own[index]!)
      await other.keyboard.type(his[index] ?? '')
      await film.look(100)
    }
    await film.look(800)
    await film.tell('Two people, one page.', 'À deux, sur une même page.')
  },
  { prepare: withSam },
)

/**
 * The words occur in both editions, and in this order. 'working-with-comments' counts on the order
 * too: it resolves two comments and then answers the third, the one about looking.
 */
const fromSam: readonly (readonly [words: string, text: string])[] = [
  ['sleeping cattle', 'Cows, please. This is a harbor, not a ranch.'],
  ['six-oh-four', 'In summer time, too?'],
  ['without looking', 'I always look. The pot is hot.'],
]

film(
  'working-with-comments',
  async (film) => {
    const { page } = film
    await film.tell(
      'Sam has read it all, and left three comments. F8 leads to the next one.',
      'Sam a tout lu et a laissé trois commentaires. F8 mène au suivant.',
    )
    await film.press('F8')
    await film.look(600)
    await film.tell('Answer it, or settle it with Resolve.', 'Répondez-y, ou réglez-le d’un clic sur Résoudre.')
    // A locator is looked up again at each use, so this one serves every thread that F8 opens in
    // turn.
    const resolve = thread(page).getByRole('button', { name: 'Resolve' })
    await film.click(resolve)
    await film.press('F8')
    await film.click(resolve)
    await film.press('F8')
    await film.type('The other Sam doesn’t.')
    await film.press('Enter')
    await film.click(resolve)
    await film.tell('And none is left.', 'Et il n’en reste aucun.')
  },
  {
    async prepare(film) {
      await withSam(film)
      const other = await sam(film)
      // One at a time, as all comments share Sam's mouse, keyboard and selection.
      for (const [words, text] of fromSam) await comment(other, words, text)
      // Sam's page must stay open until this is done, and only then may it close.
      await settled(other)
      await other.close()
    },
  },
)

film(
  'tagging-sorting-comments',
  async (film) => {
    const { page } = film
    await film.tell(
      'Comments pile up. Give them a tag, such as what they are about.',
      'Les commentaires s’accumulent. Donnez-leur une étiquette, par exemple leur sujet.',
    )
    // Found by a piece of the remark "Then why does it rattle?" from the preparation below. No
    // other comment there contains it.
    const row = page
      .getByRole('tabpanel', { name: 'Comments' })
      .getByRole('group')
      .filter({ hasText: 'does it rattle' })
    await film.moveTo(row)
    await film.click(row.getByRole('button', { name: 'Add a tag' }))
    await film.type('sound')
    await film.press('Enter')
    await film.press('Escape')
    await film.tell(
      'The filters then leave only what you want to work on.',
      'Les filtres ne laissent alors que ce qui vous occupe.',
    )
    await film.click(page.getByRole('button', { name: 'Filters' }))
    await film.click(page.getByRole('combobox', { name: 'Tag' }))
    await film.click(page.getByRole('option', { name: 'sound' }), 1500)
    await film.tell('In the order of your pages, if you like.', 'Dans l’ordre des pages, si vous voulez.')
    await film.click(page.getByRole('combobox', { name: 'Sort' }))
    await film.click(page.getByRole('option', { name: 'Page' }))
  },
  {
    async prepare(film) {
      const { page } = film
      await withSam(film)
      const other = await sam(film)
      // These are deliberately easy to tell apart from page order: in the screenplay "no wind"
      // comes last and "sleeping cattle" first, the reverse of this list. Sorting by page
      // therefore has something to move.
      const remarks = [
        ['no wind', 'Then why does it rattle? Let us hear the water first.'],
        ['yellow', 'Does it have to be yellow?'],
        ['sleeping cattle', 'No gulls here, please. Silence.'],
      ] as const
      // `slice(1)` leaves out the comment on "sleeping cattle", since `remarks` has another one
      // for the same words. Two and three make five comments.
      for (const [words, text] of [...fromSam.slice(1), ...remarks]) await comment(other, words, text)
      await settled(other)
      await other.close()
      // The scenario looks for its row in this panel straight away and doesn't open it itself.
      await page.getByRole('button', { name: 'Comments', exact: true }).click()
    },
  },
)

/**
 * The ending "example" is reserved, so the address can belong to nobody.
 */
const marta = 'marta@northharbor.example'

film(
  'adding-removing-collaborators',
  async (film) => {
    const { page } = film
    const dialog = page.getByRole('dialog')
    await film.tell(
      'Marta knows harbors, and should read this. Ask her in with the plus beside the faces.',
      'Marta connaît les ports et devrait lire ceci. Invitez-la avec le plus, à côté des visages.',
    )
    await film.click(page.getByRole('button', { name: 'Manage collaborators...' }))
    await film.type(marta)
    await film.press('Enter')
    await film.tell(
      'Choose what she may do, and the invitation leaves.',
      'Choisissez ce qu’elle peut faire, et l’invitation part.',
    )
    // Keeps the search for a role within the invitation. The options are looked for in the whole
    // page instead, so they need not lie inside the dialog.
    const invitation = dialog.getByRole('form', { name: 'Invite by email' })
    await film.click(invitation.getByRole('combobox', { name: 'Role' }), 1500)
    await film.click(page.getByRole('option', { name: 'Read only' }))
    await film.click(dialog.getByRole('button', { name: 'Send Invite' }))
    await film.tell(
      'Sam’s part is done. Take back his right to write, or all of it: what he wrote stays.',
      'Sam a fini sa part. Retirez-lui le droit d’écrire, ou tout accès : ce qu’il a écrit reste.',
    )
    const row = dialog.getByRole('listitem').filter({ hasText: 'Sam Oduya' })
    await film.click(row.getByRole('button', { name: 'More actions' }), 1200)
    await film.click(page.getByRole('menuitem', { name: 'Revoke' }), 2500)
    await film.click(page.getByRole('button', { name: 'Remove them and end the link' }), 1500)
  },
  { prepare: withSam },
)

film(
  'seeing-collaborators',
  async (film) => {
    const { page } = film
    const other = await sam(film)
    await film.tell(
      'A dot on a face: this person has the script open. A caret in the same color shows where.',
      'Un point sur un visage : cette personne a ouvert le scénario. Son curseur, de la même couleur, dit où.',
    )
    // Puts Sam's caret into the text, so that there is a remote caret to point at in the next
    // step.
    const { end } = await wordsAt(other, 'sleeping cattle.')
    await other.mouse.click(end.x, end.y)
    await film.moveTo(page.locator('.remote-caret').first())
    await film.look(1500)
    await film.tell(
      'Who writes what? Turn Changes on, and it is marked from now on.',
      'Qui écrit quoi ? Activez Modifications, et ce sera marqué désormais.',
    )
    // Comes before either of the two types, as only what is written from now on gets marked.
    await film.click(page.getByRole('switch', { name: 'Changes' }))
    await watch(film, other, ' Not one bell rings.')
    await film.goBehind(film.isProse ? 'said half past.' : 'says 6:31.')
    await film.type(' Not a wave.')
    await film.tell('Everybody’s words have a color of their own.', 'Les mots de chacun ont leur propre couleur.')
    await film.look(1500)
    await film.tell(
      'Other colors suit you better? They are in the same place.',
      'Vous préférez d’autres couleurs ? Elles sont au même endroit.',
    )
    await film.click(page.getByRole('button', { name: 'Changes', exact: true }), 3000)
  },
  { prepare: withSam },
)
