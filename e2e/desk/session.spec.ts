import { type BrowserContext, expect, type Page, test } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { newScript, signIn, signUp } from './writer'

/** The open page would keep what it still hears of its account, so that page goes first. */
async function forgetSession(page: Page, context: BrowserContext) {
  await page.goto('/terms')
  await context.clearCookies()
  await page.evaluate(() => localStorage.clear())
}

test('a new writer lands on the desk, and is there again after a reload', async ({ page }) => {
  await signUp(page)
  await expect(page.getByText('Get started on your first script')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Get started on your first script')).toBeVisible()
})

test('who signs out gets the sign-in, and back in with the right password only', async ({ page }) => {
  const email = await signUp(page)
  await page.getByRole('button', { name: /^Ida/ }).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click()

  await signIn(page, email, 'high water')
  await expect(page.getByRole('alert')).toHaveText('Wrong email or password.')
  await expect(page.getByLabel('Email address')).toHaveValue(email)

  await signIn(page, email)
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
})

test('an address can only have one account', async ({ page, context }) => {
  const email = await signUp(page)
  await forgetSession(page, context)
  await page.goto('/signup')
  await page.getByLabel('Email address').fill(email)
  await page.getByRole('button', { name: 'Create an account' }).click()
  await expect(page.getByRole('alert')).toContainText('Sign in')
})

test('a link to a script leads there through the sign-in', async ({ page, context }) => {
  const email = await signUp(page)
  await newScript(page, 'Slack Water')
  const address = page.url()
  await forgetSession(page, context)

  await page.goto(address)
  await expect(page.getByText('We will redirect you after login')).toBeVisible()
  await signIn(page, email)
  await page.waitForURL(address)
})

test('what was typed without a connection is synced before one is signed out', async ({ page, context }) => {
  // It arrives only once somebody signs out, however fast the line is.
  let holds = false
  const held: (() => void)[] = []
  await page.routeWebSocket(/socket/, (socket) => {
    const server = socket.connectToServer()
    socket.onMessage((frame) => {
      if (holds && frame.includes('ops-message')) held.push(() => server.send(frame))
      else server.send(frame)
    })
  })
  const email = await signUp(page)
  await newScript(page, 'Slack Water')
  await paragraphs(page).first().waitFor()
  await settled(page)
  const address = page.url()
  await context.setOffline(true)
  await page.keyboard.type('ext. harbour')
  await page.getByRole('button', { name: /desk/i }).first().click()
  await expect(page.getByRole('heading', { name: 'Your scripts' })).toBeVisible()
  holds = true
  await context.setOffline(false)
  await expect.poll(() => held.length).toBeGreaterThan(0)

  await page.getByRole('button', { name: /^Ida/ }).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await page.getByText('Syncing your work...').waitFor()
  holds = false
  for (const send of held) send()
  await page.waitForURL('**/login')
  await signIn(page, email)
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
  await page.goto(address)
  await expect(paragraphs(page)).toHaveText(['ext. harbour'], { ignoreCase: true })
})

/** All that a browser keeps when its windows are closed. */
const keptByBrowser = (page: Page) =>
  page.evaluate(async () => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error)
      })
    const stores = (await indexedDB.databases()).map(async ({ name = '' }) => {
      const database = await answer(indexedDB.open(name))
      const values = Array.from(database.objectStoreNames, async (store) => {
        const kept = database.transaction(store).objectStore(store)
        return Promise.all([answer(kept.getAllKeys()), answer(kept.getAll())])
      })
      return Promise.all(values).finally(() => database.close())
    })
    return JSON.stringify([{ ...localStorage }, await Promise.all(stores), await caches.keys()])
  })

test('who stays signed in until the browser is closed leaves nothing on the computer', async ({ page, context }) => {
  const email = await signUp(page)
  await forgetSession(page, context)
  await page.goto('/login')
  await page.getByRole('combobox', { name: 'Session duration' }).click()
  await page.getByRole('option', { name: 'until I close my browser' }).click()
  await signIn(page, email)
  // They go on at once, before the page has forgotten the session before.
  await page.waitForFunction(() => sessionStorage.getItem('use-session-storage'), undefined, { polling: 1 })
  await newScript(page, 'Slack Water')
  await paragraphs(page).first().waitFor()
  await page.keyboard.type('the tide turns')
  await settled(page)
  const personal = new RegExp(`${email}|Slack Water|the tide`, 'i')
  expect(await keptByBrowser(page)).not.toMatch(personal)
  const other = await context.newPage()
  await other.goto('/login')
  await expect(other.getByRole('combobox', { name: 'Session duration' })).toHaveText('until I close my browser')
  await other.close()

  await page.reload()
  await expect(paragraphs(page)).toHaveText(['the tide turns'], { ignoreCase: true })
  await paragraphs(page).first().click()
  await context.setOffline(true)
  await expect(page.locator('#connection-status')).toHaveAccessibleName('Offline. Not saved.')
  await page.keyboard.type(', turns')
  await context.setOffline(false)
  await settled(page)
  expect(await keptByBrowser(page)).not.toMatch(personal)
})
