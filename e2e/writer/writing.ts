import type { Page } from '@playwright/test'

/** Words are typed, names of keys pressed. */
export async function keys(page: Page, ...sequence: string[]): Promise<void> {
  for (const item of sequence) {
    if (/^((Shift|Control|Alt)\+)*([A-Z][a-z]+[A-Za-z]*|(?<=\+).)$/.test(item)) await page.keyboard.press(item)
    else await page.keyboard.type(item)
  }
}

/** The drawn paragraphs, each as "kind: text". */
export const script = (page: Page): Promise<string[]> =>
  page.locator('#page-text-area > .paragraph').evaluateAll((paragraphs) =>
    paragraphs.map((paragraph) => {
      const kind = /kind-(\S+)/.exec(paragraph.className)?.[1]
      const texts = [...paragraph.querySelectorAll('.field-text')].map((text) => text.textContent)
      return `${kind}: ${texts.join(' | ')}`
    }),
  )
