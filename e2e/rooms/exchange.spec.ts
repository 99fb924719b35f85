/*
 * Sends scripts out as PDF, Fountain and Final Draft files and brings the latter two back, by a
 * drop on the desk or by re-importing a revision into the open draft. Most tests type the same
 * short scene and let it settle before they export, because a file holds what was there at that
 * moment. Round trips compare `drawn` from before the export with `drawn` after the import, so
 * weight and slant count as well as words. The re-import tests edit the exported text with
 * `replace` before handing it back.
 */
import { readFileSync } from 'node:fs'
import { type Download, expect, type Page, test } from '@playwright/test'
import { readPdf } from '#print/testing/read-pdf'
import { elsewhere, exportedFile, finalDraftFile, newScript, paragraphs, settled, signUp, typeScene } from '../people'

/**
 * The second line holds characters that mean something in Fountain: asterisks, which the editor
 * turns into a word of weight 700, and a backslash, doubled here only for the string literal. An
 * export that did not escape the backslash could lose it on the way back.
 */
const scene = [
  'INT. TIDE OFFICE - DAWN',
  'A gauge, *two* clocks and a C:\\tide folder.',
  'INES',
  '(into phone)',
  "It's late.",
]

async function write(page: Page): Promise<void> {
  await typeScene(page, scene)
  await settled(page)
}

/** Every word with its weight and slant, as it is drawn. */
const drawn = (page: Page) =>
  paragraphs(page).evaluateAll((texts) =>
    texts.map((text) => {
      // Only text nodes are visited, and the style is read from the parent because a text node has
      // none. A paragraph with one bold word therefore gives several pieces.
      const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
      const pieces: string[] = []
      while (walker.nextNode()) {
        const { fontWeight, fontStyle } = getComputedStyle(walker.currentNode.parentElement!)
        // `textContent` gives letters as they are stored, not as CSS transforms them. Upper case
        // on both sides keeps a heading stored in small letters equal to one stored in capitals.
        pieces.push(`${walker.currentNode.textContent!.toUpperCase()} ${fontWeight} ${fontStyle}`)
      }
      return pieces.join('|')
    }),
  )

const textOf = async (download: Download) => readFileSync(await download.path(), 'utf8')

const exportedPdf = async (page: Page) => readPdf(await exportedFile(page))

async function dropOnDesk(page: Page, name: string, text: string): Promise<void> {
  await page.goto('/desk')
  await page.getByRole('complementary').waitFor()
  // A `DataTransfer` exists only inside the browser, so it is built there and kept by handle. Both
  // events below carry the same object, as in a real drag.
  const files = await page.evaluateHandle(
    ([name, content]) => {
      const transfer = new DataTransfer()
      transfer.items.add(new File([content!], name!))
      return transfer
    },
    [name, text],
  )
  await page.dispatchEvent('body', 'dragover', { dataTransfer: files })
  await expect(page.getByText('Drop files to import...')).toBeVisible()
  await page.dispatchEvent('body', 'drop', { dataTransfer: files })
  await page.waitForURL('**/drafts/**')
}

test('a script becomes a PDF: whole, one character’s scenes, with a mark across it', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await write(page)
  await page.keyboard.press('ControlOrMeta+e')
  const [title, first] = await exportedPdf(page)
  expect(title!.text).toContain('SLACK WATER')
  expect(first!.text).toContain('1 INT. TIDE OFFICE - DAWN')
  expect(first!.text).toContain('(into phone)')

  await page.keyboard.press('ControlOrMeta+e')
  const dialog = page.getByRole('dialog')
  // Escape in the question for a name leads back to the export, as "Cancel" does.
  await dialog.getByRole('button', { name: 'Preset actions' }).click()
  await page.getByRole('menuitem', { name: 'Save as preset...' }).click()
  await expect(dialog.getByLabel('Name this preset')).toBeFocused()
  await page.keyboard.press('Escape')
  await dialog.getByLabel('Export area').click()
  await page.getByRole('option', { name: 'Character Sides' }).click()
  await expect(dialog.getByLabel('Character', { exact: true })).toContainText('Ines')
  await dialog.getByRole('button', { name: 'Style' }).click()
  // The title page is on by default and would come first, as in the export above. Switched off, it
  // leaves the single sheet that the next check counts.
  await dialog.getByRole('checkbox', { name: 'Title page' }).click()
  await dialog.getByLabel('Watermark').fill('NOT FOR SALE')
  const sides = await exportedPdf(page)
  expect(sides).toHaveLength(1)
  expect(sides[0]!.text).toContain('INES')
  expect(sides[0]!.across).toBe('NOT FOR SALE')
})

test('pages come on the paper that was chosen, with scene numbers that stay', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await write(page)
  await page.keyboard.press('ControlOrMeta+Shift+f')
  const dialog = page.getByRole('dialog')
  await dialog.getByText('A4', { exact: true }).click()
  await dialog.getByRole('tab', { name: 'Production' }).click()
  await dialog.getByLabel('Prefix').fill('T')
  await dialog.getByRole('button', { name: 'Assign: Unassigned Scenes' }).click()
  await page.getByRole('button', { name: 'Close' }).click()
  await expect(page.locator('.scene-number').first()).toHaveText('T1')
  await settled(page)
  await page.keyboard.press('ControlOrMeta+e')
  const sheets = await exportedPdf(page)
  // A4 is 210 by 297 mm. At 72 points to 25.4 mm that makes 595.28 by 841.89, rounded down to 595
  // and 841. The two sheets are the title page and the scene.
  expect(sheets.map(({ width, height }) => [width, height].map(Math.floor))).toEqual(Array(2).fill([595, 841]))
  expect(sheets[1]!.text).toContain('T1 INT. TIDE OFFICE')
})

test('what was chosen for an export is there for the next one, also when the page goes right after it', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const titlePage = page.getByRole('checkbox', { name: 'Title page' })
  await page.keyboard.press('ControlOrMeta+e')
  await page.getByRole('button', { name: 'Style' }).click()
  await expect(titlePage).toBeChecked()
  await titlePage.click()
  // No wait stands between the click and the reload. With one, the choice would have time to be
  // saved and the test would lose its point.
  await page.reload()
  await paragraphs(page).first().waitFor()
  await page.keyboard.press('ControlOrMeta+e')
  await page.getByRole('button', { name: 'Style' }).click()
  await expect(titlePage).not.toBeChecked()
})

test('what leaves as Fountain comes back the same', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await write(page)
  const before = await drawn(page)
  // Without this check the round trip could pass with the bold missing on both sides.
  expect(before[1]).toContain('TWO 700')
  await page.keyboard.press('ControlOrMeta+e')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Fountain/Text' }).click()
  // The wait starts before the click, or a quick download could be over before anybody listens.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Fountain' }).click(),
  ])
  // The space in the title becomes an underscore. After the date come the hour, with one digit or
  // more, and two digits of minutes: `_7_05pm` fits as well as `_11_40am`.
  expect(download.suggestedFilename()).toMatch(/^Slack_Water-current_draft_\d{4}-\d\d-\d\d_\d+_\d\d[ap]m\.fountain$/)
  const text = await textOf(download)

  await dropOnDesk(page, 'low_tide.fountain', text)
  await expect.poll(() => drawn(page)).toEqual(before)
  // As the file calls itself, whatever it is called on the disk.
  await expect(page.locator('header')).toContainText('Slack Water')
})

test('a script goes to Final Draft and comes back', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await write(page)
  const before = await drawn(page)
  const { name, text } = await finalDraftFile(page)
  expect(name).toMatch(/^Slack_Water.*\.fdx$/)
  await dropOnDesk(page, 'tide.fdx', text)
  await expect.poll(() => drawn(page)).toEqual(before)
  await expect(page.locator('header')).toContainText(/Slack Water/i)
})

/** Whoever starts to listen with the key that opens the choice may be too late. */
const listenForFiles = (page: Page) => page.on('filechooser', () => undefined)

test('what was edited in Final Draft comes home, beside what others wrote meanwhile', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  // Playwright intercepts file choosers only while somebody listens. This empty listener keeps
  // that on for the whole test.
  listenForFiles(page)
  await newScript(page, 'Slack Water')
  await write(page)
  const { text } = await finalDraftFile(page)
  const dialog = page.getByRole('dialog')
  // Each file is compared with the one before it, and the first again once the second was taken back.
  for (const words of ["It's very late.", "It's quite late.", "It's late."]) {
    await page.keyboard.press('ControlOrMeta+k')
    await page.keyboard.type('Re-import revision')
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.keyboard.press('Enter')])
    // The replacement starts from the first export in each round, not from the previous edit. In
    // the third round it changes nothing, yet the file still counts as an edit, because the one
    // before it said "quite".
    const buffer = Buffer.from(text.replace("It's late.", words))
    await chooser.setFiles({ name: 'edited.fdx', mimeType: 'application/xml', buffer })
    await expect(dialog).toContainText('Confirm re-import edited.fdx')
    await expect(dialog.getByRole('row', { name: 'Edited' })).toContainText('Scenes: 1')
    await dialog.getByRole('button', { name: 'Confirm' }).click()
    await expect(dialog).toBeHidden()
    await expect(paragraphs(page).last()).toHaveText(words)
  }
  // One undo takes back a whole re-import: the line returns from the third wording to the second.
  await page.keyboard.press('ControlOrMeta+z')
  await expect(paragraphs(page).last()).toHaveText("It's quite late.")
})

test('a file that somebody else brings home deletes nothing that was written since it left', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('Rain.')
  await page.keyboard.press('Enter')
  await page.keyboard.type('The ferry waits.')
  await settled(page)
  // The export is taken before "Nobody comes." is written, so the file lacks that line. Its
  // absence must not be read as a deletion when the file comes back.
  const { text } = await finalDraftFile(page)
  const other = await elsewhere(browser, page)
  listenForFiles(other)
  await paragraphs(other).last().click()
  await other.keyboard.press('End')
  await other.keyboard.press('Enter')
  await other.keyboard.type('Nobody comes.')
  await settled(other)
  await other.keyboard.press('ControlOrMeta+k')
  await other.keyboard.type('Re-import revision')
  const [chooser] = await Promise.all([other.waitForEvent('filechooser'), other.keyboard.press('Enter')])
  const buffer = Buffer.from(text.replace('ferry waits', 'ferry leaves'))
  await chooser.setFiles({ name: 'edited.fdx', mimeType: 'application/xml', buffer })
  await other.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click()
  await expect(paragraphs(other)).toHaveText(['Rain.', 'The ferry leaves.', 'Nobody comes.'])
})
