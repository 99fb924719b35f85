import { expect, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'
import { runCommand } from './writing-tools'

test('one scene is worked on alone, until its writer goes elsewhere', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const { keyboard } = page
  const script = [
    'INT. HALL - NIGHT',
    'Rain falls.',
    'INT. KITCHEN - DAY',
    'Mara waits.',
    'EXT. HARBOUR - DAWN',
    'Gulls.',
  ]
  for (const line of script) {
    await keyboard.type(line)
    if (line !== script.at(-1)) await keyboard.press('Enter')
  }
  const shown = paragraphs(page)
  await shown.getByText('Mara waits.').click()
  await runCommand(page, 'Focus on scene')
  await expect(shown).toHaveText(['INT. KITCHEN - DAY', 'Mara waits.'])
  for (const key of ['End', 'Delete', 'ArrowDown', 'ArrowRight', 'Enter']) await keyboard.press(key)
  await keyboard.type('She turns.')
  const kitchen = ['INT. KITCHEN - DAY', 'Mara waits.', 'She turns.']
  await expect(shown).toHaveText(kitchen)
  await page.getByRole('navigation', { name: 'Contents' }).getByText('EXT. HARBOUR - DAWN').click()
  await expect(shown).toHaveText([...script.slice(0, 2), ...kitchen, ...script.slice(4)])
})
