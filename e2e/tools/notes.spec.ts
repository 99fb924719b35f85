/*
 * Takes one note through its whole life: made from a selected word, written in by two people at
 * once, searched for, exported and deleted. The steps build on each other, since the texts agreed
 * on by both pages are looked for again in the exported file. In between, the keyboard is watched
 * closely: palette, list and search must each give it back to the text.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from '@playwright/test'
import { invited, newScript, paragraphs, settled, signUp } from '../people'
import { keys } from '../writer/writing'

test('words of the script become a note, which two write in, which is found and goes out with the script', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Low Water')
  await keys(ida, 'int. tide office - night', 'Enter', 'Ines reads the ledger')
  for (const _letter of 'ledger') await ida.keyboard.press('Shift+ArrowLeft')
  await ida.getByRole('button', { name: 'Turn into a note or a beat' }).click()
  await ida.getByRole('menuitem', { name: 'Turn into New Note' }).click()
  const note = (page: typeof ida) => page.getByRole('region', { name: 'Note', exact: true })
  await expect(note(ida).locator('.note-title')).toHaveText('ledger')
  await keys(ida, 'Two lines a day.', 'Enter', 'In pencil.')
  await settled(ida)

  // The words lead a colleague there.
  const sam = await invited(browser, baseURL!, ida)
  await sam.locator('.paragraph-link', { hasText: 'ledger' }).click({ modifiers: ['ControlOrMeta'] })
  await note(sam).locator('.free-paragraph', { hasText: 'Two lines' }).click()
  // Both carets are put at the ends of different paragraphs before either writer starts, so the
  // typing below overlaps without any more clicks.
  await keys(sam, 'End')
  await note(ida).locator('.free-paragraph', { hasText: 'In pencil' }).click()
  await keys(ida, 'End')
  await Promise.all([
    ida.keyboard.type(' Ink runs.', { delay: 40 }),
    sam.keyboard.type(' For forty years.', { delay: 40 }),
  ])
  const texts = ['Two lines a day. For forty years.', 'In pencil. Ink runs.']
  // Each page must show both additions, its own and the one that came from the other.
  for (const page of [ida, sam]) await expect(note(page).locator('.free-paragraph')).toHaveText(texts)

  // What floats beside a selection doesn't keep the palette open.
  await keys(ida, 'Shift+Home', 'Control+k')
  await expect(ida.locator('#command-input')).toBeFocused()
  await keys(ida, 'Escape')
  await expect(ida.locator('#command-input')).toHaveCount(0)
  const menu = ida.getByRole('toolbar', { name: 'Selected text' })
  await expect(menu).toBeVisible()
  // Each Escape closes one layer: the first took the palette and left the toolbar of the
  // selection, this one takes the toolbar.
  await keys(ida, 'Escape')
  await expect(menu).toHaveCount(0)
  await keys(ida, 'End')

  // Hasty hands type on before the list is there.
  await keys(ida, 'Control+Alt+o', 'edger')
  // The query is the title without its first letter, so the search has to match inside a word. The
  // full value also shows that no early letter was lost.
  await expect(ida.getByLabel('Find a note')).toHaveValue('edger')
  await expect(ida.getByRole('navigation', { name: 'Notes' }).getByRole('button', { name: 'ledger' })).toHaveText(
    'ledger1',
  )
  await note(ida).getByRole('button', { name: 'Close' }).click()
  await keys(ida, 'Control+Alt+o', 'led')
  await expect(ida.getByLabel('Find a note')).toHaveValue('led')
  await keys(ida, 'Enter')
  await note(ida).getByRole('button', { name: 'Close' }).click()
  // What asked for the keyboard once doesn't take it when it comes back.
  const line = ida.locator('.paragraph-text', { hasText: 'Ines' })
  await line.click()
  await keys(ida, 'End', ' in ')
  // The first press hides the list and the second brings it back. "bed" must then continue the
  // line in the script rather than land in the search field.
  for (const listed of [0, 1]) {
    await keys(ida, 'Control+d')
    await expect(ida.getByLabel('Find a note')).toHaveCount(listed)
  }
  await keys(ida, 'bed')
  await expect(line).toHaveText('Ines reads the ledger in bed')
  await keys(ida, 'Control+f', 'pencil')
  // The note was closed above, so finding "pencil" has to open it again.
  await expect(note(ida).locator('.free-paragraph').nth(1)).toBeVisible()
  await keys(ida, 'Escape')

  await keys(ida, 'Control+e')
  const dialog = ida.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Fountain/Text' }).click()
  await dialog.getByRole('checkbox', { name: 'Include notes' }).click()
  // Waiting for the download begins before the click, otherwise a quick one could be over before
  // anybody listens.
  const [download] = await Promise.all([
    ida.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Fountain' }).click(),
  ])
  // The title and the paragraphs share one pair of double brackets, each on a line of its own:
  // "ledger", "Two lines a day. For forty years.", "In pencil. Ink runs."
  expect(await readFile(await download.path(), 'utf8')).toContain(`[[ledger\n${texts.join('\n')}]]`)

  // What is still being typed into a deleted note doesn't go into the script.
  await expect(dialog).toBeHidden()
  await ida.getByRole('navigation', { name: 'Notes' }).getByRole('button', { name: 'ledger' }).press('Delete')
  await expect(sam.getByText('Somebody has deleted this note.')).toBeVisible()
  // The second writer's caret was last in the note, so these letters have lost their place. The
  // script must keep its two paragraphs as they were.
  await sam.keyboard.type(' And ever.')
  await expect(paragraphs(sam)).toHaveText(['int. tide office - night', 'Ines reads the ledger in bed'], {
    ignoreCase: true,
  })
})
