/*
 * Drives one schedule through two browser sessions, ada's and ben's, while a third account, the
 * writer, publishes script versions by request. The test is one long chain of state: the strip
 * renamed to 1A, its duration and the comment on it are made in early steps and looked for again
 * once the board has been replaced. So the steps depend on their order. The sign-up callback fills
 * the outer variables before the first page is opened.
 */
import { expect, type Page, test } from '@playwright/test'
import { newId } from '#domain/ids'
import { paragraphs, signUp } from '../people'
import { invitationTo, writtenScript } from './beginnings'

const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['action', 'Forty years of ledgers.'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['action', 'The tide is early.'],
] as const

const rowOf = (page: Page, name: string) => page.locator('[data-row]', { has: page.getByRole('button', { name }) })
const inspector = (page: Page) => page.getByRole('complementary', { name: 'Right sidebar' })
const comments = (page: Page) => page.getByRole('region', { name: 'Comments' })

/**
 * Enter goes to whatever has the focus, here the field just filled. A dialog has to be open
 * already, and the label has to match in full, case included.
 */
async function write(page: Page, label: string, text: string): Promise<void> {
  await page.getByRole('dialog').getByLabel(label, { exact: true }).fill(text)
  await page.keyboard.press('Enter')
}

test('a strip is looked at, edited and talked about, and all of it outlives a new version of the script', async ({
  browser,
  baseURL,
}) => {
  let draftId = ''
  let scheduleId = ''
  let token = ''
  // The callback below replaces this with a function bound to the writer's account, so that the
  // test can publish again long after sign-up.
  let publish = async (_kind: 'none' | 'update'): Promise<unknown> => undefined
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const script = await writtenScript(account, lines)
    draftId = script.draftId
    const projectId = newId()
    await account.request('create-project', { id: projectId, name: 'Estuary', scriptId: script.scriptId })
    token = await invitationTo(account, projectId)
    const writer = await account.another(`wren.${projectId}@example.org`)
    await writer.request('accept-invitation', { token })
    publish = async (kind) => {
      const { snapshotId } = await writer.request('save-snapshot', { draftId })
      const publication = { draftId, snapshotId, description: 'Blue', today: '2026-05-04', archivedSuffix: ' - before' }
      await writer.request('publish-script-version', { ...publication, board: { kind } })
    }
    await publish('none')
    ;({ draftId: scheduleId } = await account.request('create-schedule', { projectId }))
  })
  await page.goto(`/drafts/${scheduleId}`)

  await test.step('a new schedule asks once how it counts, and takes nobody’s keyboard', async () => {
    const setup = page.getByRole('region', { name: 'Schedule settings' })
    await setup.getByLabel('Day Length').fill('10:00')
    await setup.getByLabel('Day Start').fill('dawn')
    await page.keyboard.press('Enter')
    // The start that cannot be read is refused with a message, while the length beside it is kept:
    // after Apply the day shows 10:00, and its start is 08:00.
    await expect(setup.getByText('Please use a time of day')).toBeVisible()
    await setup.getByRole('button', { name: 'Apply' }).click()
    await page.getByRole('button', { name: 'Add day break' }).click()
    await expect(rowOf(page, 'Day 1')).toContainText('10:00')
    await expect(inspector(page).getByLabel('Day Start')).toHaveValue('08:00')
  })

  await test.step('a date that was just chosen is taken back by one key, and comes again', async () => {
    const date = inspector(page).getByLabel('Starting Date')
    const before = await date.inputValue()
    await date.click()
    await page.getByRole('gridcell', { name: '12' }).first().click()
    await expect(date).toHaveValue(/ 12, /)
    await page.keyboard.press('Control+z')
    await expect(date).toHaveValue(before)
    await page.keyboard.press('Control+Shift+z')
    await expect(date).toHaveValue(/ 12, /)
    await page.keyboard.press('Control+z')
    await expect(date).toHaveValue(before)
  })

  await test.step('what cannot be read stays in its field; a strip that fits no day fits a longer one', async () => {
    await rowOf(page, 'Strip 1').click()
    await page.getByRole('button', { name: 'Edit details' }).click()
    await write(page, 'Shoot Duration', 'long')
    await expect(page.getByRole('dialog').getByLabel('Shoot Duration')).toHaveValue('long')
    // Eleven hours are more than the ten of the day, which brings the warning below. A day length
    // of 30:00 makes room again and takes it away.
    await write(page, 'Shoot Duration', '11:00')
    await write(page, 'Strip number', '1A')
    await write(page, 'Script day', '3')
    await page.keyboard.press('Escape')
    // A locator is looked up anew at each use, so this one serves before and after the day is
    // edited.
    const warning = rowOf(page, 'Strip 1A').getByLabel("There's no day that can fit this strip.")
    await expect(warning).toBeVisible()
    await rowOf(page, 'Day 1').click()
    await page.getByRole('button', { name: 'Edit details' }).click()
    await write(page, 'Day length', '30:00')
    await page.keyboard.press('Escape')
    await expect(warning).toBeHidden()
  })

  const other = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  await other.goto(`/drafts/${scheduleId}`)
  await rowOf(other, 'Strip 1A').click()
  await comments(other).getByRole('button', { name: 'Comments' }).click()
  // Typing goes to the focused element, so letters sent before the editor has the focus would be
  // lost or land elsewhere.
  await expect(other.locator('.ProseMirror-focused')).toBeVisible()
  await other.keyboard.type('Low water is at nine.')
  await other.keyboard.press('Enter')
  await expect(other.getByRole('region', { name: 'Comments · Replies' })).toContainText('Low water is at nine.')

  await test.step('the scene is written in its script, and the way back leads to the same row', async () => {
    await rowOf(page, 'Strip 1A').click()
    await page.getByRole('button', { name: 'Open in script' }).click()
    await expect(paragraphs(page).first()).toBeVisible()
    await page.keyboard.type('LATER, ')
    await expect(page.locator('#connection-status[aria-label="Saved and synced."]')).toBeVisible()
    await page.goBack()
    await expect(inspector(page)).toContainText('Strip 1A')
  })

  // What somebody plans without a line, on a board that is replaced meanwhile, is on the newer one, too.
  await other.context().setOffline(true)
  // Ben is offline here, so the omission has to wait in his page until the connection returns.
  await rowOf(other, 'Strip 2').click({ button: 'right' })
  await other.getByRole('menuitem', { name: 'Omit Strip' }).click()
  // Whoever writes on it goes on writing.
  await rowOf(page, 'Strip 2').locator('[data-cell=synopsis]').dblclick()
  // The publication cuts this sentence in two: the first half is typed on the old board, the
  // second on the newer one, and the cell must keep its text and the focus across the change.
  await page.keyboard.type('Half the ')
  await publish('update')
  // Without this wait the second half could be typed before the board is replaced, and the test
  // would prove nothing.
  await expect(page).toHaveURL(/board-id/)
  await page.keyboard.type('town follows.')
  await page.keyboard.press('Enter')
  await expect(rowOf(page, 'Strip 2')).toContainText('Half the town follows.')
  // Checked before ben reconnects, this shows that the omission seen next comes from him. It
  // belongs to Strip 2, the second scene in the lines above.
  await expect(page.locator('.omitted')).toBeHidden()
  await other.context().setOffline(false)
  await expect(page.locator('.omitted')).toContainText('Seabed Road')
  // Both sessions must find the number and the duration of the earlier step on the replaced board.
  for (const each of [page, other]) {
    await rowOf(each, 'Strip 1A').click()
    await expect(inspector(each)).toContainText('11:00')
  }
  await comments(page).getByRole('button', { name: 'Comments' }).click()
  await expect(comments(page)).toContainText('Low water is at nine.')
})
