/*
 * Takes a quotation and its source through the whole interface, from the source to the note, the
 * text, the footnotes and what leaves the program. The first test ends by reading the exported
 * Markdown file, the second by reading the clipboard. In between, the second test edits one source
 * in two pages, one of them offline, and expects both edits in the citation. The tests type with
 * the bare keyboard, so the words go wherever the step before left the focus, and the order of the
 * steps matters.
 */
import { readFile } from 'node:fs/promises'
import { expect } from '@playwright/test'
import { elsewhere, settled } from '../people'
import { ofKind, test, typeLines } from './writer'

test('a quotation goes from its source through a note into the text, whose export says where it is from', async ({
  document: page,
}) => {
  const { keyboard } = page
  await typeLines(page, 'Tides', 'She paid:')
  await page.getByRole('tab', { name: 'Develop' }).click()
  await page.getByRole('region', { name: 'Note' }).getByRole('button', { name: 'Add note' }).click()
  await keyboard.type('The toll')

  await page.getByRole('button', { name: 'Add source' }).click()
  await page.getByRole('dialog').getByLabel('Title', { exact: true }).fill('The Island Ferry')
  await page.getByLabel('Authors').fill('Quill, M.')
  await page.getByLabel('Year').fill('1961')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  const source = page.getByRole('region', { name: 'Source' })
  await source.locator('.free-paragraph').click()
  await keyboard.type('With a song.')
  await keyboard.press('Enter')
  await keyboard.type('Twice.')
  // Selects both paragraphs of the source, so that the quotation sent on has two. In the text they
  // are later joined by a space: “With a song. Twice.”
  await keyboard.press('ControlOrMeta+a')
  await page.getByRole('button', { name: 'Send to main note' }).click()
  const citation = page.getByRole('region', { name: 'Note' }).locator('.citation')
  await expect(citation).toContainText('With a song.')
  await expect(citation).toContainText('Quill, M. (1961). The Island Ferry')
  await source.getByRole('button', { name: 'Close' }).click()

  await citation.hover()
  // The title is of another kind, so the first general paragraph is the one that holds “She
  // paid:”.
  const line = ofKind(page, 'general').first()
  // The target is counted from the top left corner of the paragraph, 200 pixels in and 8 down. The
  // words have to land behind “She paid:”.
  await page.locator('.citation-grip').dragTo(line, { targetPosition: { x: 200, y: 8 } })
  await expect(line).toHaveText('She paid: “With a song. Twice.”')
  // No click comes in between: the citation goes in where the drop left the caret. The quotation
  // brought one footnote with it, so this one makes two.
  await page.getByRole('button', { name: 'Cite a source' }).click()
  await page.getByLabel('Page or place').fill('31')
  await keyboard.press('Enter')
  await expect(line.locator('.footnote')).toHaveCount(2)
  // Typing goes on only once the dialog has gone, since the next words are meant for the
  // paragraph.
  await expect(page.getByRole('dialog')).toBeHidden()
  await keyboard.type(' Both ways.')
  await page.getByRole('tab', { name: 'Write' }).click()
  const quill = 'Quill, M. (1961). The Island Ferry'
  // The list has to match in number and order: the note of the quotation names no page, the one
  // added by hand ends in “, 31”.
  await expect(page.locator('.page-note')).toHaveText([quill, `${quill}, 31`])

  await keyboard.press('ControlOrMeta+e')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Markdown & Text' }).click()
  // The wait for the download starts before the click, or a quick download could be missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Markdown' }).click(),
  ])
  const written = await readFile(await download.path(), 'utf8')
  expect(written).toContain('She paid: “With a song. Twice.”[^1][^2] Both ways.')
  // The pattern is tied to the end of the trimmed file, so a second entry would fail: two
  // footnotes to one source give one reference, without the page.
  expect(written.trim()).toMatch(/\n\n# References\n\nQuill, M\. \(1961\)\. \*The Island Ferry\*$/)
})

test('a source that is corrected on two machines at once is cited once, with both corrections, and copied so', async ({
  document: page,
  browser,
}) => {
  const { keyboard } = page
  await keyboard.type('She paid with a song.')
  await page.getByRole('button', { name: 'Cite a source' }).click()
  await page.getByRole('button', { name: 'Add source' }).click()
  await page.getByRole('dialog').getByLabel('Title', { exact: true }).fill('The Island Ferry')
  await page.getByLabel('Authors').fill('Quill, M.')
  await page.getByLabel('Year').fill('1961')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByLabel('Page or place').fill('31')
  await keyboard.press('Enter')
  await page.locator('.paragraph-text .footnote').click()
  // The click on the footnote mark moves the focus to the note. Typing before that would put “.
  // Twice.” elsewhere instead of behind “31”.
  await page.getByRole('list', { name: 'Footnotes' }).locator('[contenteditable=true]:focus').waitFor()
  await keyboard.type('. Twice.')
  const note = 'Quill, M. (1961). The Island Ferry, 31. Twice.'
  await expect(page.locator('.page-note')).toHaveText(note)
  await settled(page)

  const other = await elsewhere(browser, page)
  const machines = [page, other]
  // Both pages open the form while connected, so both start from “Quill, M.” and 1961, and each
  // then changes a different field.
  for (const machine of machines) {
    await machine.getByRole('tab', { name: 'Develop' }).click()
    await machine.getByRole('button', { name: /^The Island Ferry/ }).click()
    await machine.getByRole('button', { name: 'Edit source' }).click()
  }
  await other.context().setOffline(true)
  await page.getByLabel('Year').fill('1962')
  await other.getByLabel('Authors').fill('Quill, Mary')
  for (const machine of machines) {
    await machine.getByRole('button', { name: 'Save', exact: true }).click()
    await machine.getByRole('tab', { name: 'Write' }).click()
  }
  // While offline this page knows its own change only: “Quill, Mary” but still 1961.
  await expect(other.locator('.page-note')).toHaveText(note.replace('M.', 'Mary'))
  await other.context().setOffline(false)
  for (const machine of machines)
    await expect(machine.locator('.page-note')).toHaveText('Quill, Mary (1962). The Island Ferry, 31. Twice.')

  // A source leads to where it is cited.
  await page.getByRole('tab', { name: 'Develop' }).click()
  await page.getByRole('button', { name: /^The Island Ferry/ }).click()
  await page.getByRole('button', { name: '1 backlink' }).click()
  await page.getByRole('menuitem', { name: 'Quill, Mary (1962). The Island Ferry, 31. Twice.' }).click()
  // The whole text was typed without Enter, so the citation stands in the title, and that is where
  // the backlink leads.
  await expect(ofKind(page, 'title').getByRole('textbox')).toBeFocused()

  // Without this permission the page could not read the clipboard back below.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await ofKind(page, 'title').click()
  await keyboard.press('ControlOrMeta+a')
  await keyboard.press('ControlOrMeta+c')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(
    'She paid with a song.[1]\n\n[1] Quill, Mary (1962). The Island Ferry, 31. Twice.',
  )
})
