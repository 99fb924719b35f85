/*
 * Films the basics of writing: the first lines of a document, the stash, the settings, and the
 * sprint with its break. Every caption is given in English and in French, and the steps run
 * strictly one after the other. Most of them lean on what the step before left behind, be it the
 * caret, a selection or an open dialog, so they can't be reordered freely. Where a book and a
 * script need different text or keys, `film.isProse` decides.
 */
import { paragraphs } from '../people'
import { type Film, film } from './film'

/** By the sign beside the line with the caret. */
async function changeElement(film: Film, name: string): Promise<void> {
  const { page } = film
  // Acts on whichever line holds the caret, so callers type the line first and don't move away
  // from it.
  await film.click(page.locator('.element-icon.here'), 1000)
  await film.click(page.getByRole('menuitem', { name: 'Change element' }), 1200)
  // Whoever goes there over the entry below opens that one's menu.
  await film.moveTo(page.getByRole('menu').last().getByRole('menuitem').first())
  // Anchored only at the start, so an item may carry more text after its name. The name goes into
  // the pattern as it is: one with signs such as “(” or “+” would have to be escaped, and “Heading
  // 1” would also fit a “Heading 10”.
  await film.click(page.getByRole('menuitem', { name: new RegExp(`^${name}`) }))
}

/**
 * Needs an empty script that already takes the keys. Each Enter or Tab settles what kind of line
 * comes next, so the keys between the texts matter as much as the texts. The last line lands as a
 * name after the speech, and `changeElement` turns it into action.
 */
async function writeScene(film: Film): Promise<void> {
  await film.tell('A scene begins with where and when it plays.', 'Une scène commence par son lieu et son heure.')
  // In small letters, like the name further down. The film ends by saying that capitals come by
  // themselves, and capitals typed here would hide that.
  await film.type('ext. harbor wall - dawn')
  await film.say('Enter goes on with what one sees.', 'Entrée continue avec ce que l’on voit.')
  await film.press('Enter')
  await film.type('Mud where there should be water. Forty boats lie on their sides like sleeping cattle.')
  await film.tell('Enter and Tab: somebody speaks.', 'Entrée, puis Tab : quelqu’un parle.')
  await film.press('Enter')
  // Enter alone would go on with description. Tab makes the new line a speaker's name, and the
  // Enter after the name leads to the speech.
  await film.press('Tab')
  await film.type('ines')
  await film.press('Enter')
  await film.type('High water, six-oh-four.')
  await film.press('Enter')
  await film.type('Her watch says 6:31.')
  await film.tell(
    'That is not a name. The sign beside a line says what it is, and changes it.',
    'Ce n’est pas un nom. Le signe à côté d’une ligne dit ce qu’elle est, et permet d’en changer.',
  )
  await changeElement(film, 'Action')
  await film.tell(
    'Margins, capitals and pages come by themselves. You only write.',
    'Marges, capitales et pages viennent d’elles-mêmes. Vous n’avez qu’à écrire.',
  )
}

/**
 * The counterpart of `writeScene` for a book. Its second chapter is first typed as plain text,
 * without “#”, so that there is a line for `changeElement` to turn into a heading. Both chapters
 * have to exist before the contents are shown.
 */
async function writeChapter(film: Film): Promise<void> {
  const { page } = film
  await film.tell('The first line is the title.', 'La première ligne est le titre.')
  await film.type('Slack Water')
  await film.press('Enter')
  await film.tell('“#” and a space begin a chapter.', 'Un « # » et une espace ouvrent un chapitre.')
  await film.type('# Six-oh-four')
  await film.press('Enter')
  await film.type('Where there should have been water there was ')
  await film.say('These keys set a word in italics.', 'Ces touches mettent un mot en italique.')
  await film.press('ControlOrMeta+i')
  await film.type('mud')
  // The same keys again end the italics. Without them the full stop would be slanted, too.
  await film.press('ControlOrMeta+i')
  await film.type('.')
  await film.press('Enter')
  await film.type('The tide office')
  await film.tell(
    'This should be a chapter, too. The sign beside a line says what it is, and changes it.',
    'Voici un autre chapitre. Le signe à côté d’une ligne dit ce qu’elle est, et permet d’en changer.',
  )
  await changeElement(film, 'Heading 1')
  await film.say(
    'All chapters stand in the contents. Press one, and you are there.',
    'Tous les chapitres figurent au sommaire. Un clic, et vous y êtes.',
  )
  // The caret stands in the last chapter, so the first entry of the contents leads visibly away
  // from it.
  await film.click(page.getByRole('navigation', { name: 'Contents' }).getByRole('button').first())
}

// One film with two courses. Neither clicks into the page or clears it before typing, hence the
// empty document.
film('document-basics', (film) => (film.isProse ? writeChapter(film) : writeScene(film)), { isEmpty: true })

/**
 * The script tells the story in the present, the book in the past; the pattern fits the sentence
 * in both. It finds the line first in the text and later in the stash.
 */
const windless = /There (is|was) no wind/
const nextHarbor = /They were about to ring us/

film(
  'the-stash',
  async (film) => {
    const { page } = film
    await film.tell(
      'A good line. But the question before it is the better ending.',
      'Une bonne phrase. Mais la question qui la précède ferait une meilleure fin.',
    )
    await film.click(paragraphs(page).filter({ hasText: windless }))
    // The click leaves the caret somewhere within the line. Home takes it to the start, and
    // Shift+End then selects up to the end; without Home, only the part after the click would go
    // to the stash.
    await page.keyboard.press('Home')
    await film.press('Shift+End')
    await film.tell('Don’t delete it. Put it in the stash.', 'Ne la supprimez pas. Mettez-la dans la réserve.')
    // Without `exact`, a button whose name merely contains “stash” would fit as well.
    await film.click(page.getByRole('button', { name: 'Stash', exact: true }))
    await film.tell('There it waits until you need it.', 'Elle y attend que vous en ayez besoin.')
    await film.click(page.getByRole('tab', { name: 'Stash 1' }))
    await film.tell(
      'Earlier on, something is missing. Drag it there.',
      'Plus haut, il manque justement quelque chose. Faites-la glisser jusque-là.',
    )
    const place = paragraphs(page).filter({ hasText: nextHarbor })
    // The place lies earlier in the text and may be out of sight after the steps before. It has to
    // be visible before something can be dropped on it.
    await place.scrollIntoViewIfNeeded()
    await film.look(1200)
    // The line has left the text by now, so it is sought inside an article and no longer among the
    // paragraphs.
    await film.drag(page.getByRole('article').getByText(windless), place, 0.9)
    await film.tell(
      'Two places are better now, and nothing is lost.',
      'Deux passages y ont gagné, et rien n’est perdu.',
    )
  },
  { prepare: ({ page }) => paragraphs(page).filter({ hasText: windless }).scrollIntoViewIfNeeded() },
)

film('customizing-writing-experience', async (film) => {
  const { page } = film
  // A locator looks for its element only when it is used, so it can be made before the dialog is
  // open.
  const dialog = page.getByRole('dialog')
  await film.tell('It is getting late, and the page is bright.', 'Il se fait tard, et la page est claire.')
  await film.click(page.locator('#nav-bar-settings-button'))
  await film.click(dialog.locator('#settings-themes').getByText('Dark'))
  await film.tell(
    'Larger letters? Every line still ends where it did.',
    'De plus grandes lettres ? Chaque ligne finit toujours au même endroit.',
  )
  await film.click(dialog.locator('#settings-zoom-level').getByRole('combobox'))
  // Sought on the whole page and not in `dialog`, so it doesn't matter where the open list is
  // attached.
  await film.click(page.getByRole('option', { name: '125%' }))
  await film.tell(
    'Another typeface is for your screen alone. Paper keeps the usual one.',
    'La police ne change que votre écran. Sur papier, elle reste la même.',
  )
  await film.click(dialog.locator('#settings-fonts').getByRole('combobox'))
  // Counts from zero, so this is the second typeface in the list. It is found by place alone: the
  // zoom list has to be closed by then, or its options would be counted, too.
  await film.click(page.getByRole('option').nth(1))
  // The settings have stayed open since the first click. They must be gone before the buttons of
  // the sidebars are pressed.
  await film.press('Escape')
  await film.tell(
    'What stands beside the page goes away, and comes back when you need it.',
    'Ce qui entoure la page disparaît, et revient quand il le faut.',
  )
  await film.click(page.locator('#sidebar-btn'))
  await film.click(page.locator('#sidebar-right-btn'))
})

film(
  'productivity-features',
  async (film) => {
    const { page } = film
    await film.tell(
      'Beginning is the hardest part. Ten minutes are enough.',
      'Le plus dur est de commencer. Dix minutes suffisent.',
    )
    await film.click(page.locator('#sprint-button'))
    // `exact` keeps a button such as “100” from fitting as well.
    await film.click(page.locator('#target-goals').getByRole('button', { name: '10', exact: true }))
    // Puts the sprint's panel away, so that the next keys are meant for the page.
    await page.keyboard.press('Escape')
    await film.tell('These keys put everything else away.', 'Ces touches font disparaître tout le reste.')
    // A switch: the same keys are pressed again below. Left out there, the sprint button would
    // stay hidden and the next click would have nothing to hit.
    await film.press('ControlOrMeta+d')
    await page.keyboard.press('Enter')
    // In a script, Tab changes the kind of the line that Enter has just begun. A book needs no
    // such step.
    if (!film.isProse) await page.keyboard.press('Tab')
    await film.type(
      film.isProse
        ? 'Out in the mud, forty boats lay dark. In the forty-first there was a light.'
        : 'Ines counts, too. Forty boats lie dark. In the forty-first there is a light.',
    )
    await film.tell(
      'The same keys bring it back. The clock shows how much time is left.',
      'Les mêmes touches ramènent tout. L’horloge montre le temps qui reste.',
    )
    await film.press('ControlOrMeta+d')
    await film.tell(
      'Out of breath? During a break, the page is out of reach.',
      'À bout de souffle ? Pendant la pause, la page est hors d’atteinte.',
    )
    await film.click(page.locator('#sprint-button'))
    await film.click(page.getByRole('button', { name: 'Take a break' }))
    await film.click(page.getByRole('button', { name: '5min' }), 2000)
    // The page can't be used during a break, so the break has to end before the sprint button is
    // pressed again.
    await film.click(page.getByRole('button', { name: 'Click to continue writing' }))
    await film.tell(
      'Choose the days on which you want to write. An email reminds you of them.',
      'Choisissez les jours où vous voulez écrire. Un e-mail vous les rappelle.',
    )
    await film.click(page.locator('#sprint-button'))
    await film.click(page.getByRole('button', { name: 'Weekdays' }), 2500)
  },
  {
    prepare: async ({ page }) => {
      await paragraphs(page).last().click()
      // With the caret at the very end, the Enter in the film begins a new line. Anywhere else it
      // would split the last paragraph.
      await page.keyboard.press('End')
    },
  },
)
