/*
 * Opens the reports of a script of 120 pages beside a colleague who writes in it, and compares the
 * tables on screen with the exported CSV files. Ida reads and exports while Sam types, so each
 * expectation on one page proves that an edit from the other has arrived. The gender chosen by Ida
 * at the end feeds the statistics that Sam filters.
 */
import { readFileSync } from 'node:fs'
import { expect, type Page, test } from '@playwright/test'
import { sampleScript } from '#domain/document/sample-script'
import type { CreateScriptAnswer } from '#protocol'
import { invited, paragraphs, signUp } from '../people'

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const reports = (page: Page) => page.getByRole('button', { name: 'Reports', exact: true })

/**
 * Takes the cells as they are at this moment, without waiting, so the table has to be up to date
 * already.
 */
const shownCells = (page: Page) =>
  page
    .locator('tbody tr')
    .evaluateAll((rows) => rows.map((row) => Array.from(row.children, (cell) => cell.textContent)))

/**
 * Saves the report that is open in the dialog and returns its file name and its rows without the
 * header. The small parser knows fields in quotes, but no quotes or line breaks inside them.
 */
async function exportedCells(page: Page): Promise<{ name: string; cells: string[][] }> {
  const arrives = page.waitForEvent('download')
  await page.getByRole('dialog').getByRole('button', { name: 'Export' }).click()
  const file = await arrives
  const lines = readFileSync(await file.path(), 'utf8')
    .trimEnd()
    .split('\r\n')
  const fields = (line: string) =>
    Array.from(line.matchAll(/(?:^|,)(?:"([^"]*)"|([^,]*))/g), ([, a, b]) => a ?? b ?? '')
  return { name: file.suggestedFilename(), cells: lines.slice(1).map(fields) }
}

test('reports of a long script follow what a colleague writes, and leave as tables', async ({ browser, baseURL }) => {
  // Triples the time limit of this test.
  test.slow()
  const document = sampleScript({ pages: 120, seed: 1 })
  let address = ''
  const ida = await signUp(browser, baseURL!, 'ida', async (account) => {
    const asked = { edition: 'velmorapro', meta: { title: 'Slack Water' }, document }
    address = `/drafts/${(await account.post<CreateScriptAnswer>('/scripts', asked)).draftId}`
  })
  await ida.goto(address)
  await paragraphs(ida).first().waitFor()
  const sam = await invited(browser, baseURL!, ida)

  await paragraphs(ida).nth(1).click()
  await ida.keyboard.press('End')
  await reports(ida).click()
  await expect(tab(ida, 'Cast report')).toHaveAttribute('aria-selected', 'true')
  const zoe = ida.getByRole('row', { name: /^ZOE/ })
  // Zoe must be absent first, so that her row can only come from what Sam types.
  await expect(zoe).toHaveCount(0)
  await paragraphs(sam).nth(1).click()
  for (const key of ['End', 'Enter', 'Tab']) await sam.keyboard.press(key)
  await sam.keyboard.type('Zoe')
  await sam.keyboard.press('Enter')
  await sam.keyboard.type('I was never here.')
  // A line of four words, in one scene.
  await expect(zoe).toHaveText('ZOE1411')

  const cast = await exportedCells(ida)
  expect(cast.name).toBe('Slack_Water-Cast_report.csv')
  expect(cast.cells).toEqual(
    (await shownCells(ida)).map((row) => row.map((cell) => cell?.replace(/(\d),(\d)/, '$1$2'))),
  )
  await tab(ida, 'Scenes report').click()
  const scenes = await exportedCells(ida)
  expect(scenes.cells[0]).toEqual([
    '1',
    'INT. POLICE STATION - CORRIDOR - DAY',
    '1 ⅛',
    'Police Station',
    'JONAS, PILAR, ZOE',
  ])
  expect(scenes.cells).toHaveLength(await ida.locator('tbody tr').count())

  // Whoever closes them goes on writing.
  await ida.keyboard.press('Escape')
  await expect(tab(ida, 'Cast report')).toBeHidden()
  // The caret must still be where End left it before the reports were opened, which puts the word
  // at the end of that paragraph for Sam, too.
  await ida.keyboard.type(' Gulls.')
  await expect(paragraphs(sam).nth(1)).toContainText(/ Gulls\.$/)

  await ida.reload()
  await reports(ida).click()
  await tab(ida, 'Characters').click()
  await ida.getByText('MARA', { exact: true }).last().hover()
  await ida.getByLabel('Gender of MARA').click()
  await ida.getByRole('option', { name: 'female', exact: true }).click()
  await reports(sam).click()
  await tab(sam, 'Characters').click()
  await expect(sam.getByLabel('Gender of MARA')).toHaveText('female')
  const female = sam.getByRole('region', { name: 'Gender' }).getByRole('listitem').first()
  await expect(female).toContainText('12 %')
  await sam.getByRole('checkbox', { name: 'unspecified' }).click()
  // Mara is the one character with a gender, so without the unspecified ones her share is the
  // whole.
  await expect(female).toContainText('100 %')
})
