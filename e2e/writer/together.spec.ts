import { expect, type Page, test } from '@playwright/test'
import { invited, newScript, settled, signUp } from '../people'
import { keys, script } from './writing'

test('two write in one script, and each takes back their own', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Band Room')
  await keys(ida, 'int. band room - night', 'Enter', 'A drum.')
  const sam = await invited(browser, baseURL!, ida)
  // The dialog was only a moment's interruption.
  await keys(ida, ' Softly.')
  await sam.locator('.paragraph-text', { hasText: 'Softly' }).click()
  await keys(sam, 'End', 'Enter')
  // Long enough to count as a rest.
  await ida.waitForTimeout(1_100)
  await Promise.all([
    ida.keyboard.type(' Then louder.', { delay: 40 }),
    sam.keyboard.type('A trumpet, alone.', { delay: 40 }),
  ])
  await expect(ida.locator('.remote-caret')).toHaveClass(/collab-magenta/)
  const written = (drum: string) => ['scene: Int. Band room - night', `action: ${drum}`, 'action: A trumpet, alone.']
  await expect.poll(() => script(sam)).toEqual(written('A drum. Softly. Then louder.'))
  await keys(ida, 'Control+z')
  await expect.poll(() => script(sam)).toEqual(written('A drum. Softly.'))

  // Who was invited goes on writing after a reload, too.
  await settled(sam)
  await sam.reload()
  await expect(sam.getByRole('textbox', { name: 'Action' })).toBeFocused()
  await keys(sam, ' It stops.')
  await expect.poll(() => script(ida)).toContain('action: A trumpet, alone. It stops.')

  // Also when the page went with words that nobody else had.
  const address = sam.url()
  await sam.context().setOffline(true)
  await keys(sam, ' For')
  await sam.getByLabel('Offline. Saved locally.').waitFor()
  await sam.goto('about:blank')
  await sam.context().setOffline(false)
  await sam.goto(address)
  await expect(sam.getByRole('textbox', { name: 'Action' })).toBeFocused()
  await keys(sam, ' now.')
  await expect.poll(() => script(ida)).toContain('action: A trumpet, alone. It stops. For now.')
})

test('a line that one removes stays where the other writes, and so does their caret', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'int. pier - night', 'Enter', 'A rope.', 'Enter', 'A lamp.', 'Enter', 'A bell.')
  const sam = await invited(browser, baseURL!, ida)
  const place = (page: Page, text: string) => page.locator('.paragraph-text', { hasText: text })
  /** With the line below it. */
  const remove = async (text: string) => {
    await place(ida, text).click()
    await keys(ida, 'Home', 'Shift+ArrowDown', 'Shift+End', 'Delete')
  }

  await settled(ida)
  await ida.context().setOffline(true)
  await remove('A rope')
  await expect(place(ida, 'A lamp')).toHaveCount(0)
  await place(sam, 'A lamp').click()
  await keys(sam, 'End', ' It moves.')
  await settled(sam)
  await ida.context().setOffline(false)
  const actions = async (page: Page) => (await script(page)).slice(1)
  for (const page of [ida, sam])
    await expect.poll(() => actions(page)).toEqual(['action: A lamp. It moves.', 'action: A bell.'])

  // Also while both are there.
  const sentence = ' Slowly, and then not at all, as if somebody held it.'
  await Promise.all([sam.keyboard.type(sentence, { delay: 60 }), remove('A lamp')])
  for (const page of [ida, sam])
    await expect.poll(() => actions(page)).toEqual([`action: A lamp. It moves.${sentence}`])
})
