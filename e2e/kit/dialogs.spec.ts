import { expect, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'

const dispatched = (page: Page, name: string) =>
  page.evaluate(
    (wanted) => window.system.history.filter(([event]) => event === wanted).map(([, params]) => params),
    name,
  )

test.beforeEach(({ page }) => page.goto('/gallery?only=dialogs'))

test('menus, selects, tooltips and notices can be used above an open dialog', async ({ page }) => {
  await page.getByRole('button', { name: 'Form', exact: true }).click()
  const dialog = page.getByRole('dialog', { name: 'Share Copy With Collaborators' })
  await expect(dialog.getByLabel('Name of branch copy…')).toBeFocused()

  await dialog.getByRole('combobox', { name: 'Notes' }).click()
  await page.getByRole('option', { name: 'None' }).click()
  await expect(dialog.getByRole('combobox', { name: 'Notes' })).toHaveText('None')

  await dialog.getByRole('button', { name: 'More' }).click()
  await page.getByRole('menuitem', { name: 'Copy link' }).click()
  expect(await dispatched(page, 'gallery-pressed')).toEqual([{ what: 'copy' }])

  await dialog.getByRole('button', { name: 'Everybody who has the link can read it' }).hover()
  await expect(page.getByText('Everybody who has the link can read it')).toBeVisible()
  await dialog.getByRole('button', { name: 'Everybody who has the link can read it' }).click()
  const notice = page.getByText('Seen above the dialog')
  await expect(notice).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(notice).toBeHidden()
  await expect(dialog).toBeVisible()
})

test('a notice outlives the dialog that it was shown in', async ({ page }) => {
  await page.getByRole('button', { name: 'Error', exact: true }).click()
  await page.getByRole('button', { name: 'Form', exact: true }).click()
  await expect(page.getByText('Error while exporting.')).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page.getByText('Error while exporting.')).toBeHidden()
})

test('Escape closes the menu first and the dialog after it, however often it is pressed', async ({ page }) => {
  await page.getByRole('button', { name: 'Form', exact: true }).click()
  await page.getByRole('button', { name: 'More' }).click()
  await expect(page.getByRole('menu')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('menu')).toBeHidden()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Form', exact: true })).toBeFocused()
})

test('a dialog that has to stay does', async ({ page }) => {
  await send(page, event('open-modal', { modalKey: 'spinner', info: { title: 'Importing' } }))
  const dialog = page.getByRole('dialog', { name: 'Importing' })
  await expect(dialog).toBeVisible()
  for (let times = 0; times < 4; times++) await page.keyboard.press('Escape')
  await page.mouse.click(5, 5)
  await expect(dialog).toBeVisible()
  await send(page, event('close-modal'))
  await expect(dialog).toBeHidden()
})

test('only a press that begins and ends beside the content closes a dialog', async ({ page }) => {
  await page.getByRole('button', { name: 'Form', exact: true }).click()
  const field = (await page.getByLabel('Name of branch copy…').boundingBox())!
  const staysOpen = async () => {
    // Closing takes a moment.
    await page.waitForTimeout(300)
    await expect(page.getByRole('dialog')).toBeVisible()
  }
  await page.mouse.move(field.x + 100, field.y + 10)
  await page.mouse.down()
  await page.mouse.move(10, 10)
  await page.mouse.up()
  await staysOpen()
  await page.mouse.move(10, 10)
  await page.mouse.down()
  await page.mouse.move(field.x + 100, field.y + 10)
  await page.mouse.up()
  await staysOpen()
  await page.mouse.click(10, 10)
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('whoever double-clicks everything gets what one click brings', async ({ page }) => {
  await page.getByRole('button', { name: 'Draft', exact: true }).dblclick()
  await expect(page.getByRole('menu')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('menu')).toBeHidden()
  await page.getByRole('button', { name: 'Form', exact: true }).dblclick({ delay: 30 })
  // Closing takes a moment.
  await page.waitForTimeout(300)
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('a question starts with its own text, and Enter answers it', async ({ page }) => {
  await page.getByRole('button', { name: 'Name', exact: true }).click()
  const name = page.getByRole('textbox', { name: 'Name' })
  await expect(name).toHaveValue('Main Draft')
  await name.fill('Second Draft')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await dispatched(page, 'gallery-pressed')).toEqual([{ what: 'rename' }])
  await page.getByRole('button', { name: 'Name', exact: true }).click()
  await expect(name).toHaveValue('Main Draft')
})

test('a question that a menu asked gives the keyboard back to the menu’s button', async ({ page }) => {
  const draft = page.getByRole('button', { name: 'Draft', exact: true })
  await draft.press('Enter')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('textbox', { name: 'Name' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(draft).toBeFocused()
})

test('a condition has to be met, each time anew', async ({ page }) => {
  for (let time = 0; time < 2; time++) {
    await page.getByRole('button', { name: 'Condition' }).click()
    await page.getByRole('button', { name: 'Leave' }).click({ force: true })
    await expect(page.getByRole('dialog')).toBeVisible()
    await page.getByRole('checkbox', { name: 'I have saved what I need' }).check()
    await page.getByRole('button', { name: 'Leave' }).click()
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  expect(await dispatched(page, 'gallery-pressed')).toHaveLength(2)
})

test('a question over a dialog leaves it as it was', async ({ page }) => {
  await page.getByRole('button', { name: 'Error', exact: true }).click()
  await page.getByRole('button', { name: 'Form', exact: true }).click()
  const form = page.getByRole('dialog', { name: 'Share Copy With Collaborators' })
  await form.getByLabel('Name of branch copy…').fill('Without the Keeper')
  const ask = form.getByRole('button', { name: 'Ask first' })
  await ask.click()
  const question = page.getByRole('dialog', { name: /Delete/ })
  await expect(question).toBeVisible()
  await page.getByRole('region', { name: 'Notices' }).getByRole('button', { name: 'OK' }).click()
  await expect(page.getByText('Error while exporting.')).toBeHidden()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
  await expect(ask).toBeFocused()
  await expect(form.getByLabel('Name of branch copy…')).toHaveValue('Without the Keeper')
  await page.keyboard.press('Escape')
  await expect(form).toBeHidden()
})

test('whoever goes on to another field while a month is closing stays there', async ({ page }) => {
  await page.goto('/gallery?only=data')
  // As on a machine that is slow to draw.
  await page.addStyleTag({ content: '[data-closed] { transition: opacity 2s !important }' })
  await page.getByRole('textbox', { name: 'Due date' }).click()
  const month = page.getByRole('dialog', { name: 'Due date' })
  await month.locator('button:focus').waitFor()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  const hours = page.getByRole('group', { name: 'Sprint' }).getByLabel('Hours')
  await hours.click()
  await expect(month).toHaveCount(0)
  await expect(hours).toBeFocused()
})

test('whatever opens from inside a dialog can be reached there', async ({ page }) => {
  await page.goto('/gallery?dialog=yes&only=data')
  const due = page.getByRole('textbox', { name: 'Due date' })
  await due.click()
  await expect(
    page
      .getByRole('dialog')
      .getByRole('button', { name: /March 4th.*selected/ })
      .last(),
  ).toBeFocused()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  await expect(due).toHaveValue('Mar 5, 2026')
  await page.getByRole('button', { name: 'Open the sheet' }).click()
  await page.getByRole('button', { name: 'Close' }).click()
  await expect(page.getByText('A sheet that comes from above.')).toBeHidden()
  await page.goto('/gallery?dialog=yes&only=toggles')
  await page.getByTestId('right-click').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Copy' }).click()
  expect(await dispatched(page, 'gallery-pressed')).toEqual([{ what: 'copy' }])
})

test('a notice never takes a press that is meant for an open menu', async ({ page }) => {
  await page.setViewportSize({ width: 420, height: 420 })
  await page.goto('/gallery?only=menus')
  await page.getByRole('button', { name: 'Create', exact: true }).waitFor()
  for (const strip of [12, 14, 15])
    await send(page, event('add-toast', { kind: 'warn', text: `INFEASIBLE: no day is left for strip ${strip}.` }))
  await expect(page.getByText('strip 15')).toBeVisible()
  for (const [label, what] of [
    ['Delete', 'delete'],
    ['Project', 'project'],
  ] as const) {
    await page.getByRole('button', { name: 'Create', exact: true }).press('Enter')
    await page.getByRole('menuitem', { name: label }).click()
    await expect.poll(() => dispatched(page, 'gallery-pressed')).toContainEqual({ what })
  }
})
