import { readFile } from 'node:fs/promises'
import { expect } from '@playwright/test'
import { dropOnDesk, exportedFile, paragraphs, settled } from '../people'
import { ofKind, test } from './writer'

const markdown = [
  '# Before the flood',
  'Late.[^1] **Very** late, says the [ledger](https://example.org/).',
  '- Lamp\n    - Oil\n- Bread',
  '1. Read\n2. Write',
  '> No.',
  ...Array.from({ length: 60 }, (_, index) => `Page by page, ${index}. ${'The water rises. '.repeat(12)}`.trim()),
  '[^1]: By a day.',
].join('\n\n')

test('a Markdown file becomes a document, which leaves as the same Markdown and as the pages of the screen', async ({
  document: page,
}) => {
  await dropOnDesk(page, 'Tides.md', markdown)
  await expect(ofKind(page, 'heading-1')).toHaveText('Before the flood')
  await expect(ofKind(page, 'list')).toHaveText(['Lamp', 'Oil', 'Bread'])
  await expect(page.getByRole('list', { name: 'Footnotes' })).toHaveText('1By a day.')

  await page.keyboard.press('ControlOrMeta+e')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Markdown & Text' }).click()
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Markdown' }).click(),
  ])
  expect(download.suggestedFilename()).toMatch(/^Tides.*\.md$/)
  // Lists that follow each other need no empty line between them.
  const written = await readFile(await download.path(), 'utf8')
  expect(written.trim()).toBe(markdown.replace('- Bread\n\n1.', '- Bread\n1.'))

  // The dialog remembers what was chosen last.
  await page.keyboard.press('ControlOrMeta+e')
  await dialog.getByRole('tab', { name: 'PDF' }).click()
  const file = await exportedFile(page)
  const pages = file.toString('latin1').match(/\/Type \/Page\b/g)!.length
  expect(pages).toBeGreaterThan(3)
  await page.locator('#page-container').evaluate((sheet) => sheet.scrollTo(0, sheet.scrollHeight))
  await expect(page.locator('.page-header').last()).toHaveText(`${pages}.`)
})

test('a text goes to Word, and what comes back from there is dropped into the text', async ({ document: page }) => {
  await page.keyboard.type('Tides')
  await page.keyboard.press('Enter')
  await page.keyboard.type('The water rises.')
  await settled(page)
  const fileAs = async (tab: string) => {
    await page.keyboard.press('ControlOrMeta+e')
    const dialog = page.getByRole('dialog')
    await dialog.getByRole('tab', { name: tab }).click()
    const [download] = await Promise.all([
      page.waitForEvent('download'),
      dialog.getByRole('button', { name: 'Export' }).click(),
    ])
    await expect(dialog).toBeHidden()
    return { name: download.suggestedFilename(), content: await readFile(await download.path()) }
  }
  const book = await fileAs('ePub')
  expect(book.name).toMatch(/\.epub$/)
  expect(book.content.subarray(30, 58).toString()).toBe('mimetypeapplication/epub+zip')
  const { name, content } = await fileAs('Word')
  expect(name).toMatch(/\.docx$/)
  const transfer = await page.evaluateHandle(
    ([name, content]) => {
      const transfer = new DataTransfer()
      const bytes = Uint8Array.from(atob(content!), (letter) => letter.charCodeAt(0))
      transfer.items.add(new File([bytes], name!))
      return transfer
    },
    [name, content.toString('base64')],
  )
  const last = paragraphs(page).last()
  const { x, y, height } = (await last.boundingBox())!
  const at = { dataTransfer: transfer, clientX: x + 5, clientY: y + height - 1 }
  for (const event of ['dragover', 'drop']) await last.dispatchEvent(event, at)
  await expect(paragraphs(page)).toHaveText(['Tides', 'The water rises.', 'Tides', 'The water rises.'])
})
