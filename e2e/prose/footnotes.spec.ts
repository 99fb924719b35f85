import { expect } from '@playwright/test'
import { settled } from '../people'
import { ofKind, test, typeLines } from './writer'

test('footnotes are numbered by their place in the text and written beside it', async ({ document: page }) => {
  const { keyboard } = page
  const insert = () => page.getByRole('button', { name: 'Insert footnote' }).click()
  const notes = page.getByRole('list', { name: 'Footnotes' }).getByRole('listitem')
  await typeLines(page, 'Tides', 'Late.')
  await keyboard.type('Later')
  await insert()
  await keyboard.type('The gauge of 1904.')
  await keyboard.press('Enter')
  await keyboard.press('Escape')
  await keyboard.type(' still.')
  await expect(ofKind(page, 'general').nth(1)).toHaveText('Later still.')

  await ofKind(page, 'general').first().click()
  await keyboard.press('End')
  await insert()
  await keyboard.type('By a day.')
  await expect(notes).toHaveText(['1By a day.', '2The gauge of 1904.'])

  const numbers = page.locator('#page-container .paragraph-text .footnote')
  const shown = () => numbers.evaluateAll((all) => all.map((one) => getComputedStyle(one, '::before').content))
  expect(await shown()).toEqual(['"1"', '"2"'])
  await numbers.nth(1).click()
  await keyboard.type(' Repaired.')
  await expect(notes.nth(1)).toHaveText('2The gauge of 1904. Repaired.')

  await ofKind(page, 'general').first().click()
  await keyboard.press('End')
  await keyboard.press('Backspace')
  await expect(notes).toHaveText(['1The gauge of 1904. Repaired.'])
  await keyboard.press('ControlOrMeta+z')
  await expect(notes).toHaveCount(2)
  await settled(page)
  await page.reload()
  await expect(notes).toHaveText(['1By a day.', '2The gauge of 1904. Repaired.'])

  // First this note is selected, then all are. When they are deleted, their numbers stay, and each can be written again.
  await notes.first().getByText('By a day.').click()
  await keyboard.press('ControlOrMeta+a')
  await keyboard.type('By two days.')
  await expect(notes).toHaveText(['1By two days.', '2The gauge of 1904. Repaired.'])
  await keyboard.press('ControlOrMeta+a')
  await keyboard.press('ControlOrMeta+a')
  await keyboard.press('Backspace')
  await notes.nth(1).getByText('What it says').click()
  await keyboard.type('The gauge of 1905.')
  await expect(notes.nth(1)).toHaveText('2The gauge of 1905.')
})

test('words that are cut take their footnote and their marks along', async ({ document: page }) => {
  const { keyboard } = page
  await typeLines(page, 'Tides')
  await keyboard.type('Later')
  await page.getByRole('button', { name: 'Insert footnote' }).click()
  await keyboard.type('By a day.')
  await keyboard.press('Escape')
  await keyboard.press('Control+b')
  await keyboard.type(' still')
  for (const _letter of '1 still') await keyboard.press('Shift+ArrowLeft')
  await keyboard.press('Control+x')
  await keyboard.press('Home')
  await keyboard.press('Control+v')
  await keyboard.type(', ')
  const line = ofKind(page, 'general').first()
  await expect(line).toHaveText('still, Later')
  await expect(line.locator('.footnote')).toHaveCount(1)
  await expect(line.locator('strong').last()).toContainText('still')
  const notes = page.getByRole('list', { name: 'Footnotes' }).getByRole('listitem')
  await expect(notes).toHaveText(['1By a day.'])
  // Pasted once more they have a footnote of their own.
  await keyboard.press('Control+v')
  await expect(notes).toHaveText(['1By a day.', '2By a day.'])

  // Whole lines go into a footnote as their words, and one whose words are cut is written anew.
  await keyboard.press('ControlOrMeta+a')
  await keyboard.press('Control+x')
  await keyboard.press('Control+z')
  await notes.first().getByText('By a day.').click()
  await keyboard.press('End')
  await keyboard.press('Control+v')
  await expect(notes).toHaveText(['1By a day.Tides still, stillLater', '2By a day.'])
  await keyboard.press('ControlOrMeta+a')
  await keyboard.press('Control+x')
  await keyboard.type('By two.')
  await expect(notes).toHaveText(['1By two.', '2By a day.'])
})

test('on a phone a footnote is written and read in place of the text, and leads back to it', async ({
  document: page,
}) => {
  const { keyboard } = page
  await keyboard.type('Tides')
  await page.setViewportSize({ width: 390, height: 844 })
  await ofKind(page, 'general').or(ofKind(page, 'title')).first().click()
  await page.getByRole('button', { name: 'Insert footnote' }).click()
  await keyboard.type('The gauge of 1904.')
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(page.getByRole('tab', { name: 'Footnotes', selected: true })).toBeVisible()
  await expect(page.getByRole('list', { name: 'Footnotes' })).toContainText('The gauge of 1904.')
  await page.getByRole('button', { name: 'Show footnote 1 in the text' }).click()
  await expect(page.getByRole('list', { name: 'Footnotes' })).toBeHidden()
})
