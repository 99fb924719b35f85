/*
 * Takes new writers from the sign-up form to their first page along three ways: alone with a
 * script of their own, together with others, and as a reader. Mails are read from the test
 * mailbox, which supplies the confirmation words and the links that the next step depends on.
 * Reloads on the way check that the welcome remembers where it was and does not repeat what was
 * dismissed.
 */
import { expect, test } from '@playwright/test'
import { findInMail, linkInMail } from '../desk/mailbox'
import { newAddress, password } from '../desk/writer'
import { makeAccount, paragraphs } from '../people'

test('a new writer confirms the address, says who they are and brings a script along', async ({ page }) => {
  await page.goto('/signup')
  const email = newAddress('Ida')
  await page.getByLabel('Email address').fill(email)
  await page.keyboard.press('Enter')

  const token = page.getByLabel('Confirmation token')
  await token.fill('not-the-right-words')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toContainText('wrong or has expired')
  // The lookbehind leaves the introduction out of the match, so only the unbroken run of
  // characters after "these words: " is filled in.
  await token.fill(await findInMail(email, 'Confirm your email address', /(?<=these words: )\S+/))
  await page.keyboard.press('Enter')
  await expect(page.getByRole('heading', { name: 'Email confirmed!' })).toBeVisible()
  await page.getByLabel('Your name').fill(' ')
  await page.getByLabel('Your password').fill('short')
  await page.keyboard.press('Enter')
  // A name made of a space counts as missing, and the password is too short. Both complaints have
  // to come together, one list item for each.
  await expect(page.getByRole('alert').getByRole('listitem')).toHaveCount(2)
  await page.getByLabel('Your name').fill('Ida Varga')
  await page.getByLabel('Your password').fill(password)
  await page.keyboard.press('Enter')

  // Only the first name is used: "Ida Varga" is greeted as "Ida".
  await expect(page.getByRole('heading', { name: 'What brings you here, Ida?' })).toBeFocused()
  await page.getByRole('button', { name: 'I write' }).click()
  const begin = page.getByRole('heading', { name: 'How do you want to begin?' })
  await expect(begin).toBeFocused()
  await page.reload()
  await expect(begin).toBeVisible()
  const content = 'INT. TIDE OFFICE - DAWN\n\nINES\nHigh water.\n'
  // The file is put straight into the input, so no file chooser opens.
  await page.locator('input[type=file]').setInputFiles({
    name: 'slack_water.fountain',
    mimeType: 'text/plain',
    buffer: Buffer.from(content),
  })
  await page.waitForURL(/drafts/)
  await expect(paragraphs(page)).toHaveText(['int. tide office - dawn', 'ines', 'High water.'], { ignoreCase: true })
  // Nobody is left alone with the first page.
  await expect(page.getByRole('region', { name: 'Guide' })).toContainText('A lesson points at things')
  await page.goto('/desk')
  await expect(page.getByRole('button', { name: /^Ida Varga/ })).toBeVisible()
  // Once the welcome is done, its address leads on to the desk.
  await page.goto('/welcome')
  await page.waitForURL(/desk/)
})

test('who writes with others invites them before the first word', async ({ page, browser }) => {
  const friend = await (await browser.newContext()).newPage()
  await friend.goto('/signup')
  const samuel = newAddress('Samuel')
  await makeAccount(friend, samuel, password)

  await page.goto('/signup')
  const ida = newAddress('Ida')
  await makeAccount(page, ida, password)
  await page.getByRole('button', { name: 'I write' }).click()
  await page.getByRole('button', { name: 'Together with others' }).click()
  // A domain without a dot is refused, and the form stays open for the corrected address.
  await page.getByLabel('Email address').fill('samuel@example')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Enter a valid email address.')).toBeVisible()
  await page.getByLabel('Email address').fill(samuel)
  await page.keyboard.press('Enter')
  await page.waitForURL(/drafts/)
  await expect(page.getByText('Your invitations leave as soon as you confirm your email address.')).toBeVisible()
  // The invitation waits for this confirmation, so Samuel's mail can be looked for only after it.
  // Swapping these two lines would leave the search without a mail to find.
  await page.goto(await linkInMail(ida, 'Confirm your email address'))
  await friend.goto(await findInMail(samuel, 'invites you', /https?:\/\/\S+/))
  await expect(friend.getByText('Ida')).toBeVisible()
})

test('who only reads is recommended a film once, and asked before it closes', async ({ page }) => {
  await page.goto('/signup')
  await makeAccount(page, newAddress('Ida'), password)
  await page.getByRole('button', { name: 'I read and comment' }).click()
  const film = page.getByRole('dialog', { name: 'Intro to Comments' })
  await expect(film).toBeVisible()
  // Escape does not close the film but asks first. Both answers are tried: the first leads back to
  // the film, the second ends it.
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Continue watching' }).click()
  await expect(film).toBeVisible()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Close video' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.reload()
  // The heading comes first because a page that has not drawn anything yet has no dialog either,
  // and the next check would pass too early.
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
})
