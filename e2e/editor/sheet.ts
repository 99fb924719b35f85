import { expect, type Page } from '@playwright/test'
import type { Id } from '#domain/ids'
import { event } from '#page/core/types'
import { send } from '../send'

/** The bare sheet with a script of so many pages; without pages an empty one. */
export async function openSheet(page: Page, pages = 0, more = ''): Promise<void> {
  await page.goto(`/sheet?pages=${pages}${more}`)
  await page.locator('.paragraph').first().waitFor()
}

const texts = ['Int. Hall', 'Rain falls.', 'Ines', 'It is late.', 'She waits.']
const kinds = ['scene', 'action', 'character', 'dialogue', 'action']

/** A short scene that stands on the sheet from the start. */
export const scene = texts.map((text, index) => ({
  id: `00000000-0000-4000-8000-00000000000${index}`,
  kind: kinds[index]!,
  content: { text },
}))

export const sceneAsWritten = scene.map(({ kind, content }) => `${kind}: ${content.text}`)

export async function openScene(page: Page, more = ''): Promise<void> {
  await openSheet(page, 0, more)
  const [empty] = await orderOf(page)
  await send(
    page,
    event('insert-paragraphs-after', { paragraphs: scene, noFocus: true }),
    event('delete-paragraph', { paragraphId: empty! }),
  )
  await expect(page.locator('.paragraph')).toHaveCount(scene.length)
}

/** Each paragraph as "kind: text". */
export const written = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const { document } = window.system.db
    return (document?.order ?? []).map((id) => {
      const paragraph = document?.paragraphs[id]
      return `${paragraph?.kind}: ${paragraph?.content?.text}`
    })
  })

export const paragraphText = (page: Page, id: Id) => page.locator(`[id="p${id}-text"] .field-text`)

export const orderOf = (page: Page): Promise<readonly Id[]> =>
  page.evaluate(() => window.system.db.document?.order ?? [])

/** Where the caret is: the paragraph's place in the script and the offset in its text. */
export const caret = (page: Page): Promise<[number, number | 'end']> =>
  page.evaluate(() => {
    const { document, ui } = window.system.db
    const focus = ui.focusState
    return [document?.order.indexOf(focus?.paragraphId ?? '') ?? -1, focus?.offset ?? -1]
  })

/** The lines of a text as the browser has drawn them. */
export const drawnLines = (page: Page, id: Id): Promise<string[]> =>
  paragraphText(page, id).evaluate((root) => {
    const lines: string[] = []
    let last = Number.NaN
    const range = document.createRange()
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
    for (let node = texts.nextNode(); node; node = texts.nextNode()) {
      if (node.parentElement?.closest('.no-sel')) continue
      for (let index = 0; index < (node.nodeValue ?? '').length; index++) {
        range.setStart(node, index)
        range.setEnd(node, index + 1)
        const { top } = range.getBoundingClientRect()
        if (Number.isNaN(last) || top > last + 4) {
          lines.push('')
          last = top
        }
        lines.push((lines.pop() ?? '') + node.nodeValue?.[index])
      }
    }
    return lines
  })
