import { expect, test } from '@playwright/test'
import { modelServer } from '#server/testing/model-server'
import { OwnServer } from '../drafts/own-server'
import { newScript, paragraphs, signUp } from '../people'
import { chooseInMenu, scene, typeScene } from './writing-tools'

let model: Awaited<ReturnType<typeof modelServer>>
let server: OwnServer
test.beforeAll(async () => {
  model = await modelServer()
  server = new OwnServer({ VELMORA_MODEL_URL: model.url, VELMORA_MODEL: 'ferry' })
  await server.start()
})
test.afterAll(async () => {
  await server.stop('SIGTERM')
  model.close()
})

test('a line in other words waits beside it, and whoever wants no assistant sees none', async ({ browser }) => {
  const page = await signUp(browser, server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  model.answer = () => () => undefined
  await chooseInMenu(page, 1, 'Edit with AI', 'Custom')
  const wish = page.getByRole('textbox', { name: 'What is to change' })
  await expect(wish).toBeFocused()
  await page.keyboard.type('Only the window.')
  await page.keyboard.press('Control+Enter')
  await page.getByRole('button', { name: 'Stop' }).click()
  await expect(wish).toHaveValue('Only the window.')

  model.answer = () => 'One window.'
  await page.getByRole('button', { name: 'AI Edit', exact: true }).click()
  const panel = page.getByRole('region', { name: 'Paragraph' })
  await expect(panel.getByRole('deletion')).toHaveText('room, one ')
  await expect(paragraphs(page).nth(1)).toHaveText(scene[1])
  await panel.getByRole('button', { name: 'Switch into document' }).click()
  await expect(paragraphs(page).nth(1)).toHaveText('One window.')

  model.answer = () => '__OK__'
  await panel.getByRole('button', { name: 'Presets' }).click()
  await page.getByRole('menuitem', { name: 'Shorten' }).click()
  await expect(page.getByText('Nothing to improve here.')).toBeVisible()
  await expect(panel.getByRole('article')).toHaveCount(1)

  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByRole('button', { name: 'AI', exact: true }).click()
  await expect(page.getByText('the AI model “ferry”, which runs on this server’s own machine')).toBeVisible()
  await page.getByRole('switch', { name: 'AI research assistant' }).click()
  await page.keyboard.press('Escape')
  await expect(wish).toHaveCount(0)
  await page.locator('#page-text-area .element-icon').nth(1).click()
  await expect(page.getByRole('menuitem', { name: 'Alts' })).toBeVisible()
  await expect(page.getByRole('menuitem', { name: 'Edit with AI' })).toHaveCount(0)
})
