/*
 * Changes how a script is laid out through its settings dialog and checks the result where it
 * matters: on the sheet of two people, in an exported Final Draft file, and in a header field that
 * is still being typed in. The first two tests set up a typed scene and reach an element by
 * `openElement`. The last one holds back the server's answer to control the order in which typing
 * and saving meet.
 */
import { expect, type Page, type Request, test } from '@playwright/test'
import { finalDraftFile, invited, newScript, paragraphs, settled, signUp, typeScene } from '../people'

const scene = [
  'INT. TIDE OFFICE - DAWN',
  'A gauge and two clocks.',
  'INES',
  '(into phone)',
  'There is no walking to the island, and you know that.',
]

async function openElement(page: Page, name: string): Promise<void> {
  await page.keyboard.press('ControlOrMeta+Shift+f')
  const settings = page.getByRole('dialog')
  await settings.getByRole('tab', { name: 'Elements' }).click()
  await settings.getByRole('button', { name, exact: true }).click()
}

/**
 * Whole pixels, so that a fraction of one does not spoil the exact comparison after the undo.
 */
const left = async (page: Page, index: number) => Math.round((await paragraphs(page).nth(index).boundingBox())!.x)

test('an element’s margin is moved by the ruler: everybody sees it on the sheet, and it can be undone', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page, scene)
  await settled(page)
  const other = await invited(browser, baseURL!, page)
  // Each window is measured against itself, since the sheet need not start at the same place in
  // both.
  const [before, seen] = [await left(page, 4), await left(other, 4)]

  await openElement(page, 'Dialogue')
  const settings = page.getByRole('dialog')
  await expect(settings.getByText('3.50" / 35 characters')).toBeVisible()
  await settings.getByRole('button', { name: 'Move left edge to the right' }).click()
  // Ten characters fill an inch, and one click moves the edge by one character: 3.50 inches and 35
  // characters become 3.40 and 34.
  await expect(settings.getByText('3.40" / 34 characters')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect.poll(() => left(page, 4)).toBeGreaterThan(before)
  await expect.poll(() => left(other, 4)).toBeGreaterThan(seen)

  await paragraphs(page).nth(4).click()
  await page.keyboard.press('ControlOrMeta+z')
  await expect.poll(() => left(page, 4)).toBe(before)
  await expect.poll(() => left(other, 4)).toBe(seen)
})

test('a writer makes an element, writes with its key, and other programs read it', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page, scene)
  await openElement(page, 'Add element')
  const settings = page.getByRole('dialog')
  await settings.getByLabel('Label').fill('Tide table')
  await settings.getByLabel('Label').press('Enter')
  await expect(settings.getByRole('heading', { name: 'Tide table' })).toBeVisible()
  await settings.getByRole('button', { name: 'Bold' }).click()
  await settings.getByLabel('Shortcut', { exact: true }).click()
  await page.getByRole('option', { name: '9' }).click()
  await page.keyboard.press('Escape')

  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.press('ControlOrMeta+9')
  await page.keyboard.type('High water 6:04')
  // The weight comes from the element made above: nothing was set to bold in the text itself.
  await expect(paragraphs(page).last()).toHaveCSS('font-weight', '700')
  await settled(page)

  const { text } = await finalDraftFile(page)
  expect(text).toMatch(/<Paragraph[^>]* Type="Tide table"[^>]*>\s*<Text[^>]*>High water 6:04/)
})

test('an answer to earlier letters takes none of the later ones', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.press('ControlOrMeta+,')
  const settings = page.getByRole('dialog')
  await settings.getByRole('tab', { name: 'Document' }).click()
  await settings.getByRole('button', { name: 'Headers and Footers' }).click()
  await settings.getByText('Add left text here').first().click()
  const header = settings.getByRole('textbox', { name: 'Add left text here' })

  // Other requests may go to the same address, so the saving one is known by its body. A request
  // without a body gives `undefined`, which the comparison turns into `false`.
  const isSaving = (request: Request) => request.postData()?.includes('update-draft-settings') === true
  // The promise runs its function at once, so `answer` is the real `resolve` before anything can
  // call it.
  let answer = () => {}
  const held = new Promise<void>((resolve) => {
    answer = resolve
  })
  await page.route('**/data', async (route) => {
    // Once resolved, `held` stays so: later savings pass without waiting.
    if (isSaving(route.request())) await held
    await route.continue()
  })
  const saving = page.waitForRequest(isSaving)
  await header.pressSequentially('Ines')
  await saving
  await header.pressSequentially(' Brandt')
  const answered = page.waitForResponse((response) => isSaving(response.request()))
  answer()
  await answered
  // By now the answer to the earlier letters has arrived while the field says more. If it replaced
  // the field's value, " Brandt" would be missing from the end result.
  await header.pressSequentially(', second draft')
  await expect(header).toHaveValue('Ines Brandt, second draft')
})
