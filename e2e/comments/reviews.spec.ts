/*
 * Plays one review in two browser contexts. The author writes a script, asks for a review and
 * receives a link, and a reader opens it first without an account and then with a new one. The
 * link is read before the author writes on, so the reader's last line must stay the old one while
 * the author's ends in the new words. What the reader writes outlasts reloads, and the author's
 * page shows it after the review is concluded.
 */
import { expect, test } from '@playwright/test'
import { makeAccount, newScript, paragraphs, signUp } from '../people'
import { keys } from '../writer/writing'

test('a review from its link to its conclusion: read without an account, written with one, told at the end', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. harbour wall - dawn', 'Enter', 'A tide gauge.', 'Enter', 'The phone rings.')
  await ida.getByRole('button', { name: 'Export' }).click()
  await ida.getByRole('menuitem', { name: 'Reviews' }).click()
  await ida.getByRole('button', { name: 'Ask for a review' }).click()
  await ida.getByLabel('Context').fill('Be rude.')
  await ida.getByLabel('Review name').fill('Second draft')
  await ida.getByRole('button', { name: 'Create review request' }).click()
  const link = await ida.getByRole('textbox', { name: 'Sharing link' }).inputValue()
  // What is written afterwards is no part of it.
  await paragraphs(ida).last().click()
  await keys(ida, 'End', ' Nobody answers.')

  // A new context shares no cookies or storage with the author's, so the link is opened by
  // somebody who isn't signed in.
  const vera = await (await browser.newContext({ baseURL: baseURL! })).newPage()
  await vera.goto(link)
  await expect(vera.getByRole('dialog', { name: 'Review' })).toContainText('Be rude.')
  await expect(paragraphs(vera).last()).toHaveText('The phone rings.')
  await expect(vera.locator('#sidebar-right')).toHaveCSS('width', '0px')
  await vera.getByRole('button', { name: 'Sign up to comment' }).click()
  await makeAccount(vera, `vera.${Date.now()}@example.org`, 'six-oh-four')
  await vera.getByRole('button', { name: 'Start commenting' }).click()
  await vera.getByRole('button', { name: 'OK' }).click()

  await paragraphs(vera).filter({ hasText: 'gauge' }).click()
  await keys(vera, 'Control+Alt+m')
  await vera.getByRole('region', { name: 'New comment' }).waitFor()
  await keys(vera, 'Nearly a gauge?', 'Enter')
  await expect(vera.getByText('1 comment, not sent yet')).toBeVisible()
  await vera.reload()
  await vera.getByRole('textbox', { name: 'Conclusion' }).fill('I believe the Keeper.')
  await vera.reload()
  await expect(vera.getByRole('textbox', { name: 'Conclusion' })).toHaveValue('I believe the Keeper.')
  // This has to stand before the conclusion: the reader's comment is still unsent here, so the
  // author has no marker for it. The same button is awaited as visible once the review is
  // concluded.
  await expect(ida.getByRole('button', { name: 'Open comment' })).toHaveCount(0)
  await vera.getByRole('button', { name: 'Conclude review' }).click()
  await expect(vera.getByText('Concluded')).toBeVisible()

  await expect(ida.getByRole('button', { name: 'Open comment' })).toBeVisible()
  await ida.getByRole('button', { name: /^Review by Vera/ }).click()
  await expect(ida.getByRole('dialog', { name: 'Review' })).toContainText('I believe the Keeper.')
  await ida.getByRole('button', { name: 'Continue writing' }).click()
  await expect(paragraphs(ida).last()).toHaveText('The phone rings. Nobody answers.')
})
