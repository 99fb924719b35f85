/*
 * Walks through the views of the app by clicking, then loads the address each one left in the bar
 * and expects the same text again. The long first test seeds its data through the account's
 * requests before the page is used. Its steps share one page and one set of visited addresses, and
 * later steps build on what earlier ones made, so their order counts. Two shorter tests start from
 * an address as well: one searches from a freshly reloaded draft, the other opens a dialog through
 * the query.
 */
import { expect, type Page, test } from '@playwright/test'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { newScript, paragraphs, settled, signUp } from '../people'
import { scheduledFilm, writtenScript } from '../production/beginnings'
import { keys } from '../writer/writing'

/** What stands in the middle of the window, once it stays. */
async function shown(page: Page): Promise<string> {
  // Kept outside the retried block, so that each attempt can compare with the one before. Readings
  // of '', 'A', 'A B', 'A B' fail three times and pass at the fourth: text counts once it is not
  // empty and two readings 400 ms apart agree.
  let text = ''
  await expect(async () => {
    const before = text
    text = (await page.getByRole('main').first().innerText()).replace(/\s+/g, ' ').trim()
    expect(text).not.toBe('')
    expect(text).toBe(before)
  }).toPass({ intervals: [400], timeout: 60_000 })
  return text
}

test('every view is by its address what it is by hand', async ({ browser, baseURL }) => {
  test.slow()
  // Both paths are filled in by the callback of signUp, where the ids are known, and are used by
  // the later steps.
  let [schedule, script] = ['', '']
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    const { projectId, draftId } = await scheduledFilm(
      account,
      sampleSchedule({ scenes: 6, days: 2, resources: 4, boards: 1 }),
    )
    await account.request('create-folder', { projectId, name: 'Season 1' })
    schedule = `/drafts/${draftId}`
    const lines = [
      ['scene', 'INT. TIDE OFFICE - DAY'],
      ['action', 'A gauge.'],
    ] as const
    script = `/drafts/${(await writtenScript(account, lines)).draftId}`
  })
  // Catches a view that leaves the address as it was. Without this check such a view would be
  // compared with whatever that address opened earlier.
  const seen = new Set<string>()
  const compare = async (name: string) => {
    const byHand = await shown(page)
    const address = page.url()
    expect([...seen], name).not.toContain(address)
    seen.add(address)
    await page.goto(address)
    // Polls although shown already waits for rest, since a page that is still loading can stand
    // still long enough to look finished.
    await expect.poll(() => shown(page), { message: name }).toBe(byHand)
  }

  await test.step('the desk', async () => {
    const sections = page.getByRole('navigation', { name: 'Desk' })
    for (const name of ['Dashboard', 'Scripts', 'Projects']) {
      await sections.getByRole('link', { name, exact: true }).click()
      await compare(name)
    }
    // The second name is looked for in the view that the first click opened, so these two can't
    // change places.
    for (const name of ['Estuary Plays', 'Season 1']) {
      await page.getByRole('main').getByText(name).first().click()
      await compare(name)
    }
  })

  await test.step('a script, its versions and its copies', async () => {
    await page.goto(script)
    await page.getByRole('tab', { name: 'Beats', exact: true }).click()
    await page.getByRole('button', { name: 'Add beat' }).first().click()
    await keys(page, 'No high water', 'Enter', 'She looks up.')
    // The first compare below loads the page anew, so the typed beat has to be settled by then.
    await settled(page)
    // Beats is the tab already open and therefore comes last; this way each click really changes
    // the view.
    for (const name of ['Outline', 'Script', 'Beats']) {
      await page.getByRole('tab', { name, exact: true }).click()
      await compare(name)
    }
  })

  await test.step('its versions and its copies', async () => {
    await page.getByRole('tab', { name: 'Script', exact: true }).click()
    await paragraphs(page).first().click()
    await page.keyboard.press('ControlOrMeta+Shift+KeyS')
    await page.locator('#revision-config-description-input').fill('First draft')
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    const drafts = page.locator('#sidebar-tab-drafts-btn')
    // A locator is looked up again at each use, so this one still works after compare has reloaded
    // the page and the drafts tab was opened a second time.
    const version = page
      .getByRole('tabpanel', { name: 'Drafts' })
      .getByRole('button', { name: 'First draft', exact: true })
    await drafts.click()
    await version.click()
    await compare('a version')
    await drafts.click()
    await version.click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Compare to current version' }).click()
    await compare('a comparison')
    await page.goto(script)
    await page.getByRole('button', { name: 'New Branch Copy' }).click()
    await page.getByRole('menuitem', { name: 'Private Copy for Me' }).click()
    await page.getByRole('button', { name: 'Create Branch Copy' }).click()
    // The copy has an address of its own. Typing before it has opened would change the original
    // script.
    await expect(page).not.toHaveURL(new RegExp(script))
    await paragraphs(page).last().click()
    await keys(page, 'End', ' Weed.')
    await settled(page)
    await compare('a copy')
    await page.getByRole('button', { name: 'Merge', exact: true }).last().click()
    // shown reads only the main region, which could already be at rest with the text from before
    // the merge was asked for.
    await page.getByRole('complementary', { name: 'Changes to review' }).waitFor()
    await compare('a review')
  })

  await test.step('a schedule', async () => {
    await page.goto(schedule)
    const places = page.getByRole('navigation', { name: 'Schedule', exact: true })
    // Bound only at the start, so whatever follows the word in a button's name doesn't matter.
    for (const name of [/^Board/, /^Unscheduled/, /^DOOD/, /^Calendar/, /^All Sheets/, /^All Resources/, /^Cast/]) {
      await places.getByRole('button', { name }).click()
      await compare(String(name))
    }
  })
})

test('whoever came by the address of a draft finds other scripts and templates, too', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    await account.request('create-template', { name: 'Episode', kind: 'format', source: {} })
  })
  await newScript(page, 'Slack Water')
  await settled(page)
  // From here on the page has come straight to the draft, without passing through the desk or the
  // making of a script.
  await page.reload()
  await paragraphs(page).first().click()
  // The search below needs the desk's data. While the system object is missing, the optional
  // chaining yields undefined and the poll goes on.
  await expect.poll(() => page.evaluate(() => window.__vmSystem?.db.deskData !== undefined)).toBe(true)
  await page.keyboard.press('ControlOrMeta+k')
  await page.keyboard.type('slack')
  await expect(page.getByText('Open script')).toBeVisible()
  // Selects the old query, so that the next one replaces it instead of being added to it.
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('apply template')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alertdialog').or(page.getByRole('dialog'))).toContainText('Apply formatting template')
})

test('Escape ends a block of the title page, and only then its dialog', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  // Adding the query like this requires an address that has none yet.
  await page.goto(`${page.url()}?settings=title-page`)
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Based on...').click()
  await page.keyboard.type('A tide')
  await page.keyboard.press('Escape')
  // The block has turned from a field back into a button that bears the typed text, while the
  // dialog around it is still open; the second Escape is the one that closes it.
  await expect(dialog.getByRole('button', { name: 'A tide' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
})
