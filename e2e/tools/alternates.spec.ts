/*
 * Keeps several wordings of one paragraph and gets them back, as alternates that trade places with
 * the line or as entries of its history. Both are reached through the paragraph's menu and shown
 * in the same panel beside the text. The first test also lets two windows work on one line at
 * once. The second builds a long past with two connected clients before any page opens, since
 * typing it would take far too long.
 */
import { expect, test } from '@playwright/test'
import type { ParagraphOp } from '#domain/operations'
import type { Draft, Topic } from '#protocol'
import { TestClient } from '#server/testing/client'
import { invite } from '#server/testing/people'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'
import { chooseInMenu, scene, typeScene } from './writing-tools'

test('a line is kept in two wordings, and both come back', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  const line = paragraphs(page).nth(1)
  await chooseInMenu(page, 1, 'Alts', 'Save as Alt')
  await line.click()
  await page.keyboard.press('End')
  await page.keyboard.type(' No clock.')
  // The key swaps the line with the saved wording: the first press brings back the old text, the
  // second the longer one.
  await page.keyboard.press('Alt+Shift+KeyA')
  await expect(line).toHaveText(scene[1])
  await page.keyboard.press('Alt+Shift+KeyA')
  await expect(line).toHaveText(`${scene[1]} No clock.`)

  await chooseInMenu(page, 1, 'Alts', 'Show Alts')
  const panel = page.getByRole('region', { name: 'Paragraph' })
  // The panel lists the wording that is not in the document. After the switch below, that is the
  // one ending in "No clock.", as the last check of this test expects.
  await expect(panel.getByRole('article')).toHaveText([scene[1]])
  await panel.getByRole('button', { name: 'Switch into document' }).click()
  await expect(line).toHaveText(scene[1])
  await settled(page)

  // Somebody who writes in the line goes on there with their own sentence.
  const other = await elsewhere(browser, page)
  const theirs = paragraphs(other).nth(1)
  await theirs.click()
  await other.keyboard.press('End')
  const sentence = ' A bell rings, and nobody comes down the stairs to open.'
  // Not awaited here: 56 characters at 60 ms take more than three seconds, and the other window
  // presses the switch key meanwhile. Waiting for "A bell" makes sure that the sentence has begun
  // to arrive.
  const typing = other.keyboard.type(sentence, { delay: 60 })
  await expect(line).toContainText('A bell')
  await line.click()
  await page.keyboard.press('Alt+Shift+KeyA')
  await typing
  for (const text of [line, theirs]) await expect(text).toHaveText(`${scene[1]}${sentence}`)
  await expect(panel.getByRole('article')).toHaveText([`${scene[1]} No clock.`])
})

test('of a paragraph with a long past the latest versions are there at once, and older ones as one scrolls', async ({
  browser,
  baseURL,
}) => {
  let address = ''
  const page = await signUp(browser, baseURL!, 'ida', async (ida) => {
    const tomas = await new TestClient(baseURL!).signUp(`tomas.${Date.now()}@example.org`)
    const { draftId } = await ida.newScript('Slack Water')
    await invite(ida, { draftId }, tomas, 'author')
    const topic: Topic = ['drafts', draftId]
    const { document, versionId } = await ida.query<Draft>('drafts', draftId)
    // Each change names the version it builds on, so the id from one reply goes into the next
    // request, whichever client sends it.
    let baseId = versionId
    for (const client of [ida, tomas]) await client.connect()
    for (let tide = 1; tide <= 150; tide++) {
      // Inserting at position 0 puts the newest first: after three rounds the text begins "Tide 3.
      // Tide 2. Tide 1." The 150 changes and the starting version make the 151 that the panel
      // counts.
      const textOps = [{ pos: 0, insert: `Tide ${tide}. ` }]
      const ops: ParagraphOp[] = [['change-content', { id: document.order[0]!, textOps }]]
      ;({ newBaseId: baseId } = await (tide % 2 ? ida : tomas).send('apply-ops', { topic, baseId, ops }))
    }
    address = `/drafts/${draftId}`
  })
  await page.goto(address)
  await chooseInMenu(page, 0, 'Alts', 'Show History')
  const panel = page.getByRole('region', { name: 'Paragraph' })
  await expect(panel.getByText('151 versions')).toBeVisible()
  const oldest = panel.getByText('Tide 1.', { exact: true })
  // "Tide 1." alone is the text of the first change only, so the exact match finds one old entry,
  // which must not be loaded yet.
  await expect(oldest).toHaveCount(0)
  // The wheel turns whatever lies under the mouse, so the pointer has to be over the list first.
  await panel.getByRole('listitem').first().hover()
  // Older entries come in as one scrolls, so the wheel is turned again until the oldest is in
  // view. The short timeout keeps a failed try brief.
  await expect(async () => {
    await page.mouse.wheel(0, 20_000)
    await expect(oldest).toBeInViewport({ timeout: 300 })
  }).toPass()
  await expect(panel.getByRole('listitem')).toHaveCount(151)
})

test('a deleted wording is found in the history of its paragraph', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await settled(page)
  const line = paragraphs(page).nth(1)
  // Three clicks select the whole paragraph, and the typing replaces it.
  await line.click({ clickCount: 3 })
  await page.keyboard.type('Dark.')
  await settled(page)
  await chooseInMenu(page, 1, 'Alts', 'Show History')
  const past = page.getByRole('region', { name: 'Paragraph' }).getByRole('listitem').filter({ hasText: scene[1] })
  await past.getByRole('button', { name: 'Recover' }).click()
  await expect(line).toHaveText(scene[1])

  // One writes on there, and it knows the last letter each time it opens.
  await page.keyboard.type(' Light.')
  // The words were typed without a click into the line, so recovering must leave the caret at its
  // end. The history is opened without waiting for them to settle.
  await chooseInMenu(page, 1, 'Alts', 'Show History')
  await expect(page.getByRole('region', { name: 'Paragraph' }).getByText('window. Light.')).toBeVisible()
})
