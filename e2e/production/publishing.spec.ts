import { expect, type Page, test } from '@playwright/test'
import { newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer } from '#protocol'
import { paragraphs, signUp } from '../people'

const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['character', 'TOMAS'],
  ['dialogue', 'Forty years.'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['character', 'INES'],
  ['dialogue', 'The tide is early.'],
] as const

async function publish(page: Page, entry: string): Promise<void> {
  await page.getByRole('button', { name: 'Production mode' }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}

test('a script is published to its schedule, and a new version takes the board’s place', async ({
  browser,
  baseURL,
}) => {
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const document = newDocument(
      'velmorapro',
      lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
    )
    const script = await account.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
    draftId = script.draftId
    await account.request('create-project', { id: newId(), name: 'Estuary', scriptId: script.scriptId })
  })
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()

  await publish(page, 'Publish Schedule')
  const dialog = page.getByRole('dialog', { name: 'Publish script version' })
  const name = dialog.getByLabel('Version name')
  await expect(name).toBeFocused()
  await expect(dialog.getByText('Add 4 missing tags')).toBeVisible()
  await name.press('Enter')
  await expect(dialog.getByText('Current snapshot was published to schedule')).toBeVisible()
  await dialog.getByRole('button', { name: 'OK' }).click()

  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.type(' And so are they.')
  await publish(page, 'Update Schedule...')
  await name.fill('Blue pages')
  await dialog.getByRole('button', { name: 'Update schedule board' }).click()
  await expect(dialog.getByRole('alert')).toHaveText(
    'This publish will replace “Main Schedule” with an updated version.',
  )
  await dialog.getByRole('button', { name: 'Publish version' }).click()
  await dialog.getByRole('button', { name: 'Open Schedule' }).click()
  await expect(page.getByText('TOLL HOUSE').first()).toBeVisible()
  await expect(page.getByText('Main Schedule').first()).toBeVisible()
})
