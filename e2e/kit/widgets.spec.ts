import { expect, type Page, test } from '@playwright/test'

const pressed = (page: Page) =>
  page.evaluate(() =>
    window.system.history.flatMap(([name, params]) =>
      name === 'gallery-pressed' ? [(params as { what: string }).what] : [],
    ),
  )

test.describe('buttons', () => {
  test.beforeEach(({ page }) => page.goto('/gallery?only=buttons'))

  test('one that works keeps its width and its focus, and does nothing', async ({ page }) => {
    const save = page.getByRole('button', { name: 'Save changes' })
    const width = (await save.boundingBox())!.width
    await save.press('Enter')
    await expect(save).toHaveAttribute('aria-busy', 'true')
    expect((await save.boundingBox())!.width).toBe(width)
    await expect(save).toBeFocused()
    await expect(save).not.toHaveAttribute('aria-busy')
  })

  test('one that is off says why, also to the keyboard, and a tool says whether it is on', async ({ page }) => {
    const share = page.getByRole('button', { name: 'Share' })
    await share.hover()
    await expect(page.getByText('Only the owner can share this script')).toBeVisible()
    await page.mouse.move(0, 0)
    await expect(page.getByText('Only the owner can share this script')).toBeHidden()
    const tool = page.getByRole('button', { name: 'Mark changes', pressed: true })
    await tool.focus()
    await page.keyboard.press('Tab')
    await page.keyboard.press('Shift+Tab')
    await expect(page.getByText('Mark changes')).toBeVisible()
    await page.keyboard.press('Space')
    await expect(page.getByRole('button', { name: 'Mark changes', pressed: false })).toBeVisible()
    await expect(page.getByText('Mark changes')).toBeHidden()
  })
})

test.describe('menus', () => {
  test.beforeEach(({ page }) => page.goto('/gallery?only=menus'))

  test('are used by keyboard, with their submenus, and give the keyboard back', async ({ page }) => {
    const create = page.getByRole('button', { name: 'Create', exact: true })
    await create.focus()
    await page.keyboard.press('Enter')
    await expect(page.getByRole('menuitem', { name: 'Script' })).toBeFocused()
    await page.keyboard.type('from')
    await expect(page.getByRole('menuitem', { name: 'From a template' })).toBeFocused()
    await page.keyboard.press('ArrowRight')
    await expect(page.getByRole('menuitem', { name: 'Film' })).toBeFocused()
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await expect(page.getByRole('menu')).toHaveCount(0)
    await expect(create).toBeFocused()
    expect(await pressed(page)).toEqual(['television'])
  })

  test('stay open for what is ticked, and close for what is chosen', async ({ page }) => {
    await page.getByRole('button', { name: /Sort by/ }).click()
    await page.getByRole('menuitemcheckbox', { name: 'Stars' }).click()
    await expect(page.getByRole('menuitemcheckbox', { name: 'Stars', checked: false })).toBeVisible()
    await page.getByRole('menuitemradio', { name: 'title' }).click()
    await expect(page.getByRole('menu')).toBeHidden()
    await expect(page.getByRole('button', { name: 'Sort by title' })).toBeVisible()
  })

  test('a button with an action of its own opens its menu by a right click or its keys', async ({ page }) => {
    const highlight = page.getByRole('button', { name: 'Highlight' })
    await highlight.click()
    await expect(page.getByRole('menu')).toHaveCount(0)
    await highlight.click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Yellow' }).click()
    await expect(page.getByRole('menu')).toHaveCount(0)
    await highlight.press('Shift+F10')
    await expect(page.getByRole('menu')).toBeFocused()
    await page.keyboard.press('ArrowDown')
    await expect(page.getByRole('menuitem', { name: 'Yellow' })).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(highlight).toBeFocused()
    expect(await pressed(page)).toEqual(['highlight', 'yellow'])
  })

  test('a select is opened, searched and chosen from by keyboard', async ({ page }) => {
    const status = page.getByRole('combobox', { name: 'Status', exact: true })
    await status.focus()
    await page.keyboard.press('ArrowDown')
    await expect(page.getByRole('option', { name: 'Writing' })).toBeFocused()
    await page.keyboard.type('done')
    await page.keyboard.press('Enter')
    await expect(status).toHaveText('Done')
    await expect(status).toBeFocused()
  })
})

test('tabs are one stop of the Tab key, and the arrows go along them', async ({ page }) => {
  await page.goto('/gallery?only=toggles')
  await page.getByRole('tab', { name: 'All Files' }).focus()
  await page.keyboard.press('ArrowLeft')
  await expect(page.getByRole('tab', { name: 'Shared With Me' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('tab', { name: 'Shared With Me', selected: true })).toBeVisible()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('radio', { name: 'All' })).toBeFocused()
})

test('a right click opens the entries where the pointer is', async ({ page }) => {
  await page.goto('/gallery?only=toggles')
  await page.getByTestId('right-click').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Copy' }).click()
  await expect(page.getByRole('menu')).toBeHidden()
  expect(await pressed(page)).toEqual(['copy'])
})

test('a filtered menu runs the very entry that is shown, and none that is off', async ({ page }) => {
  await page.goto('/gallery?only=data')
  await page.getByRole('button', { name: 'Tags' }).click()
  await page.keyboard.type('untitled')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect.poll(() => pressed(page)).toEqual(['tag 3'])
  await page.getByRole('button', { name: 'Tags' }).click()
  await page.keyboard.type('Prop 1')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('listbox')).toBeVisible()
  expect(await pressed(page)).toEqual(['tag 3'])
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Scenes' }).click()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  await expect.poll(() => pressed(page)).toEqual(['tag 3', 'Chapel'])
})

test('a filtered menu opens the entries behind an entry, and leads back', async ({ page }) => {
  await page.goto('/gallery?only=data')
  await page.getByRole('button', { name: 'Scenes' }).click()
  await page.keyboard.type('island')
  await page.keyboard.press('ArrowRight')
  await expect(page.getByRole('option', { name: 'Quay' })).toBeVisible()
  await page.keyboard.press('Backspace')
  await expect(page.getByRole('option', { name: 'Ferry' })).toBeVisible()
  await page.getByRole('option', { name: 'On the island' }).click()
  await page.keyboard.type('toll')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('listbox')).toBeHidden()
  expect(await pressed(page)).toEqual(['Toll house'])
})

test('a day is typed into nothing: it is chosen from the month, and the day that is pressed is the day', async ({
  page,
}) => {
  await page.goto('/gallery?only=data')
  const due = page.getByRole('textbox', { name: 'Due date' })
  await due.focus()
  await page.keyboard.press('Enter')
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /March 17th/ })
    .click()
  await expect(due).toHaveValue('Mar 17, 2026')
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a month gives the keyboard back to its field', async ({ page }) => {
  await page.goto('/gallery?only=data')
  const due = page.getByRole('textbox', { name: 'Due date' })
  for (const key of ['Escape', 'Enter']) {
    await due.focus()
    await page.keyboard.press('ArrowDown')
    await expect(page.getByRole('dialog').getByRole('button', { name: /March 4th/ })).toBeFocused()
    await page.keyboard.press(key)
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
    await expect(due).toBeFocused()
  }
})

test('a sheet takes the keyboard, closes with Escape and gives it back', async ({ page }) => {
  await page.goto('/gallery?only=data')
  const button = page.getByRole('button', { name: 'Open the sheet' })
  await button.press('Enter')
  await expect(page.getByRole('dialog', { name: 'Release notes' })).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Close' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(button).toBeFocused()
})

test('hours and minutes are typed in their boxes', async ({ page }) => {
  await page.goto('/gallery?only=data')
  const hours = page.getByRole('textbox', { name: 'Sprint' }).or(page.getByRole('textbox', { name: 'Hours' }))
  await hours.first().focus()
  await page.keyboard.type('2')
  await expect(hours.first()).toHaveValue('02')
  await page.keyboard.press('Tab')
  await page.keyboard.press('ArrowUp')
  await expect(page.getByRole('textbox', { name: 'Minutes' })).toHaveValue('31')
  for (const key of ['Backspace', 'Backspace', 'Shift+Tab', 'Backspace']) await page.keyboard.press(key)
  await expect(hours.first()).toHaveValue('')
  await expect(page.getByRole('textbox', { name: 'Minutes' })).toHaveValue('')
})

test('only a picture is taken for a picture', async ({ page }) => {
  await page.goto('/gallery?only=data')
  const drop = (name: string, type: string) =>
    page.locator('label:has(input[type=file])').evaluate(
      (label, file) => {
        const dataTransfer = new DataTransfer()
        dataTransfer.items.add(new File(['x'], file.name, { type: file.type }))
        for (const kind of ['dragenter', 'dragover', 'drop'])
          label.dispatchEvent(new DragEvent(kind, { dataTransfer, bubbles: true, cancelable: true }))
      },
      { name, type },
    )
  await drop('script.pdf', 'application/pdf')
  await drop('harbour.png', 'image/png')
  await expect.poll(() => pressed(page)).toEqual(['picture'])
})

test('the picture of a drag leaves nothing behind', async ({ page }) => {
  await page.goto('/gallery?only=dragging')
  const count = () => page.evaluate(() => document.body.childElementCount)
  const before = await count()
  await page.getByTestId('drag').dragTo(page.getByRole('heading', { name: 'Dragging' }))
  await page.getByTestId('drag').dragTo(page.getByRole('heading', { name: 'Dragging' }))
  expect(await count()).toBe(before)
})

test('“copied” is said only when the text is in the clipboard', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/gallery?only=callouts')
  await page.getByRole('button', { name: 'Copy link' }).click()
  await expect(page.getByText('Copied to clipboard')).toBeVisible()
  const copied = () => page.evaluate(() => navigator.clipboard.readText())
  expect(await copied()).toBe('https://example.org/drafts/1')
  await page.getByRole('button', { name: 'Copy the way here' }).click()
  await expect.poll(copied).toBe(`${new URL(page.url()).origin}/gallery?paragraph-id=p1`)
  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error('refused'))
    document.execCommand = () => false
  })
  await page.getByRole('button', { name: 'Copy link' }).click()
  await expect(page.getByRole('alert').getByText(/did not let us copy/)).toBeVisible()
})

test('what is typed into a password field is recorded nowhere', async ({ page }) => {
  await page.goto('/gallery?only=fields')
  await page.getByLabel('Password').fill('harbour-wall')
  expect(await page.evaluate(() => JSON.stringify(window.system.history))).not.toContain('harbour-wall')
})

test('everything that can be pressed has a name, by day and by night, in both editions', async ({ page }) => {
  for (const query of ['', '&theme=night&edition=quorvel'])
    for (const part of ['buttons', 'fields', 'menus', 'toggles', 'picking', 'callouts', 'data']) {
      await page.goto(`/gallery?only=${part}${query}`)
      await page.locator('section').first().waitFor()
      const nameless = await page
        .locator('button, a, input:not([type=file]):not([aria-hidden=true]), textarea, [role=combobox], [role=switch]')
        .evaluateAll((elements) =>
          elements.flatMap((element) => {
            const labels = [...((element as HTMLInputElement).labels ?? [])].map((label) => label.textContent).join('')
            const name =
              element.getAttribute('aria-label') ||
              element.getAttribute('aria-labelledby') ||
              labels ||
              element.textContent ||
              element.getAttribute('title')
            return name?.trim() || element.closest('[aria-hidden=true]') ? [] : [element.outerHTML.slice(0, 200)]
          }),
        )
      expect(nameless, part).toEqual([])
    }
})

test('on phones whatever is pressed is as large as a finger', async ({ browser, baseURL }) => {
  const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
  const page = await (await browser.newContext({ ...phone, baseURL: baseURL! })).newPage()
  for (const part of ['buttons', 'fields', 'menus', 'toggles', 'callouts', 'parts', 'people']) {
    await page.goto(`/gallery?only=${part}`)
    await page.locator('main section').first().waitFor()
    const small = await page
      .locator(
        'main :is(button, select, textarea, input:not([aria-hidden=true]), [role=checkbox], [role=switch], [role=radio])',
      )
      .evaluateAll((elements) =>
        elements.flatMap((element) => {
          const { height } = element.getBoundingClientRect()
          const around = getComputedStyle(element, '::after')
          const reach = around.position === 'absolute' ? Number.parseFloat(around.height) : 0
          // A field inside another's frame is hit by the whole frame.
          const framed = element.closest('[data-slot=input-group], [data-slot=token-field]')
          return height <= 1 || framed || Math.max(height, reach) >= 44 ? [] : [element.outerHTML.slice(0, 200)]
        }),
      )
    expect(small, part).toEqual([])
  }
})
