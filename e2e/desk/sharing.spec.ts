import { type Browser, expect, type Page, test } from '@playwright/test'
import { makeAccount, paragraphs, settled } from '../people'
import { linkInMail } from './mailbox'
import { newAddress, newScript, password, signUp, titles } from './writer'

/** Makes a link in the share dialog of the open script. */
async function invitationLink(page: Page, role: string, forGuests = false): Promise<string> {
  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Create new link' }).click()
  const form = dialog.getByRole('form', { name: 'Create new link' })
  await page.keyboard.type('Friends')
  if (forGuests) {
    await form.getByLabel('Access').click()
    await page.getByRole('option', { name: 'Guest' }).click()
  }
  await form.getByLabel('Role').click()
  await page.getByRole('option', { name: role, exact: true }).click()
  await form.getByRole('button', { name: 'Create link' }).click()
  await expect(dialog.getByRole('listitem').filter({ hasText: 'Friends' })).toContainText(role)

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await dialog.getByRole('button', { name: 'Copy link' }).click()
  const link = await page.evaluate(() => navigator.clipboard.readText())
  await dialog.getByRole('button', { name: 'Close' }).click()
  return link
}

/** Somebody without an account who follows the link and stands in the script afterwards. */
async function accept(browser: Browser, link: string, address: string): Promise<Page> {
  const page = await (await browser.newContext()).newPage()
  await page.goto(link)
  await expect(page.getByText('Ida has invited you to collaborate on a document')).toBeVisible()
  await page.getByRole('button', { name: 'Sign up' }).click()
  await makeAccount(page, newAddress('Sam'), password)
  await page.getByRole('button', { name: 'Accept Invitation' }).click()
  await page.waitForURL(address)
  await paragraphs(page).first().click()
  return page
}

test('a collaborator who may edit writes into the same script', async ({ page, browser }) => {
  await signUp(page, 'Ida')
  await newScript(page, 'Slack Water')
  const sam = await accept(browser, await invitationLink(page, 'Can edit'), page.url())
  await sam.keyboard.type('ext. harbour wall')
  await expect(paragraphs(page)).toHaveText(['ext. harbour wall'], { ignoreCase: true })
})

test('who loses the right in mid-word is told so, and the rest of the word does nothing else', async ({
  page,
  browser,
}) => {
  await signUp(page, 'Ida')
  await newScript(page, 'Slack Water')
  const link = await invitationLink(page, 'Can edit')
  const sam = await accept(browser, link, page.url())
  const dialog = page.getByRole('dialog')
  const entry = dialog.getByRole('listitem').filter({ hasText: 'Sam' })
  await page.getByRole('button', { name: 'Manage collaborators...' }).click()

  await sam.keyboard.type('ext. ')
  await entry.getByRole('combobox').click()
  const lateLetters = sam.keyboard.type('nnnnnnnnnnnnnnnnnnnnnnnnnnnnnn', { delay: 60 })
  await page.getByRole('option', { name: 'Read only', exact: true }).click()
  await expect(sam.getByText('You can read this document, but not edit it.')).toBeVisible()
  await lateLetters
  await entry.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Can edit', exact: true }).click()

  // The link that they came by leads back.
  await sam.goto(link)
  await sam.getByRole('button', { name: 'Open document' }).click()
  await sam.waitForURL(page.url())
  await paragraphs(sam).first().click()
  await entry.getByRole('button').last().click()
  await page.getByRole('menuitem', { name: 'Revoke' }).click()
  const lastLetters = sam.keyboard.type('nnnnnnnnnnnnnnnnnnnnnnnnnnnnnn', { delay: 60 })
  await page.getByRole('button', { name: 'Only remove them' }).click()
  await sam.waitForURL('**/desk**')
  await lastLetters
  await expect(sam.getByText('it is no longer shared with you')).toBeVisible()
  await expect(sam.getByRole('dialog')).toBeHidden()
})

test('a reader reads, finds the script on the desk, and can change nothing', async ({ page, browser }) => {
  await signUp(page, 'Ida')
  await newScript(page, 'Slack Water')
  await paragraphs(page).first().click()
  await page.keyboard.type('ext. harbour wall')
  await settled(page)
  const sam = await accept(browser, await invitationLink(page, 'Read only'), page.url())
  await sam.keyboard.type('mine now')
  await expect(paragraphs(sam)).toHaveText(['ext. harbour wall'], { ignoreCase: true })

  await sam.goto('/desk/documents')
  await sam.getByRole('tab', { name: 'Shared With Me' }).click()
  await expect(titles(sam)).toHaveText(['Slack Water'])
  await sam.getByRole('button', { name: 'More actions' }).click()
  await expect(sam.getByRole('menuitem', { name: /Rename/ })).toContainText('Author access required')
})

test('a guest writes along without an account, in a colour of their own', async ({ page, browser }) => {
  await signUp(page)
  await newScript(page, 'Slack Water')
  const link = await invitationLink(page, 'Can edit', true)
  const guest = await (await browser.newContext()).newPage()
  await guest.goto(link)
  await guest.waitForURL(page.url())
  await paragraphs(guest).first().click()
  await guest.keyboard.type('ext. harbour')
  await expect(paragraphs(page).first()).toHaveText('ext. harbour', { ignoreCase: true })

  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  await page.getByRole('button', { name: 'Change color: Guest' }).click()
  await page.getByRole('radio', { name: 'Teal' }).click()
  await page.getByRole('button', { name: 'Change color: Guest' }).click()
  await expect(page.getByRole('radio', { name: 'Teal' })).toBeChecked()

  await guest.goto('/desk')
  await guest.getByRole('button', { name: 'Sign up' }).click()
  await guest.waitForURL('**/signup')
})

test('who comes by a letter has the address typed already, and stands in the list once', async ({ page, browser }) => {
  const ida = await signUp(page)
  await page.goto(await linkInMail(ida, 'Confirm your email address'))
  await expect(page.getByText('Email confirmed!')).toBeVisible()
  await newScript(page, 'Slack Water')
  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  const dialog = page.getByRole('dialog')
  const address = newAddress('Sam')
  await dialog.getByPlaceholder('Enter names or emails...').fill(address)
  await page.keyboard.press('Enter')
  await dialog.getByRole('button', { name: 'Send Invite' }).click()
  await expect(dialog.getByRole('listitem').filter({ hasText: address })).toContainText('Invited')
  await dialog.getByRole('button', { name: 'Close' }).click()

  const sam = await (await browser.newContext()).newPage()
  await sam.goto(await linkInMail(address, 'invites you'))
  await sam.getByRole('button', { name: 'Sign up' }).click()
  await expect(sam.getByLabel('Email address')).toHaveValue(address)
  await makeAccount(sam, address, password)
  await sam.getByRole('button', { name: 'Accept Invitation' }).click()
  await sam.waitForURL(page.url())

  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  await expect(dialog.getByRole('listitem')).toHaveCount(2)
  await expect(dialog.getByText('Invited')).toBeHidden()
})

test('who follows a link to a copy writes in a script of their own', async ({ page, browser }) => {
  await signUp(page, 'Ida')
  await newScript(page, 'Slack Water')
  await paragraphs(page).first().click()
  await page.keyboard.type('ext. harbour wall')
  await settled(page)
  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Create new link' }).click()
  await dialog.getByRole('checkbox', { name: 'Set invite to copy Draft instead' }).click()
  await dialog.getByRole('button', { name: 'Create link' }).click()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await dialog.getByRole('button', { name: 'Copy link' }).click()

  const sam = await (await browser.newContext()).newPage()
  await signUp(sam, 'Sam')
  await sam.goto(await page.evaluate(() => navigator.clipboard.readText()))
  await sam.getByRole('button', { name: 'Copy Script' }).click()
  await expect(paragraphs(sam)).toHaveText(['ext. harbour wall'], { ignoreCase: true })
  await paragraphs(sam).first().click()
  await sam.keyboard.press('End')
  await sam.keyboard.type(' - dawn')
  await settled(sam)
  await expect(paragraphs(page)).toHaveText(['ext. harbour wall'], { ignoreCase: true })
})
