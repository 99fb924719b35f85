import { expect, type Page, test } from '@playwright/test'

test.beforeEach(({ page }) => page.goto('/gallery?only=picking'))

const pressed = (page: Page) =>
  page.evaluate(() =>
    window.system.history.flatMap(([name, params]) =>
      name === 'gallery-pressed' ? [(params as { what: string }).what] : [],
    ),
  )

test('a list of 10,000 entries is filtered and chosen from by keyboard', async ({ page }) => {
  await page.locator('[data-slot=combobox-trigger]').click()
  const filter = page.getByRole('combobox', { name: 'Filter options' })
  await expect(filter).toBeFocused()
  // Other lists stand open beside it.
  const options = page.locator(`[id="${await filter.getAttribute('aria-controls')}"]`).getByRole('option')
  await page.keyboard.type('chapel')
  // However many match, only those in sight are drawn.
  await expect(options.first()).toHaveText(/CHAPEL/)
  expect(await options.count()).toBeLessThan(100)
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('chapel 9996')
  await page.keyboard.press('Enter')
  await expect(page.locator('[data-slot=combobox-trigger]')).toHaveText(/CHAPEL 9996/)
})

test('a combobox answers the arrow keys and begins at what is chosen', async ({ page }) => {
  const box = page.getByRole('combobox', { name: 'Scene' })
  const open = async () => {
    await box.press('ArrowDown')
    await expect(page.getByRole('combobox', { name: 'Filter options' })).toBeFocused()
  }
  await open()
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await page.keyboard.press(key)
  await expect(box).toContainText('NET LOFT 5')
  await open()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  await expect(box).toContainText('CHAPEL 4')
})

test('the best match of the notes lies last, where the keyboard begins', async ({ page }) => {
  await page.locator('#notes-select-input').focus()
  await page.keyboard.type('ti')
  const list = page.getByRole('listbox', { name: 'Search notes to exclude...' })
  const options = list.getByRole('option')
  await expect(options.last()).toHaveText('Tide tables')
  await expect(options.last()).toHaveAttribute('aria-selected', 'true')
  await page.keyboard.press('ArrowDown')
  await expect(list.getByRole('option', { selected: true })).toHaveCount(0)
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  await expect(page.locator('[data-slot=token-field]').first()).toContainText('Tide tables')
})

test('Tab takes nobody who is not shown', async ({ page }) => {
  const field = page.locator('#contact-select-input')
  const chips = page.locator('[data-slot=token-field]').nth(1).locator('[data-slot=badge]')
  await field.focus()
  await page.keyboard.press('Tab')
  await expect(field).not.toBeFocused()
  await expect(chips).toHaveCount(1)
  await field.focus()
  await page.keyboard.type('sam')
  await page.keyboard.press('Enter')
  await expect(chips).toHaveCount(2)
  await expect(chips.nth(1)).toContainText('Samuel Okafor')
  await page.keyboard.type('nobody@')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Invalid email address')).toBeVisible()
  await page.keyboard.type('example.org')
  await page.keyboard.press('Enter')
  await expect(chips).toHaveCount(3)
  await page.keyboard.press('Backspace')
  await expect(chips).toHaveCount(2)
})

test('a pasted list of addresses becomes people, and what is none stays to be mended', async ({ page }) => {
  const field = page.locator('#contact-select-input')
  await field.focus()
  await field.evaluate((element) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', 'one@example.org; two@example.org, one@example.org word')
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  })
  await expect(page.locator('[data-slot=token-field]').nth(1).locator('[data-slot=badge]')).toHaveCount(3)
  await expect(field).toHaveValue('word')
})

test('a pick list chooses with the arrow keys and makes what is missing', async ({ page }) => {
  const field = page.getByPlaceholder('Type to filter...')
  await field.focus()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await field.fill('qqqq')
  await page.keyboard.press('Tab')
  await expect.poll(() => pressed(page)).toEqual(['INT. SEABED ROAD 2', 'new qqqq'])
  await expect(field).toBeFocused()
})
