/*
 * Runs the live editor against a model whose replies are computed here from what it is asked, so
 * the edits are known beforehand. Four lines are typed, two are shortened behind the caret, and a
 * second page then opens the script and takes one of the changes back.
 */
import { expect, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, signUp } from '../people'
import { withModel } from './own-model'

const own = withModel()

test('the assistant goes along behind the caret, and what it changed is taken or left alone', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  own.model.answer = ({ messages }) => {
    // The last message holds the paragraph between tags. Cutting the word turns "It really rains."
    // into "It rains.", while "A dog." gets the reply that leaves it alone.
    const text = /<paragraph>\n(.*)\n/.exec(messages.at(-1)!.content)![1]!
    return text.includes('really ') ? text.replace('really ', '') : '__OK__'
  }
  await page.getByRole('button', { name: 'Start Live Editor' }).click()
  await page.getByRole('button', { name: 'Cut filler words' }).click()
  await page.getByRole('button', { name: 'Activate' }).click()
  await expect(page.getByRole('button', { name: 'Next change' })).toBeVisible()
  await paragraphs(page).first().click()
  for (const line of ['int. tide office - night', 'It really rains.', 'A dog.', 'She really waits.']) {
    await page.keyboard.type(line)
    await page.keyboard.press('Enter')
  }
  await expect(paragraphs(page).nth(1)).toHaveText('It rains.')
  await expect(paragraphs(page).nth(3)).toHaveText('She waits.')
  await expect(page.getByRole('button', { name: 'Editing Active' })).toBeVisible()
  // Whoever closes the window in the middle can still look at it.
  const later = await elsewhere(browser, page)
  await page.close()
  await later.getByRole('button', { name: 'Review AI edits' }).click()
  const revert = later.getByRole('button', { name: 'Revert' })
  await expect(later.getByRole('deletion')).toHaveText(['really ', 'really '])
  await revert.first().click()
  // Both presses together bring back only the first sentence; the deletion in the other one stays
  // listed.
  await revert.first().click()
  await expect(later.getByRole('deletion')).toHaveText(['really '])
  await expect(paragraphs(later).nth(1)).toHaveText('It really rains.')
})
