import { setTimeout as after } from 'node:timers/promises'
import { expect, test } from '@playwright/test'
import { finish, modelServer, speak } from '#server/testing/model-server'
import { OwnServer } from './drafts/own-server'
import { invited, paragraphs, signUp } from './people'
import { longLines, scriptOf } from './trial-kit'

test('long', async ({ browser }) => {
  test.setTimeout(300_000)
  const model = await modelServer()
  const server = new OwnServer({ VELMORA_MODEL_URL: model.url, VELMORA_MODEL: 'ferry' })
  await server.start()
  let draftId = ''
  const page = await signUp(browser, server.url, 'ada', async (account) => {
    draftId = (await scriptOf(account, longLines)).draftId
  })
  page.setDefaultTimeout(15000)
  page.on('console', (m) => m.type() === 'error' && console.log('console', m.text()))
  page.on('pageerror', (e) => console.log('pageerror', e))
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()
  const sam = await invited(browser, server.url, page, 'sam')
  model.answer =
    ({ messages }) =>
    async (response) => {
      await after(1500)
      const text = messages.at(-1)!.content.split('<document>')[1]!
      await speak(response, [...text.matchAll(/\[(\d+)\] (.*)/g)].map(([, n, t]) => `[${n}] DE ${t}`).join('\n'))
      finish(response)
    }
  await page.getByRole('button', { name: 'More tools' }).click()
  const t = Date.now()
  await page.getByRole('menuitem', { name: 'Translation Mode' }).click()
  await page.getByRole('button', { name: 'Add new' }).click()
  await expect(page.getByRole('textbox', { name: 'Language' })).toBeFocused()
  console.log('opened', Date.now() - t)
  await page.keyboard.type('Deutsch')
  await page.keyboard.press('Enter')
  await page.screenshot({ path: '/tmp/edits/shots/2a.png' })
  await page.getByRole('button', { name: 'Auto translate current scene' }).click()
  await page.getByText(/Translating: \d+/).waitFor()
  await page.screenshot({ path: '/tmp/edits/shots/2b.png' })
  await page.getByText('DE EXT. TOLL HOUSE').waitFor()
  await page.getByText('DE A red car').click()
  await page.keyboard.press('Home')
  await page.keyboard.type('Ein ')
  await page.keyboard.press('Enter')
  await page.keyboard.type('!')
  await expect(page.getByText(/Translating/)).toHaveCount(0)
  await page.screenshot({ path: '/tmp/edits/shots/2c.png' })
  // another writer changes an original
  await paragraphs(sam).nth(3).click()
  await sam.keyboard.press('Home')
  await sam.keyboard.type('So. ')
  await page.getByText('The original has changed since.').waitFor()
  await page.reload()
  await page.getByText('The original has changed since.').waitFor()
  await page.screenshot({ path: '/tmp/edits/shots/2d.png' })
  await page.getByText('DE So').count()
  await page.getByRole('button', { name: 'Auto translate current scene' }).click()
  await page.getByText('DE In forty years I have been wrong by So. ').waitFor()
  await page.getByRole('button', { name: 'Auto translate current scene' }).click()
  await page.getByText('Everything in this scene is translated already.').waitFor()
  await page.getByText('INT. HARBOUR WALL').first().click()
  await after(500)
  await page.screenshot({ path: '/tmp/edits/shots/2f.png' })
  await page.getByRole('button', { name: 'Exit' }).click()
  await paragraphs(page).first().waitFor()
  await page.screenshot({ path: '/tmp/edits/shots/2e.png' })
  await server.stop('SIGTERM')
  model.close()
})
