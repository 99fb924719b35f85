/*
 * Writes a script in a wide window and opens it again in a second browser context that behaves
 * like a phone, to test touch, the bars and the room left by a keyboard on the screen. The phone
 * takes over the session and address of the first page, so the script has to be settled before it
 * opens. No real keyboard appears: tests report its height through a replaced visual viewport. One
 * test does without the second context and resizes a single page instead.
 */
import { type Browser, expect, type Locator, type Page, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp, typeScene, usualPassword } from '../people'
import { writtenScript } from '../production/beginnings'

/**
 * Tests count on these being five paragraphs in this order, and address them by place from 0 to 4.
 */
const scene = ['INT. TIDE OFFICE - DAWN', 'A gauge and two clocks.', 'INES', '(into phone)', 'No.']

/**
 * Shared by the phone's context, the replaced visual viewport and the test that turns the window.
 */
const size = { width: 390, height: 844 }

/** The same writer with the same script on a phone. No keyboard comes up in a test: the page is told of one. */
async function onPhone(browser: Browser, desk: Page): Promise<Page> {
  // Carries over cookies and local storage, which keeps the writer signed in without a second
  // sign-up.
  const storageState = await desk.context().storageState()
  const context = await browser.newContext({ storageState, viewport: size, hasTouch: true, isMobile: true })
  // Runs before the page's own scripts at each load, so the app finds the replacement from the
  // start. The function is sent to the browser and can't see variables of this module, which is
  // why the size is passed as an argument.
  await context.addInitScript((whole) => {
    const viewport = Object.assign(new EventTarget(), { scale: 1, offsetTop: 0, ...whole })
    Object.defineProperty(window, 'visualViewport', { value: viewport })
    Object.assign(window, {
      // Sets the height first and only then sends the resize event, so listeners read the new
      // value. keyboardTo(480) leaves 844 - 480 = 364 pixels to the keyboard; keyboardTo(844)
      // takes it away again.
      keyboardTo: (height: number) => Object.assign(viewport, { height }).dispatchEvent(new Event('resize')),
    })
  }, size)
  const phone = await context.newPage()
  await phone.goto(desk.url())
  return phone
}

/**
 * The lower edge in pixels from the top of the window. An element that isn't visible has no box,
 * and reading it then throws.
 */
const bottom = async (locator: Locator) => {
  const { y, height } = (await locator.boundingBox())!
  return y + height
}

test('a keyboard on the screen covers neither the caret nor the tools; scenes lie on the tabs', async ({
  browser,
  baseURL,
}) => {
  const desk = await signUp(browser, baseURL!)
  await newScript(desk, 'Slack Water')
  // Three scenes of five paragraphs fill places 0 to 14, so nth(14) below is the last line of the
  // third scene, low enough for a keyboard to matter.
  for (const _ of [1, 2, 3]) {
    await typeScene(desk, scene)
    await desk.keyboard.press('Enter')
    await desk.keyboard.press('ControlOrMeta+1')
  }
  await settled(desk)

  const phone = await onPhone(browser, desk)
  await paragraphs(phone).nth(14).tap()
  await phone.evaluate('keyboardTo(480)')
  const done = phone.getByRole('button', { name: 'Done' })
  await expect.poll(() => bottom(done)).toBeLessThanOrEqual(480)
  const tools = phone.getByRole('toolbar', { name: 'Formatting toolbar' })
  // Both boxes are measured anew in each round, since the text may still be scrolling. The
  // paragraph with the caret has to end at or above the upper edge of the tools.
  await expect.poll(async () => (await bottom(paragraphs(phone).nth(14))) <= (await tools.boundingBox())!.y).toBe(true)

  await done.tap()
  // Tapping Done doesn't change the replaced viewport, so the test has to report that the keyboard
  // is gone.
  await phone.evaluate('keyboardTo(844)')
  await phone.getByRole('tab', { name: 'Contents' }).tap()
  await phone
    .getByRole('button', { name: /INT\. TIDE OFFICE/ })
    .first()
    .tap()
  await expect(phone.getByRole('button', { name: 'Back to the text' })).toBeHidden()
})

test('the bars wait for the keyboard while a menu has it, and leave its room to a comment', async ({
  browser,
  baseURL,
}) => {
  const desk = await signUp(browser, baseURL!)
  await newScript(desk, 'Slack Water')
  await typeScene(desk, scene)
  await settled(desk)
  const phone = await onPhone(browser, desk)
  await paragraphs(phone).nth(1).tap()
  await phone.evaluate('keyboardTo(480)')
  const done = phone.getByRole('button', { name: 'Done' })
  await expect.poll(() => bottom(done)).toBeLessThanOrEqual(480)

  await phone.getByRole('button', { name: 'Action', exact: true }).tap()
  await expect(phone.getByRole('menu')).toBeVisible()
  await phone.evaluate('keyboardTo(844)')
  // Measured with the viewport back at 844: the bar must still stand where the keyboard had pushed
  // it, because the menu is open and the writer will go on typing.
  expect(await bottom(done)).toBeLessThanOrEqual(480)
  await phone.getByRole('menuitem', { name: 'Transition' }).tap()
  await phone.evaluate('keyboardTo(480)')

  await phone.getByRole('button', { name: 'Add comment' }).tap()
  await phone.getByRole('textbox', { name: 'Comment...' }).fill('Which clock?')
  // While the comment is being written, its field gets the room that the bar had.
  await expect(done).toBeHidden()
  await phone.getByRole('button', { name: 'Send comment' }).tap()
  await phone.getByRole('button', { name: 'Close' }).tap()
  await phone.evaluate('keyboardTo(844)')
  await phone.getByRole('tab', { name: 'Document' }).tap()
  await expect(phone.getByRole('button', { name: 'Back to the text' })).toBeHidden()
})

test('a phone takes a suggestion under the thumb, and compares an older version', async ({ browser, baseURL }) => {
  const desk = await signUp(browser, baseURL!)
  await newScript(desk, 'Slack Water')
  await typeScene(desk, scene)
  await settled(desk)
  const phone = await onPhone(browser, desk)
  await paragraphs(phone).last().tap()
  // A new line with a single letter is enough for the suggestion, as INES already speaks in the
  // script.
  for (const key of ['End', 'Enter', 'I']) await phone.keyboard.press(key)
  await phone.getByRole('button', { name: 'Use suggestion' }).tap()
  await expect(paragraphs(phone).last()).toHaveText('INES')
  await phone.getByRole('button', { name: 'Done' }).tap()

  await phone.getByRole('button', { name: 'Slack Water' }).tap()
  await phone.getByRole('button', { name: 'Browse changes' }).tap()
  await phone.getByRole('button', { name: 'Previous change' }).tap()
  // The same last paragraph tells the versions apart: INES is there now, but not in the older one.
  await expect(paragraphs(phone).last()).not.toHaveText('INES')
  await phone.getByRole('button', { name: 'Snapshots' }).tap()
  await phone.getByRole('menuitem', { name: 'Back to current version' }).tap()
  await expect(paragraphs(phone).last()).toHaveText('INES')
})

test('a turned phone shows the same place, and scenes are as long as on paper', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  // The clipboard call below needs this permission. Pasting brings in the sixty scenes at once,
  // where typing them would take long.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const scenes = Array.from(
    { length: 60 },
    (_, place) => `INT. ROOM ${place} - DAY\n\n${'The tide turns. '.repeat(40)}`,
  )
  await page.evaluate((text) => navigator.clipboard.writeText(text), scenes.join('\n\n'))
  await page.keyboard.press('ControlOrMeta+v')
  // The rooms are numbered 0 to 59, so this pattern can't also match a longer number such as 200.
  await page.getByRole('button', { name: /INT\. ROOM 20/ }).click()
  const heading = paragraphs(page).filter({ hasText: 'INT. ROOM 20' })
  await expect(heading).toBeInViewport()
  await page.setViewportSize(size)
  await expect(page.getByRole('button', { name: 'Done' })).toBeVisible()
  await expect(heading).toBeInViewport()
  await page.setViewportSize({ width: 1280, height: 800 })
  await expect(page.getByRole('button', { name: 'Done' })).toBeHidden()
  await expect(heading).toBeInViewport()

  const row = page.getByRole('button', { name: /INT\. ROOM 20/ })
  // Read in the wide window. The same locator later finds the row in the phone's contents, where
  // heading and length must read the same although the sheet is narrower.
  const withLength = (await row.textContent())!
  await page.setViewportSize(size)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('tab', { name: 'Contents' }).click()
  await expect(row).toHaveText(withLength)
})

test('by touch one selects over several paragraphs: each tap moves the other end there', async ({
  browser,
  baseURL,
}) => {
  const desk = await signUp(browser, baseURL!)
  await newScript(desk, 'Slack Water')
  await typeScene(desk, scene)
  await settled(desk)
  const phone = await onPhone(browser, desk)
  const select = phone.getByRole('button', { name: 'Select', exact: true })
  const end = async (place: number) => {
    const { x, y, width, height } = (await paragraphs(phone).nth(place).locator('.field-text').boundingBox())!
    // One pixel inside the right edge and four above the lower one hits the end of the last line,
    // so the caret lands behind the paragraph's last letter.
    await phone.touchscreen.tap(x + width - 1, y + height - 4)
  }
  await end(0)
  await select.tap()
  await end(3)
  // The selection starts at the end of paragraph 0. The tap in 3 stretches it, and this one draws
  // its end back to 2, so Cut removes paragraphs 1 and 2 and leaves 0, 3 and 4.
  await end(2)
  await phone.getByRole('button', { name: 'Cut' }).tap()
  await expect(paragraphs(phone)).toHaveText([scene[0]!, scene[3]!, scene[4]!], { ignoreCase: true })
  await expect(select).toHaveAttribute('aria-pressed', 'false')
  // After the cut, place 2 is the last line, 'No.'. With selecting switched off the tap only sets
  // the caret, and the typed words are added instead of replacing anything.
  await end(2)
  await phone.keyboard.type(' Not yet.')
  await expect(paragraphs(phone).last()).toHaveText('No. Not yet.')
})

test('the longer words of French have room on the smallest phone', async ({ browser, baseURL }) => {
  let draftId = ''
  const desk = await signUp(browser, baseURL!, 'camille', async (account) => {
    ;({ draftId } = await writtenScript(account, [['scene', 'INT. PHARE - NUIT']]))
    const proof = { accountId: account.accountId, password: usualPassword, unlock: true }
    // The answer brings a new token, which is put on the account before the profile is changed.
    account.csrfToken = (await account.request('reauthenticate', proof)).csrfToken
    await account.request('update-profile', { language: 'fr' })
  })
  await desk.goto(`/drafts/${draftId}`)
  const phone = await onPhone(browser, desk)
  await phone.setViewportSize({ width: 360, height: 740 })
  // A French label shows that the language has arrived; measuring earlier could measure other
  // words.
  await phone.getByRole('tab', { name: 'Commentaires' }).waitFor()
  // A name whose text is wider than its box is cut off. Collecting the words instead of counting
  // them lets a failure say which ones: 70 pixels of text in a box of 64 puts that name in the
  // list.
  const cut = await phone
    .getByRole('tab')
    .locator('span:last-child')
    .evaluateAll((names) => names.flatMap((name) => (name.scrollWidth > name.clientWidth ? name.textContent : [])))
  expect(cut).toEqual([])
  await phone.keyboard.press('ControlOrMeta+f')
  const { x, width } = (await phone.getByRole('button', { name: 'Tout remplacer' }).boundingBox())!
  expect(x + width).toBeLessThanOrEqual(360)
})
