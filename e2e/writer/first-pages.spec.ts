import { expect, test } from '@playwright/test'
import { newScript, signUp } from '../people'
import { keys, script } from './writing'

test('a first scene is written as writers type it', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await keys(page, 'ext. harbour wall - dawn', 'Enter', 'The harbour is empty.', 'Enter', 'Tab', 'ines', 'Enter')
  // Whoever closes the bracket by hand gets no second one.
  await keys(page, '(into phone)', 'Enter', "It's late.", 'Enter', 'tomas', 'Enter', 'I walked.', 'Enter')
  // Two people are offered now; Tab leaves the dialogue all the same.
  await expect(page.getByRole('listbox', { name: 'Suggestions' })).toBeVisible()
  await keys(page, 'Tab', 'He leaves footprints.', 'Enter')
  // "int." begins a scene wherever a line begins, and its time needs one Enter.
  await keys(page, 'int. tide office - nig')
  await expect(page.getByRole('option', { name: 'NIGHT', exact: true })).toBeVisible()
  await keys(page, 'Enter', 'One room.')
  await expect
    .poll(() => script(page))
    .toEqual([
      'scene: Ext. Harbour wall - dawn',
      'action: The harbour is empty.',
      'character: Ines',
      'parens: (into phone)',
      "dialogue: It's late.",
      'character: Tomas',
      'dialogue: I walked.',
      'action: He leaves footprints.',
      'scene: Int. Tide office - NIGHT',
      'action: One room.',
    ])
  await expect(page.getByRole('textbox', { name: 'Action' })).toBeFocused()
  // Tab belongs to the script; another key leads out of it.
  await page.keyboard.press('F6')
  await expect(page.getByRole('button', { name: 'Go to Desk' })).toBeFocused()
})

test('at the foot of the window, lists open above the line', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await page.setViewportSize({ width: 1440, height: 600 })
  await newScript(page, 'Chapel')
  await keys(page, 'int. chapel - day', 'Enter')
  for (let line = 0; line < 16; line++) await keys(page, 'Rain.', 'Enter')
  await keys(page, 'Enter')
  await expect(page.getByRole('listbox', { name: 'Choose element' })).toBeInViewport({ ratio: 1 })
})
