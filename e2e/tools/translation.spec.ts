import { expect, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'
import { withModel } from './own-model'
import { typeScene } from './writing-tools'

const own = withModel()

test('a scene stands beside its translation, which the assistant begins and its writer ends', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await page.getByRole('button', { name: 'More tools' }).click()
  await page.getByRole('menuitem', { name: 'Translation Mode' }).click()
  await page.getByRole('button', { name: 'Add new' }).click()
  await page.keyboard.type('Deutsch')
  own.model.answer = () =>
    '[1] INNEN. GEZEITENAMT - NACHT\n[2] Ein Raum, ein Fenster.\n[3] INES\n[4] Hochwasser um sechs.'
  await page.getByRole('button', { name: 'Auto translate current scene' }).click()
  await page.getByText('Ein Raum, ein Fenster.').click()
  await page.keyboard.press('End')
  await page.keyboard.type(' Mehr nicht.')
  await page.reload()
  await expect(page.getByText('Ein Raum, ein Fenster. Mehr nicht.')).toBeVisible()
  await page.getByRole('button', { name: 'Exit' }).click()
  await expect(paragraphs(page).nth(1)).toHaveText('One room, one window.')
})
