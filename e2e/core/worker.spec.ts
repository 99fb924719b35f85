import { expect, type Page, test, type Worker } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'

/** The length of the worker's own copy of the script, as the worker itself has it. */
async function textLength(page: Page): Promise<number | undefined> {
  const worker = page.workers().find((each) => each.url().includes('analyzer'))
  const answer = await worker?.evaluate(
    () =>
      new Promise<string>((resolve) => {
        const scope = self as unknown as { postMessage: (text: string) => void; onmessage?: (event: object) => void }
        // It has only begun to load.
        if (!scope.onmessage) return resolve('')
        const { postMessage } = scope
        const end = (text: string) => {
          clearTimeout(silence)
          scope.postMessage = postMessage
          resolve(text)
        }
        // Without a script it has nothing to say.
        const silence = setTimeout(() => end(''), 1_000)
        scope.postMessage = (text) => {
          postMessage.call(scope, text)
          if (text.includes('textLength')) end(text)
        }
        scope.onmessage({ data: '["analyzer.layout/run",["^ "]]' })
      }),
  )
  const length = /"textLength",(\d+)/.exec(answer ?? '')?.[1]
  return length === undefined ? undefined : Number(length)
}

test('the worker beside the page has the script as it is written', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  expect(page.workers()).toEqual([])
  await newScript(page, 'Slack Water')
  await paragraphs(page).first().click()
  await page.keyboard.type('The tide turns.')
  await expect.poll(() => textLength(page)).toBe(15)
  await page.keyboard.press('Enter')
  await page.keyboard.type('Nobody looks.')
  await expect(paragraphs(page)).toHaveCount(2)
  await expect.poll(() => textLength(page)).toBe(28)
  await page.keyboard.press('ControlOrMeta+z')
  await expect.poll(() => textLength(page)).not.toBe(28)
})

test('a worker that dies before it has begun comes back once, and the script with it', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  const started: Worker[] = []
  page.on('worker', (worker) => started.push(worker))
  let refused = 0
  await page.context().route(/analyzer/, (route) => {
    if (route.request().resourceType() === 'document' || refused > 0) return route.continue()
    refused++
    return route.abort()
  })
  await newScript(page, 'Night Ferry')
  await paragraphs(page).first().click()
  await page.keyboard.type('Every letter.')
  await expect.poll(() => textLength(page)).toBe(13)
  expect(refused).toBe(1)
})
