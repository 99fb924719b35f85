/*
 * Holds back the scripts and styles that the page loads on demand, and checks what stands in their
 * place. In the first test they are refused: each place shows its own message, writing goes on,
 * and everything opens once the line is mended. In the second they are only late, and keys pressed
 * in the meantime must reach the dialog. Both tell late files from early ones by looking for their
 * names in the HTML of the start page.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp } from '../people'

/** Whatever the page doesn't load at first is lost on the way, until the line is mended. */
async function cutLine(page: Page): Promise<{ asked: () => number; mend: () => void }> {
  const first = await (await page.request.get('/')).text()
  let [isCut, count] = [true, 0]
  await page.context().route(/\/assets\/.*\.(?:js|css)$/, (route) => {
    const { pathname } = new URL(route.request().url())
    // Files named in the start page's HTML pass, as do those with "analyzer" in their name.
    // Everything else under assets is refused and counted while the line is cut.
    if (!isCut || first.includes(pathname) || pathname.includes('analyzer')) return route.continue()
    count++
    return route.abort()
  })
  // Both are functions over the same two variables: asked() gives the count at the moment of the
  // call, and mend() changes what happens to every later request.
  return { asked: () => count, mend: () => (isCut = false) }
}

const missing = (place: Locator) => place.locator('.kit-retry', { hasText: 'This could not be loaded.' })
const again = (place: Locator) => place.getByRole('button', { name: 'Try again' })

test('what does not come says so in its place; writing goes on, and it opens when the line is back', async ({
  browser,
  baseURL,
}) => {
  test.slow()
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Night Ferry')
  await page.keyboard.type('int. wheelhouse - night')
  await page.keyboard.press('ControlOrMeta+Shift+b')
  await settled(page)
  // The line is cut after the script has settled and before the reload, so that the page starts
  // with its early files and has to ask for all the others again.
  const line = await cutLine(page)
  await page.reload()
  await paragraphs(page).first().click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('The lamp')

  const panel = page.locator('#sidebar-panel')
  await expect(missing(panel)).toBeVisible()
  await page.locator('#sidebar-tab-drafts-btn').click()
  await expect(missing(panel)).toBeVisible()

  // Its handler is missing, too, so a notice speaks for the dialog.
  const notice = page.locator('.kit-toast')
  await paragraphs(page).last().click()
  // No notice may be left from before, or the one expected next could not be put down to the key
  // press.
  await expect(notice).toHaveCount(0)
  await page.keyboard.press('ControlOrMeta+e')
  await expect(notice).toContainText('This could not be loaded.')
  await page.keyboard.type(' turns')

  // What was meant for a comment doesn't stand in the script, though there is nowhere to write it.
  await page.keyboard.press('ControlOrMeta+Alt+m')
  // These words have no field to go to. They must not land in the script either, which is why the
  // paragraph is later expected to end with "turns".
  await page.keyboard.type(' is that so?')
  await expect(missing(page.locator('#page-text-area'))).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(missing(page.locator('#page-text-area'))).toBeHidden()
  await expect(paragraphs(page).last()).toHaveText('The lamp turns')

  await page.getByRole('button', { name: 'Settings' }).click()
  const dialog = page.getByRole('dialog')
  await expect(missing(dialog)).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  // Typed without another click, so closing the dialog must have put the caret back where it was.
  await page.keyboard.type(' slowly.')
  await expect(paragraphs(page).last()).toHaveText('The lamp turns slowly.')
  await settled(page)

  // What somebody wants to link from a card lies over the page.
  const pickForCard = (isOpen: boolean) =>
    page.evaluate((isOpen) => {
      const { document } = window.__vmSystem!.db.drafts![window.__vmSystem!.db.topic[1] as string]!
      // The draft is the one whose id stands second in the current topic. It must contain at least
      // one beat, otherwise reading the id throws.
      const beatId = Object.values(document!.paragraphs).find(({ kind }) => kind === 'outline/beat')!.id
      // An undefined pick closes the overlay again, so one event serves for both directions.
      const pick = isOpen ? { beatId, field: 'title', for: 'references' } : undefined
      window.__vmSystem!.dispatch(['pick-for-card', { pick }] as never)
    }, isOpen)
  await pickForCard(true)
  const overlay = page.locator('#app > .kit-retry')
  await expect(overlay).toBeVisible()
  await pickForCard(false)
  await expect(overlay).toBeHidden()

  // Nobody asks for ever.
  const askedInASecond = async () => {
    const before = line.asked()
    await page.waitForTimeout(1000)
    return line.asked() - before
  }
  // Repeats the one-second count until a whole second passes without a request. Some retries are
  // thus allowed, but they have to come to an end.
  await expect.poll(askedInASecond).toBe(0)

  line.mend()
  // The export dialog has to open from this button alone, without its shortcut being pressed
  // again. Settings, in contrast, are simply opened anew and must load without "Try again".
  await again(notice).click()
  await expect(dialog.getByLabel('Export area')).toBeVisible()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Settings' }).click()
  await expect(dialog.getByRole('tab', { name: 'Account' })).toBeVisible()
  await page.keyboard.press('Escape')
  const rightPanel = page.locator('#sidebar-right-panel')
  await again(rightPanel).click()
  await expect(rightPanel.getByText('Characters').first()).toBeVisible()
  await pickForCard(true)
  await expect(page.getByRole('dialog').getByRole('combobox')).toBeFocused()
})

test('what is typed for a dialog before its field is there stands in it, and Enter ends it', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('Rain.')
  await settled(page)
  const first = await (await page.request.get('/')).text()
  const waiting: (() => void)[] = []
  let isSlow = true
  await page.context().route(/\/assets\/.*\.js$/, async (route) => {
    const { pathname } = new URL(route.request().url())
    // Each late request waits for its own promise, whose resolve function is kept in the list. The
    // flag is read when a request arrives, so later ones aren't held once it is false.
    if (isSlow && !first.includes(pathname)) await new Promise<void>((resolve) => waiting.push(resolve))
    await route.continue()
  })
  await page.reload()
  await paragraphs(page).first().click()
  await page.keyboard.press('ControlOrMeta+Shift+s')
  // The dialog's code is still held back here, so the name and the Enter are pressed before there
  // is a field to take them.
  await page.keyboard.type('First read')
  await page.keyboard.press('Enter')
  // The flag has to change before the waiting requests are released. A released file may ask for
  // others, and those would be held with nobody left to let them go.
  isSlow = false
  for (const go of waiting) go()
  // A real press would say that one is elsewhere.
  await page.locator('#sidebar-tab-drafts-btn').dispatchEvent('click')
  await expect(page.locator('#sidebar-panel')).toContainText('First read')
  // Shows that neither the name nor the Enter went into the script while the dialog was on its
  // way: there is still one paragraph with its old text.
  await expect(paragraphs(page)).toHaveText(['Rain.'])
})
