import type { Locator } from '@playwright/test'
import type { Film } from './film'

/** The page gets its room. */
export const closeRightSidebar = ({ page }: Film): Promise<void> => page.locator('#sidebar-right-btn').click()

export const boardTab = ({ page }: Film): Locator => page.locator('#top-bar--show-board-btn')
export const textTab = ({ page }: Film): Locator => page.locator('#top-bar--show-script-btn')

/** By its place from the left; the first is the inbox. */
export const column = ({ page }: Film, place: number): Locator => page.locator('.act-column').nth(place)
export const addCard = (film: Film, place: number): Locator =>
  column(film, place).getByRole('button', { name: /^Add / })
export const addColumn = ({ page }: Film): Locator =>
  page.getByRole('toolbar').getByRole('button', { name: /^Add (act|column)$/ })

export const card = ({ page }: Film, title: string): Locator =>
  page.locator('.beat-card').filter({ has: page.locator('.beat-title', { hasText: title }) })
/** What is let go there comes before the card. */
export const topOf = (film: Film, title: string): Locator => card(film, title).locator('.beat-title')

/** The first lines of scenes, or of chapters. */
export const headings = ({ page }: Film): Locator =>
  page.locator('#page-text-area :is(.kind-scene, .kind-heading-1) .paragraph-text')
/** Where cards begin in the text. */
export const signs = ({ page }: Film): Locator => page.locator('#page-text-area .beat-mark')
export const inContents = ({ page }: Film, title: string): Locator =>
  page.locator('[data-contents] [data-beat]', { hasText: title })
export const menuItem = ({ page }: Film, name: RegExp): Locator => page.locator('[role^=menuitem]', { hasText: name })

/** From one beat's own panel to the list of all. */
export const backToContents = ({ page }: Film): Locator => page.getByRole('button', { name: 'Back to Contents' })

/** The text shows, and in the middle of it the place that the film is about. */
export async function lookAt(film: Film, place: Locator): Promise<void> {
  await textTab(film).click()
  await place.evaluate((element) => element.scrollIntoView({ block: 'center' }))
}

/** What happens in the story of the films, scene by scene. The book ends one chapter earlier. */
const plan = [
  ['Six-oh-four', 'High water doesn’t come.'],
  ['The tide office', 'It is the same in the next harbor.'],
  ['A street', 'Under the mud lies a curb, and the name of a street.'],
  ['Wait', 'In 1911 somebody knew. He wrote one word.'],
  ['One boat more', 'The town counts by lamplight.'],
] as const

export const lastCard = ({ isProse }: Film): string => plan[isProse ? 3 : 4][0]

/** The story gets its cards, and the board is open. `count`: only its first ones. */
export async function planned(film: Film, count: number = plan.length): Promise<void> {
  const { page, isProse } = film
  const { keyboard } = page
  await closeRightSidebar(film)
  const shown = plan.slice(0, Math.min(count, await headings(film).count()))
  for (const [index, [title]] of shown.entries()) {
    await headings(film).nth(index).click()
    await keyboard.press('ControlOrMeta+Shift+b')
    // A chapter's card is called like the chapter.
    if (!isProse) await keyboard.type(title)
    await signs(film).nth(index).waitFor()
  }
  await boardTab(film).click()
  for (const [title, text] of shown) {
    await topOf(film, title).click()
    await keyboard.press('Enter')
    await keyboard.type(text)
  }
  await keyboard.press('Escape')
}
