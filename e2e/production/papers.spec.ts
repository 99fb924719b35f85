/*
 * Checks the export dialog of a schedule on a film of 12 scenes and 4 days: first what filters do
 * to the preview, then a CSV file, then a PDF compared with its preview. The cast names are
 * replaced before the film is stored, since the table step needs awkward ones. The CSV export
 * closes the dialog, so the last step opens it again.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from '@playwright/test'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { readPdf } from '#print/testing/read-pdf'
import { signUp } from '../people'
import { scheduledFilm } from './beginnings'

test('papers are previewed on their pages while one chooses what goes in', async ({ browser, baseURL }) => {
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'mara', async (account) => {
    const film = sampleSchedule({ scenes: 12, days: 4, resources: 8, boards: 1 })
    const names = ['Élodie, the "Keeper"', '=1+1']
    const paragraphs = Object.fromEntries(
      Object.values(film.paragraphs).map((paragraph) => {
        const isCast = paragraph['tagType'] === 'tag/cast'
        // Category numbers count from 1 and the array from 0, so cast number 1 gets the first
        // name. For paragraphs that are not cast the value is thrown away.
        const content = { text: names[Number(paragraph['categoryNumber']) - 1]! }
        return [paragraph.id, isCast ? { ...paragraph, content } : paragraph]
      }),
    )
    ;({ draftId } = await scheduledFilm(account, { ...film, paragraphs }))
  })
  await page.goto(`/drafts/${draftId}`)
  await page.getByRole('region', { name: 'Strip board' }).waitFor()
  await page.keyboard.press('Control+e')
  const dialog = page.getByRole('dialog', { name: 'Export' })
  const preview = dialog.getByRole('region', { name: 'Preview pages' })
  const kind = (name: string) => dialog.getByRole('button', { name, exact: true }).click()

  await test.step('a filter that leaves nothing can be taken away where the pages would be', async () => {
    await kind('Day Reports')
    await expect(dialog.getByRole('button', { name: '1 / 4' })).toBeVisible()
    const choose = async (button: string, option: string) => {
      await dialog.getByRole('button', { name: button }).click()
      await page.getByRole('option', { name: option }).click()
      await page.keyboard.press('Escape')
      // The list has to be gone before the next choice, or a click could hit an option of the old
      // one.
      await expect(page.getByRole('option')).toHaveCount(0)
    }
    await choose('Days: All days', 'Day 1 of 4')
    // Day 1 is chosen as the range and Day 2 as the filter, so no strip can satisfy both.
    await choose('Filter by Day/Strip', 'Day 2 of 4')
    await expect(preview.getByText('No matches')).toBeVisible()
    await expect(dialog.getByRole('button', { name: 'Export', exact: true })).toBeDisabled()
    await preview.getByRole('button', { name: 'Clear filters' }).click()
    // Clearing takes away the filter but keeps the range, so one page is left and not the four
    // from the start.
    await expect(dialog.getByRole('button', { name: '1 / 1' })).toBeVisible()
  })

  await test.step('a table opens with accents, commas and quotes, and no cell is a formula', async () => {
    await kind('Resources')
    await dialog.getByRole('combobox', { name: 'Format' }).click()
    await page.getByRole('option', { name: 'CSV' }).click()
    // The wait begins before the click, as a download that starts earlier would be missed.
    const download = page.waitForEvent('download')
    await dialog.getByRole('button', { name: 'Export', exact: true }).click()
    const table = await readFile(await (await download).path(), 'utf8')
    // A field with a comma stands in quotes, and quotes inside it are doubled. The apostrophe in
    // the next row keeps a spreadsheet from reading =1+1 as a formula.
    expect(table).toContain('Cast,1,"Élodie, The ""Keeper"""')
    expect(table).toContain("Cast,2,'=1+1")
    await expect(dialog).toBeHidden()
  })

  await test.step('the file has the pages of the preview', async () => {
    await page.keyboard.press('Control+e')
    await kind('Strip Board')
    await expect(preview.getByText('Day 4 of 4').first()).toBeVisible()
    const answer = page.waitForResponse((response) => response.url().endsWith('/export'))
    await dialog.getByRole('button', { name: 'Export', exact: true }).click()
    // The answer is searched as text: the match runs from http to the closing quote, so it holds
    // the bare address of the file.
    const [url] = /http[^"]*exports[^"]*/.exec(await (await answer).text())!
    const [sheet] = await readPdf(new Uint8Array(await (await page.request.get(url)).body()))
    expect(sheet!.text).toContain('Day 4 of 4')
  })
})
