/*
 * Drives the writing screen in a browser as a writer would: typing, selecting, dragging and moving
 * about by keys, then checking the sidebars, tools, dialogs and settings around the text. Tests
 * sign up and start a script of their own, so none depends on another. Much of the typing relies
 * on focus being in the text already, which makes the order of keys and clicks part of what is
 * tested. Where something should be remembered, the page is reloaded and looked at again.
 */
import { expect, type Page, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp, slowLine } from '../people'

/** Two scenes and a speech, typed as a writer would. */
async function writeScenes(page: Page): Promise<void> {
  const { keyboard } = page
  // Typed in small letters, though the tests expect the headings in capitals: the screen has to
  // raise them itself.
  for (const heading of ['int. tide office - dawn', 'ext. harbour wall - night']) {
    await keyboard.type(heading)
    await keyboard.press('Enter')
    await keyboard.type('High water, six-oh-four.')
    await keyboard.press('Enter')
    // Turns the empty line after the action into a cue, so that the name typed next belongs to a
    // speaker and the line after it is speech.
    await keyboard.press('Tab')
    await keyboard.type('ines')
    await keyboard.press('Enter')
    await keyboard.type('No.')
    await keyboard.press('Enter')
    // An empty cue asks what comes next: a scene.
    await keyboard.press('Enter')
    await keyboard.press('s')
    // Leaves the caret in a new, still empty scene. After the second round the script therefore
    // ends in a third heading without text.
    await keyboard.press('Enter')
  }
}

const contents = (page: Page) => page.getByRole('navigation', { name: 'Contents' }).getByRole('button')

/** Selects so many letters from the start of a paragraph. */
async function select(page: Page, text: string, letters: number): Promise<void> {
  // The click only finds the line, and Home brings the caret to its start, so the text should
  // stand in the first line of its paragraph. Four letters of 'High water' select 'High'.
  await paragraphs(page).getByText(text).first().click()
  await page.keyboard.press('Home')
  for (let count = 0; count < letters; count++) await page.keyboard.press('Shift+ArrowRight')
}

test('the sidebars tell what the script says, and lead there', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await expect(contents(page)).toContainText(['Untitled scene'])
  await writeScenes(page)
  // A list asks for these rows in this order but lets others stand beside them, such as the empty
  // scene at the end.
  await expect(contents(page)).toContainText(['INT. TIDE OFFICE - DAWN', 'EXT. HARBOUR WALL - NIGHT'])
  // Name and number follow each other without a space in the text. Ines speaks once in each of the
  // two scenes.
  await expect(page.getByRole('complementary', { name: 'Right sidebar' })).toContainText('Ines2')

  await contents(page).first().click()
  await expect(contents(page).first()).toHaveAttribute('aria-current', 'location')
  // Nothing was clicked in the text itself: the row has to put the caret at the end of its heading
  // for this to be added there.
  await page.keyboard.type(' LATER')
  await expect(contents(page).first()).toContainText('INT. TIDE OFFICE - DAWN LATER')

  await contents(page).first().dragTo(contents(page).nth(1))
  await expect(contents(page)).toContainText(['EXT. HARBOUR WALL - NIGHT', 'INT. TIDE OFFICE - DAWN LATER'])
})

test('a sidebar floats or stands, as the account had it last; a small window has room for one', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const left = page.getByRole('complementary', { name: 'Left sidebar' })
  const panel = left.getByRole('tabpanel')
  // Both sidebars have such a button. The first one belongs to the left sidebar, whose panel is
  // watched below.
  await page.getByRole('button', { name: 'Unpin sidebar' }).first().click()
  // A floating panel stays open under the mouse, so the mouse has to leave before the panel can
  // hide.
  await page.getByRole('main').hover()
  await expect(panel).toBeHidden()
  await page.reload()
  // A panel also counts as hidden on a page that hasn't loaded, so the text must be there before
  // the next check means anything.
  await expect(paragraphs(page).first()).toBeVisible()
  await expect(panel).toBeHidden()
  await left.getByRole('button', { name: 'Pin Sidebar' }).hover()
  await expect(panel).toBeVisible()

  // At this width only one sidebar can stand. Pinning the left one has to unpin the right one and
  // say so.
  await page.setViewportSize({ width: 1000, height: 800 })
  await left.getByRole('button', { name: 'Pin Sidebar' }).click()
  await expect(page.getByText('We will unpin the other one for you.')).toBeVisible()
  await expect(page.getByRole('complementary', { name: 'Right sidebar' }).getByRole('tabpanel')).toBeHidden()
})

test('selected text is marked, coloured and linked from the bar under the sheet', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('High water at six.')
  const tools = page.getByRole('toolbar', { name: 'Formatting toolbar' })
  const text = paragraphs(page).first()

  await select(page, 'High water', 4)
  await tools.getByRole('button', { name: 'Bold' }).click()
  await expect(text.locator('strong')).toHaveText('High')
  await tools.getByRole('button', { name: 'Highlight text' }).click()
  await page.getByRole('radio', { name: 'Yellow' }).click()
  await expect(text.locator('[data-color=yellow]')).toHaveText('High')
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Low at noon.')
  // 'Low at noon.' has twelve characters. Straight up from its end, the caret lands behind the
  // twelfth character of 'High water at six.', so 't six.' and the whole second line are selected.
  await page.keyboard.press('Shift+ArrowUp')
  await tools.getByRole('button', { name: 'Text color' }).click()
  await page.getByRole('radio', { name: 'Red' }).click()
  // One colour over two paragraphs gives two marked pieces, one in each.
  await expect(paragraphs(page).locator('[data-color=red]')).toHaveText(['t six.', 'Low at noon.'])
  await page.keyboard.press('Escape')
  await select(page, 'High water', 4)

  await tools.getByRole('button', { name: 'Add link' }).click()
  // An address that would run code is refused with a message, and the field stays open for another
  // try.
  await page.getByRole('textbox', { name: 'Address' }).fill('javascript:alert(1)')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toContainText('A link can lead to')
  await page.getByRole('textbox', { name: 'Address' }).fill('example.com/tides')
  await page.keyboard.press('Enter')
  // An address typed without a scheme gets https in front of it.
  await expect(text.getByRole('link')).toHaveAttribute('href', 'https://example.com/tides')

  await tools.getByRole('button', { name: 'Undo' }).click()
  await expect(text.getByRole('link')).toHaveCount(0)
})

test('who prefers the tools at a selection gets them there, and can press them', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('High water at six.')
  await page.getByRole('button', { name: 'Settings' }).click()
  // Accepts the choice in either role, as a radio or as a plain button.
  await page
    .getByRole('radio', { name: 'Popup' })
    .or(page.getByRole('button', { name: 'Popup' }))
    .click()
  await page.keyboard.press('Escape')
  // With this preference no toolbar exists until something is selected, so the buttons pressed
  // below can only be those at the selection.
  await expect(page.getByRole('toolbar')).toHaveCount(0)
  await select(page, 'High water', 4)
  await page.getByRole('button', { name: 'Highlight text' }).click()
  await page.getByRole('radio', { name: 'Yellow' }).click()
  // Pressing the tools must not lose the selection, or the colour would miss these four letters.
  await expect(paragraphs(page).locator('[data-color=yellow]')).toHaveText('High')
})

test('who wants no capitals gets none in the line that they are writing', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  // Typed while capitals are still on, this becomes 'Low. Lower.'. After the switch only new words
  // are spared: the earlier capitals stay and ' lowest.' is left as typed.
  await page.keyboard.type('low. lower.')
  await page.keyboard.press('ControlOrMeta+,')
  await page.getByRole('switch', { name: 'Auto-Capitalize' }).click()
  await page.keyboard.press('Escape')
  // Keys pressed while the dialog is still closing might not reach the text.
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.keyboard.type(' lowest.')
  await expect(paragraphs(page)).toHaveText('Low. Lower. lowest.')
})

test('settings hold: preferences with the account, headers with the draft', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  // Measures the sheet as it is drawn, so that the effect of the slider can be seen without
  // knowing its values.
  const width = async () => (await page.locator('.page').boundingBox())!.width
  const before = await width()
  await page.getByRole('button', { name: 'Settings' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('radio', { name: 'Dark' }).click()
  await dialog.getByRole('slider').press('ArrowLeft')
  await dialog.getByRole('tab', { name: 'Document' }).click()
  await dialog.getByRole('button', { name: 'Headers and Footers' }).click()
  await dialog.getByRole('button', { name: 'Add right text here' }).first().click()
  await page.keyboard.type('Draft ')
  // Begins to listen before the click, so that a quick answer isn't missed. The save is known by
  // the placeholder in its body; a request without a body gives null, which counts as no match.
  const saved = page.waitForResponse((response) => response.request().postData()?.includes('{{ pg }}') ?? false)
  await dialog.getByRole('button', { name: 'Current page number' }).click()
  await expect(dialog.getByText('Draft 23.')).toBeVisible()
  // Reloading before the answer has come could leave the header unsaved.
  await saved

  await page.reload()
  // The dialog has to stand open again after the reload without a click; Escape then closes it
  // before the sheet is measured.
  await expect(dialog.getByText('Draft 23.')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.locator('body')).toHaveClass(/dark-mode/)
  await settled(page)
  expect(await width()).toBeLessThan(before)
})

test('a phone shows the text between two bars, and tools while one writes', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await writeScenes(page)
  // Only the window gets narrow here. The mouse still clicks, and the writer is still in the text,
  // which is why Done has to be pressed first.
  await page.setViewportSize({ width: 390, height: 844 })
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('tab', { name: 'Contents' }).click()
  await contents(page).first().click()
  // Choosing a scene leads there for reading, so the tabs stay. Only the click in the text below
  // brings the tools.
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeVisible()
  await paragraphs(page).first().click()
  await expect(page.getByRole('button', { name: 'Done' })).toBeVisible()
  await expect(page.getByRole('toolbar', { name: 'Formatting toolbar' })).toBeVisible()
})

test('by keys one comes from the bars back to the text, past lists that are one stop', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  // With room beside the sheet, the timer comes next behind the text.
  await page.setViewportSize({ width: 1600, height: 900 })
  await newScript(page, 'Slack Water')
  await writeScenes(page)
  const { keyboard } = page
  // F6 goes from one region to the next. Escape leads back to the caret's old place, which the
  // words typed next prove by landing in the last paragraph.
  await keyboard.press('F6')
  await expect(page.getByRole('button', { name: 'Go to Desk' })).toBeFocused()
  await keyboard.press('Escape')
  await keyboard.type(' Again.')
  await expect(paragraphs(page).last()).toContainText('Again.')

  await keyboard.press('F6')
  await keyboard.press('F6')
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeFocused()
  // Two steps forward reached the contents by way of the desk button, so two steps back must end
  // in the text.
  await keyboard.press('Shift+F6')
  await keyboard.press('Shift+F6')
  const text = page.getByRole('main').getByRole('textbox')
  await expect(text).toBeFocused()

  // Whoever comes by Tab only passes through; a letter makes them a writer.
  const element = await text.getAttribute('aria-label')
  await page.getByRole('button', { name: 'Sprint timer' }).focus()
  await keyboard.press('Shift+Tab')
  await expect(text).toBeFocused()
  await keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Sprint timer' })).toBeFocused()
  await keyboard.press('Shift+Tab')
  await expect(text).toHaveAttribute('aria-label', element!)
  // Before this letter Tab leaves the text; after it Tab is a writer's key and the focus stays.
  await keyboard.type('!')
  await keyboard.press('Tab')
  await expect(text).toBeFocused()

  // The list is a single stop for Tab, and arrows move within it. Shift+Tab from the first row
  // leaves it at once, and Tab comes back to the last row, not to the one that was left.
  await contents(page).nth(1).focus()
  await keyboard.press('ArrowUp')
  await expect(contents(page).first()).toBeFocused()
  await keyboard.press('Shift+Tab')
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeFocused()
  await keyboard.press('Tab')
  await expect(contents(page).last()).toBeFocused()
  await keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Main Draft' })).toBeFocused()
})

test('keys lead from a field of the page to a dialog, and on from there to the next one', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  // Puts the focus into the search field first, because the shortcut for settings has to work from
  // inside a field, too.
  await page.keyboard.press('ControlOrMeta+f')
  await page.keyboard.type('tide')
  await page.keyboard.press('ControlOrMeta+,')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Document' }).click()
  await dialog.getByRole('button', { name: 'Page Layout' }).click()
  // Opened by key, so the next dialog has to take the focus itself.
  await dialog.getByRole('button', { name: 'Auto-adjust layout' }).press('Enter')
  // It has nothing to press until it knows what to suggest.
  await expect(dialog.getByRole('button', { name: 'Adjust layout', exact: true })).toBeFocused()
  // Ends only the inner dialog and returns to the settings it was opened from; the next Escape
  // closes those.
  await page.keyboard.press('Escape')
  await expect(dialog.getByRole('button', { name: 'Auto-adjust layout' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
})

test('a double click leaves the menu of a line open; the desk has the key for scripts, and knows mistyped commands', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const { x, y, width, height } = (await page.locator('.element-icon').first().boundingBox())!
  // The protocol of Chromium lets a test give mouse events their own times, which the usual click
  // does not.
  const mouse = await page.context().newCDPSession(page)
  // A machine that is slow would make two clicks of it.
  const now = Date.now() / 1000
  // The clicks carry times of 0.1 and 0.2 seconds after now, so they lie 100 ms apart however long
  // the sending takes. The count of 2 marks the second one as part of a double click.
  for (const clickCount of [1, 2])
    for (const type of ['mousePressed', 'mouseReleased'] as const)
      await mouse.send('Input.dispatchMouseEvent', {
        type,
        clickCount,
        button: 'left',
        x: x + width / 2,
        y: y + height / 2,
        timestamp: now + clickCount / 10,
      })
  // Can be clicked only if the second click has not closed the menu that the first one opened.
  await page.getByRole('menuitem', { name: 'Begin on a new page' }).click()
  await slowLine(page, /fuzzysort/)
  await page.goto('/desk')
  await page.getByRole('heading', { name: 'Dashboard' }).waitFor()
  await page.keyboard.press('ControlOrMeta+k')
  // One t is missing, and the command has to be found all the same.
  await page.keyboard.type('setings')
  await expect(page.getByRole('option', { name: 'Open settings' })).toBeVisible()
  await page.keyboard.press('Escape')
  await page.keyboard.press('ControlOrMeta+o')
  await page.keyboard.type('slack')
  // Takes the first match without waiting for it to be shown; reaching the address of a draft is
  // the proof that a script was found.
  await page.keyboard.press('Enter')
  await page.waitForURL('**/drafts/**')
})

test('a small window hides no tool, and a panel beside the page is as wide as somebody drew it', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  // Set before the script is opened, so the toolbar is laid out for this width from the start.
  await page.setViewportSize({ width: 1280, height: 800 })
  await newScript(page, 'Slack Water')
  const tools = page.getByRole('toolbar', { name: 'Formatting toolbar' })
  const comment = tools.getByRole('button').last()
  await tools.getByRole('button', { name: 'Show all tools' }).click()
  // A ratio of 1 asks for the whole button, so one that is partly cut off fails.
  await expect(tools.getByRole('button', { name: 'Undo' })).toBeInViewport({ ratio: 1 })
  await expect(comment).toBeInViewport({ ratio: 1 })

  await page.keyboard.press('Control+Alt+4')
  await page.getByRole('button', { name: 'Add note' }).first().click()
  // Several regions share this role. The handle for resizing tells which of them is the panel.
  const panel = page.getByRole('complementary').filter({ has: page.getByTitle('Drag to resize') })
  const width = async () => (await panel.boundingBox())!.width
  const usual = await width()
  // The mouse has to be over the handle before the button goes down. The move is split into three
  // steps, so the page sees movement on the way and not only the end.
  await page.getByTitle('Drag to resize').hover()
  await page.mouse.down()
  await page.mouse.move(700, 400, { steps: 3 })
  await page.mouse.up()
  // Asks for more than 50 pixels, so that a slight shift in layout doesn't pass for a drag.
  await expect.poll(width).toBeGreaterThan(usual + 50)
  const drawn = await width()
  // The reload below expects exactly the drawn width, so the page gets time to settle first.
  await settled(page)
  await page.reload()
  await expect.poll(width).toBe(drawn)
})
