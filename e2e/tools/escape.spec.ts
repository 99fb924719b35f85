import { expect, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'

test('Escape closes one thing after the other, and the keyboard stays with the text', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const { keyboard } = page
  const command = async (name: string) => {
    await keyboard.press('Control+K')
    await keyboard.type(name)
    await keyboard.press('Enter')
  }
  for (const line of ['INT. HALL - NIGHT', 'Rain falls.', 'INT. KITCHEN - DAY']) {
    await keyboard.type(line)
    await keyboard.press('Enter')
  }
  await keyboard.type('Mara waits')
  await command('Focus on scene')
  await expect(paragraphs(page)).toHaveCount(2)
  await command('Save paragraph as alternate')
  await command('Open paragraph alternates')
  const panel = page.getByRole('region', { name: 'Paragraph' })
  const walk = page.getByRole('region', { name: 'Spellcheck' })
  await expect(panel).toBeVisible()
  await command('Check spelling')
  await expect(walk).toBeVisible()

  await keyboard.press('Escape')
  await expect(walk).toHaveCount(0)
  await expect(panel).toBeVisible()
  await keyboard.press('Escape')
  await expect(panel).toHaveCount(0)
  await expect(paragraphs(page)).toHaveCount(2)
  await keyboard.press('Escape')
  await expect(paragraphs(page)).toHaveCount(4)
  await keyboard.type('.')
  await expect(paragraphs(page).last()).toHaveText('Mara waits.')
})
