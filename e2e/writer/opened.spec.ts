/*
 * Checks that keys pressed straight after a click, shortcut or choice reach the field they were
 * meant for, even while code or data is still on its way. The first test does this with a comment
 * on a whole 120-page script while a colleague writes in it. The second goes through comments, a
 * character's description, invitations, a new script and a branch copy. Both slow down chosen
 * requests, so that typing runs ahead of the answers.
 */
import { expect, test } from '@playwright/test'
import { sampleScript } from '#domain/document/sample-script'
import type { CreateScriptAnswer } from '#protocol'
import { invited, newScript, paragraphs, signUp, slowLine } from '../people'
import { keys, script } from './writing'

test('a comment on all of a long script gets the words that follow its shortcut, also when its code has yet to come', async ({
  browser,
  baseURL,
}) => {
  // Triples the time limit, as the long script is loaded more than once.
  test.slow()
  const document = sampleScript({ pages: 120, seed: 1 })
  let address = ''
  const ida = await signUp(browser, baseURL!, 'ida', async (account) => {
    const asked = { edition: 'velmorapro', meta: { title: 'Slack Water' }, document }
    address = `/drafts/${(await account.post<CreateScriptAnswer>('/scripts', asked)).draftId}`
  })
  await ida.goto(address)
  await paragraphs(ida).first().waitFor()
  const sam = await invited(browser, baseURL!, ida)
  // Kept for comparison: with all text selected, a key that missed the comment would overwrite the
  // script. Sam writes in the fifth paragraph, outside these three.
  const first = (await script(ida)).slice(0, 3)

  // Slows the scripts under assets except those whose names begin with "index-", so parts loaded
  // on demand arrive late.
  await slowLine(ida, /assets\/(?!index-).*\.js/)
  await ida.reload()
  await paragraphs(ida).nth(1).click()
  // All keys go out in one run, with no wait for the comment field to appear.
  await Promise.all([
    keys(ida, 'Control+a', 'Control+a', 'Control+Alt+m', 'Too long?', 'Control+Enter'),
    paragraphs(sam).nth(4).click(),
  ])
  await sam.keyboard.type('So. ')
  await expect(ida.getByRole('region', { name: 'Comment thread' })).toContainText('Too long?')
  await expect.poll(async () => (await script(sam)).slice(0, 3)).toEqual(first)
  // Who scrolls on while writing an answer is still there.
  await keys(ida, 'Yes,')
  await ida.mouse.move(600, 500)
  // Twelve turns of 900 pixels ask for 10800, well past the 5000 checked next, so the place of the
  // comment is far out of view.
  for (let turn = 0; turn < 12; turn++) await ida.mouse.wheel(0, 900)
  await expect.poll(() => ida.locator('#page-container').evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(5000)
  // Written without a click: the answer begun before scrolling must still have the focus, giving
  // "Yes, far."
  await keys(ida, ' far.', 'Enter')
  await expect(sam.getByRole('button', { name: 'Open comment' })).toHaveCount(1)
  await sam.getByRole('button', { name: 'Open comment' }).click()
  await expect(sam.getByRole('region', { name: 'Comment thread' })).toContainText('Yes, far.')
})

test('the letters that follow a press or a choice go where one came to write', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  // Creating a script is slowed as well, so the first lines are typed while that request may still
  // be open.
  await slowLine(page, '**/scripts')
  await newScript(page, 'Tide Office')
  await keys(page, 'int. tide office - day', 'Enter', 'A gauge.', 'Enter', 'Tab', 'mara', 'Enter', 'Low.')
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()

  await press('Add comment')
  await page.keyboard.type('Low')
  await press('Public')
  await page.getByRole('menuitemradio', { name: 'Private' }).click()
  // Continues the "Low" typed before the menu was opened; the choice must hand the focus back to
  // the comment, with the caret at its end.
  await keys(page, ' water?', 'Enter')
  await expect(page.getByRole('region', { name: 'Comment thread' })).toContainText('Low water?')
  await press('Resolve')
  // With the thread resolved, typing must go back into the dialogue, where "Low." becomes "Low.
  // Lower."
  await page.keyboard.type(' Lower.')
  // What is resolved is over: the next comment begins a thread of its own.
  await keys(page, 'Control+Alt+m', 'Or high?', 'Enter')
  await expect(page.getByRole('region', { name: 'Comment thread' })).toContainText('Or high?')
  await expect(page.getByRole('region', { name: 'Comment thread' })).not.toContainText('Low water?')
  await page.keyboard.press('Escape')
  expect((await script(page)).at(-1)).toBe('dialogue: Low. Lower.')

  await press(/^Mara/)
  await press('Describe')
  await page.keyboard.type('Reads the gauge.')
  await expect(page.getByRole('region', { name: 'Mara' })).toContainText('Reads the gauge.')

  await press('Manage collaborators...')
  await keys(page, 'sam@example.org', 'Enter')
  await expect(page.getByRole('dialog')).toContainText('sam@example.org')
  await keys(page, 'Escape', 'Escape')

  // While the server still makes the next script.
  await page.getByRole('button', { name: 'Go to Desk' }).click()
  await press('New Script')
  // The title and the first lines follow the press at once, though the request for this script is
  // slowed too.
  await keys(page, 'Slack Water', 'Enter', 'ext. harbour - dawn', 'Enter', 'Mist.')
  await expect.poll(() => script(page)).toEqual(['scene: ext. harbour - dawn', 'action: Mist.'])
  // What a copy is compared with comes after its text.
  await slowLine(page, '**/data')
  await press('New Branch Copy')
  await page.getByRole('menuitem', { name: 'Private Copy for Me' }).click()
  await press('Create Branch Copy')
  // Typed right after the press that creates the copy. The words must continue "Mist." and survive
  // the late arrival of the data for the comparison.
  await page.keyboard.type(' Thick mist, and nobody at the pumps.', { delay: 40 })
  await expect
    .poll(() => script(page))
    .toEqual(['scene: ext. harbour - dawn', 'action: Mist. Thick mist, and nobody at the pumps.'])
})
