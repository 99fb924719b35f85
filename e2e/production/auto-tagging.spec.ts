/*
 * Runs auto-tagging against a model whose answers are written in the test, so the test decides
 * when a scene is answered. A script of three scenes is opened in breakdown mode; one browser
 * starts the run, and a second one of the same writer follows the progress and stops it. The run
 * is then undone, and the text must be what it was at the start.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer } from '#protocol'
import { finish, speak } from '#server/testing/model-server'
import { elsewhere, paragraphs, signUp } from '../people'
import { withModel } from '../tools/own-model'

const own = withModel()

const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['action', 'A red car stops. Ines leaves it.'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['action', 'The red car burns. A dog barks.'],
  ['scene', 'INT. NET LOFT - DAY'],
  ['action', 'Nothing but nets.'],
] as const

async function breakDown(browser: Browser): Promise<Page> {
  // signUp awaits its callback before it returns, so draftId is filled by the time the address is
  // built from it.
  let draftId = ''
  const page = await signUp(browser, own.server.url, 'ada', async (account) => {
    const document = newDocument(
      'velmorapro',
      lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
    )
    const script = await account.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
    draftId = script.draftId
    await account.request('create-project', { id: newId(), name: 'Estuary', scriptId: script.scriptId })
  })
  await page.goto(`/drafts/${draftId}?mode=breakdown`)
  await page.getByRole('toolbar', { name: 'Breakdown categories' }).waitFor()
  return page
}

test('the assistant tags a script scene by scene, and all of that can go again', async ({ browser }) => {
  const page = await breakDown(browser)
  let goOn = () => {}
  own.model.answer = ({ messages }) => {
    const text = messages.at(-1)!.content
    if (text.includes('TOLL')) return 'Vehicles: red car\nCast: Ines'
    // Held until the test calls goOn. A later request puts its own resolve there, so one call lets
    // one scene through: SEABED is answered while the nets scene stays open, which leaves a run to
    // stop.
    return async (response) => {
      await new Promise<void>((resolve) => {
        goOn = resolve
      })
      await speak(response, text.includes('SEABED') ? 'Vehicles: red car\nAnimals: dog' : 'Props: nets')
      finish(response)
    }
  }
  await page.getByRole('button', { name: 'Have AI tag the whole script' }).click()
  const progress = page.getByText('Auto-tagging: 1 of 3 scenes completed')
  await expect(progress).toBeVisible()
  const marks = paragraphs(page).locator('[class*=highlight-]')
  await expect(marks).toHaveText(['red car', 'Ines'])

  const other = await elsewhere(browser, page)
  await expect(other.getByText('Auto-tagging: 1 of 3 scenes completed')).toBeVisible()
  goOn()
  await expect(marks).toHaveText(['red car', 'Ines', 'red car', 'dog'])
  await other.getByRole('button', { name: 'Stop' }).click()
  await expect(page.getByText('This was stopped.')).toBeVisible()

  await page.reload()
  await page.getByRole('button', { name: 'Undo' }).last().click()
  // One undo has to take back the four marks of both answered scenes.
  await expect(marks).toHaveCount(0)
  await expect(paragraphs(page)).toHaveText(lines.map(([, text]) => text))
})
