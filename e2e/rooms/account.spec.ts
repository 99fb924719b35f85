/*
 * Goes through the settings of an account: changing its name, address and password, and signing
 * out with and without a connection. The sensitive changes come after unlock, which asks for the
 * password again. A second browser context plays another device, and a routed WebSocket lets the
 * last test cut the line whenever it likes.
 */
import { expect, type Page, test, type WebSocketRoute } from '@playwright/test'
import type { Account } from '#protocol'
import { findInMail } from '../desk/mailbox'
import { signIn } from '../desk/writer'
import { newScript, paragraphs, signUp } from '../people'

/**
 * Has to be the password that signUp gives its accounts, because unlock and signIn enter it for
 * them.
 */
const password = 'six-oh-four'

async function openPage(page: Page, name: string): Promise<void> {
  await page.keyboard.press('ControlOrMeta+,')
  await page.getByRole('dialog').getByRole('button', { name }).click()
}

async function unlock(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Unlock' }).click()
  await page.getByLabel('Password').fill(password)
  await page.keyboard.press('Enter')
  // Waits for the message, so that callers can go straight on to the buttons that were locked.
  await expect(page.getByText('Sensitive settings unlocked')).toBeVisible()
}

test('who knows the password changes name, address and password; others can’t', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await openPage(page, 'Profile')
  const dialog = page.getByRole('dialog')
  await expect(dialog.getByRole('button', { name: 'Edit' })).toBeDisabled()
  await unlock(page)

  await dialog.getByRole('button', { name: 'Edit' }).click()
  await dialog.getByLabel('Display name').fill('Ida Varga')
  await page.keyboard.press('Enter')
  await expect(dialog.getByText('Ida Varga')).toBeVisible()

  // A random part makes the address new in each run, so the mail looked up by it belongs to this
  // test.
  const email = `ida.${crypto.randomUUID()}@example.org`
  await dialog.getByRole('button', { name: 'Change', exact: true }).click()
  await page.getByLabel('New email address').fill(email)
  await page.keyboard.press('Enter')
  const code = page.getByLabel('Confirmation code')
  await code.fill('000 000')
  await page.keyboard.press('Enter')
  await expect(page.getByText('This code is wrong or has expired.')).toBeVisible()
  // Takes six digits followed by a full stop but leaves the stop out: “123456.” gives “123456”.
  await code.fill(await findInMail(email, 'Confirm your new address', /\d{6}(?=\.)/))
  await page.keyboard.press('Enter')
  await expect(dialog.getByText(email, { exact: true })).toBeVisible()

  // A new context has cookies of its own and so counts as another session. Signing in there also
  // shows that the new address works.
  const elsewhere = await (await browser.newContext({ baseURL: baseURL! })).newPage()
  await elsewhere.goto('/login')
  await signIn(elsewhere, email, password)
  await elsewhere.waitForURL(/desk/)

  await dialog.getByRole('button', { name: 'Password & Security' }).click()
  await expect(dialog.getByText('1 other active session')).toBeVisible()
  await dialog.getByRole('button', { name: 'Change', exact: true }).click()
  await page.getByLabel('New password').fill('neap and spring')
  await page.getByLabel('Confirm password').fill('neap or spring')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Passwords do not match.')).toBeVisible()
  await page.getByLabel('Confirm password').fill('neap and spring')
  await page.keyboard.press('Enter')
  // The changed password has ended the session in the other context, which was counted as active
  // before.
  await expect(dialog.getByText('No other active sessions')).toBeVisible()
})

test('whoever thinks better of signing out has left the settings', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await openPage(page, 'Profile')
  await expect(page).toHaveURL(/settings=/)
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out', exact: true }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  // The open settings page is part of the address, so its absence shows that cancelling doesn't
  // lead back there.
  await expect(page).not.toHaveURL(/settings=/)
})

test('who signs out without a line to the server gets the words back as a new script', async ({ browser, baseURL }) => {
  let email = ''
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    // Keeps the address of the new account, which is needed to sign in again at the end.
    email = (await account.query<Account>('current-account')).email!
  })
  const sockets: WebSocketRoute[] = []
  let isCut = false
  // The route affects only sockets opened after it is set, hence the reload. Until the cut it
  // passes them on to the server and remembers them.
  await page.routeWebSocket(/socket/, (socket) => {
    if (isCut) return void socket.close()
    socket.connectToServer()
    sockets.push(socket)
  })
  await page.reload()
  await newScript(page, 'Slack Water')
  // Set before the sockets are closed: a page that reconnects at once would otherwise get through
  // again.
  isCut = true
  for (const socket of sockets) await socket.close()
  // The words must be typed only after the page knows it is offline, so that they exist nowhere
  // but here.
  await page.locator('#connection-status[aria-label^=Offline]').waitFor()
  await page.keyboard.type('High water')
  await openPage(page, 'Sign out')
  await page.getByRole('button', { name: 'Force logout' }).click()
  await page.waitForURL('**/login**')

  // Signing in needs the line again.
  isCut = false
  await signIn(page, email, password)
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
  await openPage(page, 'Profile')
  // The unsent words outlasted the sign-out and are offered in the profile of the same account.
  await page.getByRole('button', { name: 'Open as new script' }).click()
  await expect(paragraphs(page)).toHaveText(['High water'], { ignoreCase: true })
  await expect(page.getByRole('dialog')).toBeHidden()
})
