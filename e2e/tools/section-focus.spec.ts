/*
 * Covers work on a single scene from two sides: what the keyboard can reach while the rest is
 * hidden, and how the row of buttons copes when the focus is added to long branch names. The first
 * test types its script by hand; the second has it made through requests during sign-up and only
 * then opens it.
 */
import { expect, test } from '@playwright/test'
import { sampleScript } from '#domain/document/sample-script'
import type { CreateScriptAnswer } from '#protocol'
import { newScript, paragraphs, signUp } from '../people'
import { runCommand } from './writing-tools'

test('one scene is worked on alone, until its writer goes elsewhere', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const { keyboard } = page
  const script = [
    'INT. HALL - NIGHT',
    'Rain falls.',
    'INT. KITCHEN - DAY',
    'Mara waits.',
    'EXT. HARBOUR - DAWN',
    'Gulls.',
  ]
  for (const line of script) {
    await keyboard.type(line)
    // No Enter follows the last line, as it would leave an empty paragraph that the expected lists
    // don't have.
    if (line !== script.at(-1)) await keyboard.press('Enter')
  }
  const shown = paragraphs(page)
  await shown.getByText('Mara waits.').click()
  await runCommand(page, 'Focus on scene')
  await expect(shown).toHaveText(['INT. KITCHEN - DAY', 'Mara waits.'])
  // From the end of "Mara waits.", Delete could pull up the next heading and the arrows could walk
  // into the hidden scene. Only Enter may have an effect, a new paragraph within the kitchen.
  for (const key of ['End', 'Delete', 'ArrowDown', 'ArrowRight', 'Enter']) await keyboard.press(key)
  await keyboard.type('She turns.')
  const kitchen = ['INT. KITCHEN - DAY', 'Mara waits.', 'She turns.']
  await expect(shown).toHaveText(kitchen)
  await page.getByRole('navigation', { name: 'Contents' }).getByText('EXT. HARBOUR - DAWN').click()
  // Choosing another scene ends the focus. All seven paragraphs are back, with the new one in
  // third place of its scene.
  await expect(shown).toHaveText([...script.slice(0, 2), ...kitchen, ...script.slice(4)])
})

test('in a full row of tools names give way, and none lies over another', async ({ browser, baseURL }) => {
  let address = ''
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    const script = { edition: 'velmorapro', document: sampleScript({ pages: 1, seed: 1 }) }
    const { draftId } = await account.post<CreateScriptAnswer>('/scripts', script)
    // The draft's number is known only from the answer, so the address is kept for the page to
    // open after sign-up.
    address = `/drafts/${draftId}`
    const rest = {
      everyone: false,
      leaveMyselfOut: false,
      includeComments: false,
      markChanges: false,
      boardView: false,
    }
    for (const name of ['Quieter ending', 'For the producers in Marseille and their friends'])
      await account.request('create-branch-copy', { draftId, name, invitees: [], ...rest })
  })
  await page.goto(address)
  await paragraphs(page).nth(1).click()
  await runCommand(page, 'Focus on scene')
  await expect(page).toHaveURL(/nav-focus-id/)
  const row = page.getByRole('button', { name: 'Main Draft' }).locator('xpath=../..')
  await expect(row.getByRole('button', { name: '1 more' })).toBeVisible()
  // What has no room at all stands in a second line, which a button opens.
  const places = await row.getByRole('button').evaluateAll((buttons) =>
    buttons
      .map((button) => {
        const { left, right, top } = button.getBoundingClientRect()
        // Tops are rounded to steps of 30 pixels, so buttons of slightly different height count as
        // one line: 61 and 70 both give 2.
        return { left, right, line: Math.round(top / 30) }
      })
      .sort((one, other) => one.line - other.line || one.left - other.left),
  )
  expect(places.length).toBeGreaterThan(5)
  for (const [index, { right, line }] of places.slice(0, -1).entries()) {
    const next = places[index + 1]!
    // Only neighbours on the same line are compared, and one pixel is allowed for fractional
    // widths.
    if (next.line === line) expect(right).toBeLessThanOrEqual(next.left + 1)
  }
})
