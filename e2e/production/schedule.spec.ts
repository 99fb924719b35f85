import { expect, type Page, test } from '@playwright/test'
import { newId } from '#domain/ids'
import { settled, signUp } from '../people'
import { invitationTo } from './beginnings'

const board = (page: Page) => page.getByRole('region', { name: 'Strip board' })
const inbox = (page: Page) => page.getByRole('region', { name: 'Unscheduled Strips' })
const rowOf = (page: Page, name: string) => page.locator('[data-row]', { has: page.getByRole('button', { name }) })

/** The rows of a list as they stand there: days by their names, strips by their numbers. */
const expectRows = (list: ReturnType<typeof board>, ...rows: string[]) =>
  expect(list.locator('[data-grip]')).toHaveText(rows)

async function createStrip(page: Page): Promise<void> {
  await page.getByRole('region', { name: 'Unscheduled Strips' }).getByRole('button', { name: 'Create Strip' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByText("Don't show this info again").click()
  await dialog.getByRole('button', { name: 'Create Strip' }).click()
  await expect(dialog).toBeHidden()
}

async function writeCell(page: Page, row: string, cell: string, text: string): Promise<void> {
  const place = rowOf(page, row).locator(`[data-cell=${cell}]`)
  await place.dblclick()
  await place.getByRole('textbox').fill(text)
  await page.keyboard.press('Enter')
}

test('two people schedule on one board, whose code comes when somebody opens it', async ({ browser, baseURL }) => {
  let draftId = ''
  let token = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const projectId = newId()
    await account.request('create-project', { id: projectId, name: 'Estuary' })
    ;({ draftId } = await account.request('create-schedule', { projectId }))
    token = await invitationTo(account, projectId)
  })
  const other = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  const loaded: string[] = []
  page.on('request', (request) => loaded.push(request.url()))
  // What the settings say of schedules comes whenever the page has time.
  const wing = () => loaded.filter((url) => /\/assets\/schedule-(?!preferences-).+\.js$/.test(url))
  await page.reload()
  await page.getByText('Estuary').first().waitFor()
  expect(wing()).toEqual([])

  for (const each of [page, other]) await each.goto(`/drafts/${draftId}`)
  await page.getByRole('button', { name: 'Add board' }).click()
  expect(wing()).not.toEqual([])
  await expectRows(board(other), 'Day 1 of 1')

  await createStrip(page)
  for (const count of [2, 3, 4]) {
    await page.getByRole('region', { name: 'Unscheduled Strips' }).getByRole('button', { name: 'Create Strip' }).click()
    await expect(inbox(other).locator('[data-grip]')).toHaveCount(count)
  }

  await test.step('strips are dragged one by one and together, and each act is one step back', async () => {
    await rowOf(page, 'Strip 3').dragTo(rowOf(page, 'Day 1'))
    await rowOf(page, 'Strip 1').click()
    await rowOf(page, 'Strip 4').click({ modifiers: ['Shift'] })
    await rowOf(page, 'Strip 2').dragTo(rowOf(page, 'Strip 3'), { targetPosition: { x: 200, y: 20 } })
    await expectRows(board(other), 'Day 1 of 1', '3', '1', '2', '4')
    await page.keyboard.press('Control+z')
    await expectRows(board(other), 'Day 1 of 1', '3')
    await expectRows(inbox(other), '1', '2', '4')
    await page.keyboard.press('Control+Shift+z')
    await expectRows(board(other), 'Day 1 of 1', '3', '1', '2', '4')
  })

  await test.step('what two people do at once both stands', async () => {
    await rowOf(other, 'Strip 1').click({ button: 'right' })
    await Promise.all([
      other.getByRole('menuitem', { name: 'Add day break below' }).click(),
      rowOf(page, 'Strip 3').dragTo(inbox(page), { targetPosition: { x: 200, y: 20 } }),
    ])
    for (const each of [page, other]) {
      await expectRows(board(each), 'Day 1 of 2', '1', 'Day 2 of 2', '2', '4')
      await expectRows(inbox(each), '3')
    }
  })

  await test.step('times count at once, and what cannot be read stays where it was typed', async () => {
    await writeCell(page, 'Strip 2', 'time', '5:30')
    await writeCell(page, 'Strip 4', 'time', 'soon')
    const cell = rowOf(page, 'Strip 4').getByRole('textbox')
    await expect(cell).toHaveValue('soon')
    await expect(page.getByText('Please use minutes')).toBeVisible()
    await cell.fill('3:00')
    await page.keyboard.press('Enter')
    await expect(rowOf(other, 'Day 2')).toContainText('This day is overscheduled.')
    await expect(rowOf(other, 'Day 2')).toContainText('8:30')
    await writeCell(other, 'Day 2', 'dayLength', '9:00')
    await expect(rowOf(page, 'Day 2')).not.toContainText('This day is overscheduled.')
  })

  await test.step('the keyboard takes rows up, too', async () => {
    await page.getByRole('button', { name: 'Strip 4' }).focus()
    await page.keyboard.press('ArrowUp')
    await page.keyboard.press('ArrowDown')
    for (const key of ['Space', 'ArrowUp', 'ArrowUp', 'Space']) await page.keyboard.press(key)
    await expectRows(board(other), 'Day 1 of 2', '1', '4', 'Day 2 of 2', '2')
    const grips = board(page).locator('[data-grip]')
    await grips.nth(1).focus()
    await page.keyboard.press('Shift+ArrowDown')
    await expect(grips.nth(1)).toHaveAttribute('aria-pressed', 'true')
    await expect(grips.nth(2)).toHaveAttribute('aria-pressed', 'true')
    await page.keyboard.press('Shift+ArrowUp')
  })

  await test.step('board, sheets and inspector say the same', async () => {
    const inspector = page.getByRole('complementary', { name: 'Right sidebar' })
    await rowOf(page, 'Strip 2').click()
    await expect(inspector).toContainText('Strip 2')
    await other.getByRole('button', { name: 'All Sheets' }).click()
    await writeCell(other, 'Sheet 2', 'synopsis', 'The ferry is aground.')
    await expect(inspector).toContainText('The ferry is aground.')
    await expect(rowOf(page, 'Strip 2')).toContainText('The ferry is aground.')
  })

  await settled(page)
  await page.reload()
  await expectRows(board(page), 'Day 1 of 2', '1', '4', 'Day 2 of 2', '2')
})
