import { expect, type Page, test } from '@playwright/test'
import { newParagraph } from '#domain/document'
import { readPdf } from '#print/testing/read-pdf'
import type { Account, Draft } from '#protocol'
import { TestClient } from '#server/testing/client'
import { exportedFile, invited, newScript, paragraphs, settled, signUp, usualPassword } from '../people'
import { keys } from '../writer/writing'

const line = (page: Page, text: string) => paragraphs(page).filter({ hasText: text }).first()

/** Text comes in as from another program, a line for each paragraph. */
const paste = (page: Page, ...lines: string[]) =>
  page.evaluate((text) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', text)
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(event)
  }, lines.join('\n\n'))

const wordsOf = async (page: Page) => (await readPdf(await exportedFile(page))).map(({ text }) => text).join(' ')

const numbered = (word: string, count: number) => Array.from({ length: count }, (_, index) => `${word} ${index + 1}.`)

test('pages that were handed out keep their numbers, and a revision is printed alone, in its colour', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await keys(page, 'ext. ferry - day', 'Enter')
  await paste(page, ...numbered('Gull', 70))
  await settled(page)
  await paragraphs(page).last().click()
  await keys(page, 'Control+Home')
  await line(page, 'Gull 5.').click()
  await page.keyboard.press('ControlOrMeta+Shift+KeyS')
  await page.locator('#revision-config-description-input').fill('White pages')
  const choice = page.getByRole('dialog')
  await choice.getByRole('checkbox', { name: 'Enable Revision Mode' }).click()
  await expect(choice.getByRole('checkbox', { name: 'Start marking changes' })).toBeChecked()
  await expect(choice.getByRole('checkbox', { name: 'Lock pages' })).toBeChecked()
  await choice.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(page.getByTitle('Revision that is being written')).toHaveText('Blue')
  await expect(page.locator('.scene-number')).toHaveText('1')
  await expect(page.locator('.ProseMirror-focused')).toHaveText('Gull 5.')
  await page.getByRole('button', { name: 'Next change' }).waitFor()
  await page.getByRole('button', { name: 'Changes', exact: true }).click()
  await page.getByRole('menuitemradio', { name: 'By revision' }).click()

  await line(page, 'Gull 5.').click()
  await keys(page, 'End', 'Enter')
  await paste(page, ...numbered('Tern', 20))
  await expect(page.locator('.page-header', { hasText: '1A.' })).toBeAttached()
  await expect(page.locator('.change-bar.hue-blue').first()).toBeVisible()
  await settled(page)

  await page.keyboard.press('ControlOrMeta+e')
  await choice.getByLabel('Export area').click()
  await page.getByRole('option', { name: 'Revised pages' }).click()
  const sheets = await readPdf(await exportedFile(page))
  const text = sheets.map((sheet) => sheet.text).join()
  expect(sheets.filter((sheet) => /Gull|Tern/.test(sheet.text))).toHaveLength(2)
  expect(text).toContain('1A.')
  expect(text).not.toContain('Gull 70.')
  expect(sheets.flatMap(({ inks }) => inks).filter((ink) => ink === '#1971c2')).toHaveLength(20)

  // Once it is filed nothing has changed since, and its pages are still the revised ones.
  await page.keyboard.press('ControlOrMeta+Shift+KeyS')
  await page.locator('#revision-config-description-input').fill('Blue pages')
  await choice.getByRole('checkbox', { name: 'Advance Revision color' }).click()
  await choice.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(choice).toBeHidden()
  await page.keyboard.press('ControlOrMeta+e')
  await choice.getByLabel('Export area').click()
  await page.getByRole('option', { name: 'Revised pages' }).click()
  expect(await wordsOf(page)).toContain('Tern 20.')

  await page.getByRole('tab', { name: 'Drafts' }).click()
  await page.getByRole('button', { name: 'White pages', exact: true }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Compare to current version' }).click()
  await page.waitForURL('**/compare_current/**')
  await line(page, 'Gull 5.').waitFor()
  await page.keyboard.press('ControlOrMeta+e')
  expect(await wordsOf(page)).toMatch(/Tern 1\.\s*\*/)
})

test('a line counts as revised from the first press, and nobody takes the marks from the others unasked', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. ferry - day', 'Enter', 'The band plays.')
  const sam = await invited(browser, baseURL!, ida)
  const marks = (page: Page) => page.locator('.changemark-ins')
  await line(ida, 'The band').click()
  await ida.getByRole('button', { name: 'Change marks' }).click()
  await ida.getByRole('menuitem', { name: 'Mark revised' }).click()
  await expect(marks(ida)).toHaveText(['The band plays.'])
  await sam.getByRole('button', { name: 'Reload', exact: true }).click()
  await expect(marks(sam)).toHaveText(['The band plays.'])

  const changes = ida.getByRole('switch', { name: 'Changes' })
  await changes.click()
  await ida.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  await expect(marks(sam)).toHaveCount(1)
  await changes.click()
  await ida.getByRole('dialog').getByRole('button', { name: 'Turn off' }).click()
  await expect(sam.getByText('Change tracking was turned off')).toBeVisible()
  await expect(marks(sam)).toHaveCount(0)
  await expect(marks(ida)).toHaveCount(0)

  await line(ida, 'The band').click()
  await keys(ida, 'End', ' Twice.')
  await settled(ida)
  await changes.click()
  await line(ida, 'The band').click()
  await keys(ida, 'End', ' Thrice.')
  await expect(marks(ida)).toHaveText([' Thrice.'])
  await ida.keyboard.press('ControlOrMeta+e')
  await expect(ida.getByLabel('Changemarks')).toHaveText('Current')
})

test('whoever was away while a colour was filed goes on with the next one', async ({ browser, baseURL }) => {
  const colleague = new TestClient(baseURL!)
  const ida = await signUp(browser, baseURL!, 'ida', async (account) => {
    const { email } = await account.query<Account>('current-account')
    await colleague.logIn(email!, usualPassword)
  })
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. ferry - day', 'Enter', 'The band plays.')
  await settled(ida)
  const draftId = ida.url().split('/').at(-1)!
  await colleague.connect()
  const file = async (revisionColor: string) => {
    const { document, versionId } = await colleague.query<Draft>('drafts', draftId)
    const paragraphs = [newParagraph('action', { content: { text: `${revisionColor} gulls.` } })]
    await colleague.send('apply-ops', {
      topic: ['drafts', draftId],
      baseId: versionId,
      ops: [['insert-paragraphs-after', { after: document.order.at(-1)!, paragraphs }]],
    })
    const revision = { description: revisionColor, revisionColor, markChanges: true }
    await colleague.request('save-snapshot', { draftId, ...revision })
  }
  const inWork = ida.getByTitle('Revision that is being written')
  await file('white')
  await expect(inWork).toHaveText('Blue')
  await ida.context().setOffline(true)
  await expect(ida.locator('#connection-status[aria-label="Saved and synced."]')).toHaveCount(0)
  await file('blue')
  await ida.context().setOffline(false)
  await expect(inWork).toHaveText('Pink')

  // The same for a colour that somebody files while it is offered here.
  await line(ida, 'The band').click()
  await keys(ida, 'End', ' Twice.')
  await ida.keyboard.press('ControlOrMeta+Shift+KeyS')
  const choice = ida.getByRole('dialog')
  await choice.getByRole('checkbox', { name: 'Advance Revision color' }).click()
  await expect(choice.getByText('Pink')).toBeVisible()
  await file('pink')
  await expect(inWork).toHaveText('Yellow')
  await choice.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(ida.getByText('Somebody else has filed Pink.')).toBeVisible()
  await choice.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(inWork).toHaveText('Green')
})
