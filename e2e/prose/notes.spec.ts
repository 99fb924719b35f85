import { readFile } from 'node:fs/promises'
import { expect } from '@playwright/test'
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
  await page.getByLabel('Title', { exact: true }).fill('The Island Ferry')
  await page.getByLabel('Authors').fill('Quill, M.')
  await page.getByLabel('Year').fill('1961')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  const source = page.getByRole('region', { name: 'Source' })
  await source.locator('.free-paragraph').click()
  await keyboard.type('With a song.')
  await keyboard.press('Enter')
  await keyboard.type('Twice.')
  await keyboard.press('ControlOrMeta+a')
  await page.getByRole('button', { name: 'Send to main note' }).click()
  const citation = page.getByRole('region', { name: 'Note' }).locator('.citation')
  await expect(citation).toContainText('With a song.')
  await expect(citation).toContainText('Quill, M. (1961). The Island Ferry')
  await source.getByRole('button', { name: 'Close' }).click()

  await citation.hover()
  const line = ofKind(page, 'general').first()
  await page.locator('.citation-grip').dragTo(line, { targetPosition: { x: 200, y: 8 } })
  await expect(line).toHaveText('She paid: “With a song. Twice.”')
  await page.getByRole('button', { name: 'Cite a source' }).click()
  await page.getByLabel('Page or place').fill('31')
  await keyboard.press('Enter')
  await expect(line.locator('.footnote')).toHaveCount(2)
  await expect(page.getByRole('dialog')).toBeHidden()
  await keyboard.type(' Both ways.')
  await page.getByRole('tab', { name: 'Write' }).click()
  const quill = 'Quill, M. (1961). The Island Ferry'
  await expect(page.locator('.page-note')).toHaveText([quill, `${quill}, 31`])

  await keyboard.press('ControlOrMeta+e')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Markdown & Text' }).click()
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Markdown' }).click(),
  ])
  const written = await readFile(await download.path(), 'utf8')
  expect(written).toContain('She paid: “With a song. Twice.”[^1][^2] Both ways.')
  expect(written.trim()).toMatch(/\n\n# References\n\nQuill, M\. \(1961\)\. \*The Island Ferry\*$/)
})
