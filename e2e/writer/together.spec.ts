import { expect, test } from '@playwright/test'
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
  await Promise.all([
    ida.keyboard.type(' Then louder.', { delay: 40 }),
    sam.keyboard.type('A trumpet, alone.', { delay: 40 }),
  ])
  await expect(ida.locator('.remote-caret')).toHaveClass(/collab-magenta/)
  const written = (drum: string) => ['scene: Int. Band room - night', `action: ${drum}`, 'action: A trumpet, alone.']
  await expect.poll(() => script(sam)).toEqual(written('A drum. Softly. Then louder.'))
  await keys(ida, 'Control+z')
  await expect.poll(() => script(sam)).toEqual(written('A drum. Softly.'))

  // Who was invited may still write after a reload.
  await settled(sam)
  await sam.reload()
  await sam.locator('.paragraph-text', { hasText: 'A trumpet' }).click()
  await keys(sam, 'End', ' It stops.')
  await expect.poll(() => script(ida)).toContain('action: A trumpet, alone. It stops.')
})
