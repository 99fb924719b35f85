/*
 * Two accounts share one script here: a mention typed in one browser page has to reach the other's
 * bell and open its thread. A further page of the first account then marks everything read, and
 * the first page must follow.
 */
import { expect, type Page, test } from '@playwright/test'
import { elsewhere, invited, newScript, paragraphs, signUp } from '../people'
import { keys } from '../writer/writing'

/**
 * Matches only the start, because the name gains a count such as "(1 new)".
 */
const bell = (page: Page) => page.getByRole('button', { name: /^Notifications/ })

test('a mention appears under the other one’s bell and leads to the comment; once read it is read everywhere', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. harbour wall - dawn', 'Enter', 'The phone rings.')
  const sam = await invited(browser, baseURL!, ida)
  await expect(bell(ida)).toHaveAccessibleName('Notifications (1 new)')

  await paragraphs(sam).filter({ hasText: 'phone' }).click()
  await keys(sam, 'Control+Alt+m')
  await sam.getByRole('region', { name: 'New comment' }).waitFor()
  await sam.keyboard.type('<b>Twice</b>, @ida', { delay: 30 })
  await sam.getByRole('option', { name: /ida/i }).waitFor()
  // The first Enter takes the suggested name, so the list must be open by now.
  await keys(sam, 'Enter', '?', 'Enter')

  await bell(ida).click()
  const mention = ida.getByRole('listitem').filter({ hasText: 'mentioned you on a comment "<b>Twice</b>, @' })
  await expect(mention).toContainText('Slack Water')
  await mention.getByRole('button').first().click()
  await expect(ida.getByRole('region', { name: 'Comment thread' })).toContainText('<b>Twice</b>')
  // One was unread before the mention; 1 + 1 - 1 opened leaves 1.
  await expect(bell(ida)).toHaveAccessibleName('Notifications (1 new)')

  const other = await elsewhere(browser, ida)
  await bell(other).click()
  await other.getByRole('button', { name: 'Mark all read' }).click()
  // The string must match the whole name, so a leftover count fails, and this page is never
  // reloaded.
  await expect(bell(ida)).toHaveAccessibleName('Notifications')
})
