/*
 * Takes one signed-in writer through the desk, the script, its side panels, the palette, search
 * and settings, and runs axe on each screen in light and in dark. The steps build on each other:
 * the script written at the start fills the later panels, and a dialog is closed before the next
 * screen is looked at.
 */
import { expect, type Page, test } from '@playwright/test'
import axe from 'axe-core'
import { newScript, signUp } from '../people'
import { keys } from '../writer/writing'

/** What keeps people out: by day and by night, without what only makes a page less tidy. */
async function obstacles(page: Page): Promise<string[]> {
  const found: string[] = []
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' })
    // Evaluating the source defines axe in the page. It is done for each look, because a
    // navigation would have thrown the earlier definition away.
    await page.evaluate(axe.source)
    const { violations } = await page.evaluate(() =>
      (window as unknown as { axe: typeof axe }).axe.run(document, { resultTypes: ['violations'] }),
    )
    // One rule can be broken by many elements, and each of them gets its own entry, such as "dark
    // color-contrast: " followed by the element's HTML.
    for (const { id, impact, nodes } of violations)
      if (impact === 'serious' || impact === 'critical')
        found.push(...nodes.map(({ html }) => `${colorScheme} ${id}: ${html}`))
  }
  return found
}

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

test('nobody is kept out of the screens on which one writes', async ({ browser, baseURL }) => {
  test.slow()
  const page = await signUp(browser, baseURL!)
  // A soft expectation records the failure and goes on, so a single run reports on all the
  // screens, each under its name.
  const look = async (name: string) => expect.soft(await obstacles(page), name).toEqual([])
  await look('an empty desk')
  await newScript(page, 'Slack Water')
  await keys(page, 'ext. ferry - day', 'Enter', 'The band playss.', 'Enter', 'Tab', 'ines', 'Enter', 'High water.')
  await look('a script')
  for (const name of ['Drafts', 'Notes', 'Elements', 'Stash']) {
    await tab(page, name).click()
    await look(name)
  }
  await page.getByText('High water.').click()
  await keys(page, 'Control+Alt+m', 'Too loud?', 'Control+Enter')
  await tab(page, 'Comments').click()
  await look('comments')
  await keys(page, 'Control+k')
  await page.getByRole('listbox').first().waitFor()
  await look('the palette')
  await keys(page, 'Escape', 'Control+f', 'the')
  await look('finding')
  await keys(page, 'Escape', 'Control+,')
  for (const name of ['Document', 'Elements', 'Production']) {
    // Searched for inside the dialog, because the sidebar has a tab called "Elements" as well.
    await page.getByRole('dialog').getByRole('tab', { name }).click()
    await look(`settings: ${name}`)
  }
  await keys(page, 'Escape')
  for (const name of ['Beats', 'Outline']) {
    await tab(page, name).click()
    await look(name)
  }
  await page.goto('/desk/documents')
  await page.getByRole('link', { name: 'Slack Water' }).waitFor()
  await look('scripts')
})
