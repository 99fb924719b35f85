/*
 * Registers the films about notes, each with a name, a scenario and a preparation for the state
 * that the scenario takes for granted. Scenarios go through the film's own actions, while
 * `withNotes` drives the page directly with Playwright. The small locator helpers are shared by
 * both. Much of the typing goes to whatever has the focus, so the order of steps matters, and
 * words typed in one step are often looked up again in a later one.
 */
import type { Locator } from '@playwright/test'
import { closeRightSidebar, lookAt, menuItem, planned, signs } from './board'
import { type Film, film } from './film'

const notesTab = ({ page }: Film): Locator => page.locator('#sidebar-tab-notes-btn')
const addNote = ({ page }: Film): Locator => page.locator('#notes--add-note-btn')
/**
 * The exact name matters: without it "Note" would also match the region named "Notes" in the beat
 * panel.
 */
const openNote = ({ page }: Film): Locator => page.getByRole('region', { name: 'Note', exact: true })
/**
 * A string in `hasText` matches any part of the text, whatever its case. A title that also occurs
 * in another entry would therefore find both.
 */
const inList = ({ page }: Film, title: string): Locator => page.locator('[data-note]', { hasText: title })

/** Notes that are there already. The last one is open. */
const withNotes =
  (...notes: readonly (readonly [title: string, text: string])[]) =>
  async (film: Film) => {
    const { keyboard } = film.page
    await closeRightSidebar(film)
    await notesTab(film).click()
    // One after the other, since they share one keyboard. The caret ends up behind the text of the
    // last note, which is where 'notes-with-links' begins.
    for (const [title, text] of notes) {
      await addNote(film).click()
      // The keyboard has no target of its own. Without this wait the first letters of the title
      // could go elsewhere.
      await openNote(film).locator('.note-title').waitFor()
      await keyboard.type(title)
      await keyboard.press('Enter')
      await keyboard.type(text)
    }
  }

film(
  'intro-to-notes',
  async (film) => {
    await film.tell(
      'You know more about your story than its pages say. Keep it beside them.',
      'Vous en savez plus sur votre histoire que ses pages n’en disent. Gardez-le à côté.',
    )
    await film.click(notesTab(film))
    await film.click(addNote(film))
    await film.tell('A title, Enter, and whatever you know.', 'Un titre, Entrée, et tout ce que vous savez.')
    await film.type('The street')
    await film.press('Enter')
    await film.type('Under water since 1911. Nobody ever drew it on a map.')
    await film.tell('A note can hold others.', 'Une note peut en contenir d’autres.')
    await film.click(inList(film, 'The street'), 1500, 'right')
    await film.click(menuItem(film, /^Add note inside/))
    await film.type('Number four')
    await film.press('Enter')
    await film.type('The Oduyas lived here.')
    await film.tell(
      'Nothing of it stands on your pages. Here it waits until you need it.',
      'Rien de tout cela n’apparaît dans vos pages. Vos notes attendent ici que vous en ayez besoin.',
    )
    await film.click(inList(film, 'The street'), 1500)
  },
  { prepare: closeRightSidebar },
)

film(
  'notes-with-links',
  async (film) => {
    const { page } = film
    await film.tell(
      'Who is this grandfather? Select the word and turn it into a note.',
      'Qui est ce grand-père ? Sélectionnez le mot et faites-en une note.',
    )
    // Nothing has been clicked since the preparation, so the caret still stands behind the last
    // note's text. That text ends in "grandfather" without a full stop, which makes it the word
    // selected here.
    await film.press('ControlOrMeta+Shift+ArrowLeft')
    await film.click(
      page.getByRole('toolbar', { name: 'Selected text' }).getByRole('button', { name: 'Turn into New Note' }),
    )
    await film.tell('The word now leads there. Go on writing.', 'Le mot y mène désormais. Continuez d’écrire.')
    // These words are needed twice more: the last one, "1911", is selected for the link, and the
    // first two find the entry in the backlink menu. Change them only together with those steps.
    await film.type('He kept the tide table until the autumn of 1911')
    await film.tell('Does a note exist already? Tie the word to it.', 'La note existe déjà ? Reliez-y le mot.')
    await film.press('ControlOrMeta+Shift+ArrowLeft')
    await film.click(openNote(film).getByRole('button', { name: 'Add link' }), 1500)
    await film.click(page.getByRole('dialog').getByRole('button', { name: 'The year 1911' }))
    await film.tell('And each note says which others speak of it.', 'Et chaque note dit quelles autres parlent d’elle.')
    await film.click(inList(film, 'The year 1911'))
    await film.click(openNote(film).getByRole('button', { name: /backlink/ }), 1500)
    await film.click(menuItem(film, /^He kept/), 1500)
  },
  {
    prepare: withNotes(
      ['The year 1911', 'One night without a tide.'],
      ['Sam Oduya', 'Pours tea without looking. Has the office from his grandfather'],
    ),
  },
)

film(
  'block-notes',
  async (film) => {
    await film.tell(
      'A doubt about this passage? Keep it beside the text, not in it.',
      'Un doute sur ce passage ? Gardez-le à côté du texte, pas dedans.',
    )
    // `nth` counts from zero, so this is the second sign. The same index is used in the
    // preparation and again after the note is closed, because the note belongs to that card alone.
    await film.click(signs(film).nth(1), 1500, 'right')
    await film.click(menuItem(film, /^Open note/))
    await film.type('Why does nobody ring them first? Perhaps somebody does, every night.')
    await film.tell('Close it. It belongs to the card from now on.', 'Fermez-la. Elle appartient désormais à la carte.')
    await film.click(openNote(film).getByRole('button', { name: 'Close' }))
    await film.tell('The card shows it whenever you come back.', 'La carte vous la montre à chaque retour.')
    await film.click(signs(film).nth(1), 1500)
    await film.moveTo(
      film.page.locator('.beat-panel').getByRole('region', { name: 'Notes' }).getByRole('button').last(),
    )
    await film.look(2000)
  },
  {
    prepare: async (film) => {
      await planned(film)
      await lookAt(film, signs(film).nth(1))
    },
  },
)
