import { test as base, type Locator, type Page } from '@playwright/test'
import { paragraphs, signUp } from '../people'

/** A writer's new, empty document, on a server that is set up for prose. */
export const test = base.extend<{ document: Page }>({
  document: async ({ browser, baseURL }, use) => {
    const page = await signUp(browser, baseURL!)
    await page.getByRole('button', { name: 'Start a new document' }).click()
    await page.waitForURL('**/drafts/**')
    await paragraphs(page).first().waitFor()
    await use(page)
    await page.context().close()
  },
})

/** Types lines, each ended by Enter. */
export async function typeLines({ keyboard }: Page, ...lines: string[]): Promise<void> {
  for (const line of lines) {
    await keyboard.type(line)
    await keyboard.press('Enter')
  }
}

export const ofKind = (page: Page, kind: string): Locator => page.locator(`.kind-${kind} .paragraph-text`)
