/*
 * Breaks one thing at a time, such as the entry script, the configuration, an event, the network
 * or a dialog, and checks that the page says so and offers a way on. Faults are made either by
 * intercepting requests or by dispatching events that the app can't handle. Where something was
 * typed before the fault, the test goes back to the script and expects the words to be there.
 */
import { expect, type Page, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp } from '../people'

/** Sends an event as some view would. */
const dispatch = (page: Page, name: string, params: object) =>
  page.evaluate(([event, given]) => window.__vmSystem?.dispatch([event, given] as never), [name, params] as const)

/**
 * Matches the entry script under both of its names, the built index file with its hash and
 * main.tsx as served in development.
 */
const entry = /\/(assets\/index-[^/]*\.js|main\.tsx)/

test("a page whose script gets lost on the way tries again, and says so when that doesn't help", async ({ page }) => {
  let lost = 0
  // The first two requests are dropped and the third is let through. The counter therefore stands
  // at 3 once the login page appears: one first try and two repeats.
  await page.route(entry, (route) => (++lost < 3 ? route.abort() : route.continue()))
  await page.goto('/login')
  await expect(page.getByLabel('Email address')).toBeVisible()
  expect(lost).toBe(3)
  await page.unroute(entry)

  // Now every try fails, so the page has to stop trying and show its error. The route is lifted
  // before Reload is pressed, or the reload would fail in the same way.
  await page.route(entry, (route) => route.abort())
  await page.goto('/login')
  await expect(page.getByRole('heading', { name: 'Error starting app' })).toBeVisible()
  await page.unroute(entry)
  await page.getByRole('button', { name: 'Reload' }).click()
  await expect(page.getByLabel('Email address')).toBeVisible()
})

test("a server that can't say where its services are leaves a sentence and a way on", async ({ page }) => {
  await page.route('**/client-config.edn', (route) => route.fulfill({ status: 500 }))
  await page.goto('/login')
  await expect(page.getByText('Velmora could not start. Reload the page to try again.')).toBeVisible()
  await page.unroute('**/client-config.edn')
  await page.getByRole('button', { name: 'Reload' }).click()
  await expect(page.getByLabel('Email address')).toBeVisible()
})

test('a fault in the middle of a sentence costs the screen, not the words', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  // Kept because the button on the error screen leads away to the desk. Opening this address
  // afterwards loads the script anew.
  const address = page.url()
  await paragraphs(page).first().click()
  await page.keyboard.type('The tide turns.')
  // No handler goes by this name, so dispatching it raises the fault right after the last typed
  // letter.
  await dispatch(page, 'nobody-knows-this', {})
  await expect(page.getByRole('alert').getByText('An error occurred.')).toBeVisible()
  await page.getByRole('button', { name: 'Back to desk' }).click()
  await expect(page.getByText('Slack Water').first()).toBeVisible()
  await page.goto(address)
  await expect(paragraphs(page)).toHaveText(['The tide turns.'], { ignoreCase: true })
})

test('without a network the desk can still be reached after a fault', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Tide Table')
  await paragraphs(page).first().click()
  await page.keyboard.type('High water.')
  await page.context().setOffline(true)
  // This sentence is written after the connection was cut, so when the script is opened again it
  // can only come from what the browser itself kept.
  await page.keyboard.type(' Nobody sees it.')
  await dispatch(page, 'nobody-knows-this', {})
  await page.getByRole('button', { name: 'Back to desk' }).click()
  await page.getByText('Tide Table').first().click()
  await expect(paragraphs(page)).toHaveText(['High water. Nobody sees it.'], { ignoreCase: true })
  await page.context().setOffline(false)
  await settled(page)
})

test("a dialog that can't be shown leaves the script where it is", async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Night Ferry')
  // An object stands where the dialog expects a text, so showing it fails. The script must stay
  // usable, and the proper prompt at the end shows that one failure doesn't block later dialogs.
  await dispatch(page, 'open-prompt', { message: { not: 'a text' } })
  await expect(page.getByText('Something could not be shown.')).toBeVisible()
  await paragraphs(page).first().click()
  await page.keyboard.type('The lamp turns.')
  await settled(page)
  await dispatch(page, 'open-prompt', { message: 'Still here?' })
  await expect(page.getByRole('dialog').getByText('Still here?')).toBeVisible()
})

test('an address without a page says so, takes a word to support, and the way back leads out', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  // "constructor" is a name that every plain object inherits, so a careless lookup by name would
  // find something. A lone percent sign makes decodeURIComponent throw. Both have to end at the
  // ordinary page for unknown addresses.
  await page.goto('/constructor#100%')
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible()
  await page.getByRole('button', { name: 'I require assistance' }).click()
  await page.route('**/crash-reports', (route) => route.abort())
  await page.getByLabel('Describe the issue you encountered:').fill('This link stood in a letter.')
  await page.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByText('This could not be sent.')).toBeVisible()
  let sent = ''
  // Of several matching routes Playwright asks the newest first, so this one answers in place of
  // the aborting one. The text isn't filled in again, which means that it must have survived the
  // failed attempt.
  await page.route('**/crash-reports', (route) => {
    sent = route.request().postData() ?? ''
    return route.fulfill({ status: 200 })
  })
  await page.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByText('Thank you! Your message has been sent to support.')).toBeVisible()
  expect(sent).toContain('This link stood in a letter.')
  await page.goBack()
  await expect(page.getByRole('button', { name: 'Start a new script' })).toBeVisible()
})

test('a page whose server has another one by now offers it, and keeps the words', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Ebb')
  await page.keyboard.type('int. quay - dawn')
  await page.route('/desk', async (route) => {
    const response = await route.fetch()
    // Everything but the name of the entry script is the server's real answer, so a page that
    // compares this name with its own finds that they differ.
    await route.fulfill({ response, body: (await response.text()).replace(entry, '/assets/index-newer.js') })
  })
  // Vite sends this event when a part loaded on demand can't be fetched. Here it is sent by hand.
  await page.evaluate(() => window.dispatchEvent(new Event('vite:preloadError')))
  await expect(page.getByText('There is a new version of Velmora')).toBeVisible()
  // Without this the reload would receive the changed page, whose entry script doesn't exist.
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Reload' }).click()
  await expect(paragraphs(page)).toHaveText(['int. quay - dawn'], { ignoreCase: true })
})
