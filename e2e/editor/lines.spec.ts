/*
 * Compares the line ends that the browser draws with those that the page's own layout analysis
 * reports, and checks by geometry that a footnote adds no height and that wrapped lines share an
 * edge. Paragraphs come in through events and carry ids made here, so a test can address them
 * again. The measurements are taken once and not retried, which is why waits for a visible,
 * attached or focused element stand before them.
 */
import { expect, test } from '@playwright/test'
import type { Paragraph } from '#domain/document'
import { event } from '#page/core/types'
import { send } from '../send'
import { drawnLines, openScene, openSheet, orderOf, paragraphText } from './sheet'

const pieces = [
  ...['the', 'a', 'harbour', 'Ines', 'lighthouse', 'never-ending', 'six-oh-four', 'tide', 'I', 'well-', '(beat)'],
  ...[
    'mother-in-law',
    'wait...',
    'No!',
    'Why?',
    "don't",
    '“Quiet,”',
    'INT./EXT.',
    'and/or',
    '3-4',
    'A-1',
    '--',
    'so--',
  ],
  ...[
    '—',
    'stop—go',
    '🌊',
    '🌊🌊',
    'café',
    'naïve',
    '50%',
    '$20',
    'a,b',
    'x(y)',
    '[sic]',
    '…and',
    'https://a.org/b-c?d=e',
  ],
]
const kinds = ['action', 'dialogue', 'parens', 'character', 'transition', 'shot']

/** Lines with room for a blank and one of the hyphens behind it, or for one of those that end a word. */
const dashes = ['wor -- and', 'wor- -', 'wo-- and', 'w--- and', 'wor --- -- and'].map((text, index) => ({
  id: `00000000-0000-4000-8000-00000000001${index}`,
  kind: 'action',
  content: { text: `${'word '.repeat(11)}${text}` },
}))

/** The same texts for the same seed. */
function randomParagraphs(seed: number, count: number): Paragraph[] {
  // A linear congruential generator. With seed 1 the first state is 1103527590, about 0.514 of the
  // modulus, so next(6) gives 3 and the first kind is 'character'. A call more or less shifts
  // every later choice.
  let state = seed
  const next = (below: number) => {
    state = (state * 1103515245 + 12345) % 2147483648
    return Math.floor((state / 2147483648) * below)
  }
  // Seed 1 numbers its ids from 1000 and seed 2 from 2000, clear of the ids 10 to 14 in dashes.
  // About one piece in twelve is followed by two blanks instead of one.
  return Array.from({ length: count }, (_, index) => ({
    id: `00000000-0000-4000-8000-${String(seed * 1000 + index).padStart(12, '0')}`,
    kind: kinds[next(kinds.length)]!,
    content: {
      text: Array.from(
        { length: 1 + next(30) },
        () => pieces[next(pieces.length)]! + ' '.repeat(next(12) ? 1 : 2),
      ).join(''),
    },
  }))
}

test('lines end on screen where the layout ends them, with and without a caret in them', async ({ page }) => {
  for (const seed of [1, 2]) {
    await openSheet(page)
    const paragraphs = [...dashes, ...randomParagraphs(seed, 40)]
    await send(page, event('insert-paragraphs-after', { paragraphs, noFocus: true }))
    // The caret's line keeps its place in the window while all this comes in above it.
    await expect(page.locator('.paragraph').last()).toBeVisible()
    await send(page, event('focus-paragraph', { paragraphId: paragraphs[0]!.id }))
    await paragraphText(page, paragraphs[0]!.id).waitFor()
    for (const { id, kind, content } of paragraphs) {
      // A paragraph that isn't drawn at this moment is skipped, not waited for.
      if ((await paragraphText(page, id).count()) === 0) continue
      // Read before the caret comes in and used for both comparisons, so the caret may not change
      // the breaks either.
      const expected = await page.evaluate((of) => window.system.read('paragraph-analysis', of)?.lines, id)
      const what = `seed ${seed}, ${kind}: ${content?.text}`
      expect(await drawnLines(page, id), what).toEqual(expected)
      await send(page, event('focus-paragraph', { paragraphId: id, offset: 0 }))
      // drawnLines measures once, so the text must have become the focused field first.
      await expect(paragraphText(page, id)).toBeFocused()
      expect(await drawnLines(page, id), `${what} (with the caret)`).toEqual(expected)
    }
  }
})

test('a footnote that ends a paragraph takes no line of its own, with the caret there or without', async ({ page }) => {
  await openScene(page)
  const [, rain] = await orderOf(page)
  const text = paragraphText(page, rain!)
  const height = async () => (await text.boundingBox())!.height
  const before = await height()
  // "Rain falls." has 11 characters, so position 11 puts the mark at its very end.
  const textOps = [{ pos: 11, insert: '*', attrs: { footnote: rain! } }]
  await send(page, event('change-content', { id: rain!, textOps }))
  await expect(text.locator('.footnote')).toBeAttached()
  expect(await height()).toBe(before)
  await text.click()
  await expect(text).toBeFocused()
  expect(await height()).toBe(before)
})

test('lines keep to the edge to which their paragraph keeps, whatever they end or begin with', async ({ page }) => {
  const long = 'Rain — over the bay — and '.repeat(8)
  const texts = [
    { content: { text: `${long}fog.` }, format: { align: 'right' } },
    { content: { text: `${'word '.repeat(12)}مرحبا ${long}` } },
  ] as const
  const paragraphs = texts.map((own, index) => ({
    ...own,
    id: `00000000-0000-4000-8000-00000000002${index}`,
    kind: 'action',
  }))
  await openSheet(page)
  await send(page, event('insert-paragraphs-after', { paragraphs, noFocus: true }))
  const ends = (id: string) =>
    paragraphText(page, id).evaluate((root) => {
      const range = document.createRange()
      range.selectNodeContents(root)
      const boxes = [...range.getClientRects()].filter(({ width }) => width > 0)
      const lines = new Map<number, { left: number; right: number }>()
      for (const { top, left, right } of boxes) {
        // Pieces of one line can differ a little in height, so tops are grouped in steps of 8
        // pixels: 97 and 99 both fall in row 12, 114 in row 14.
        const row = Math.round(top / 8)
        const line = lines.get(row) ?? { left, right }
        lines.set(row, { left: Math.min(line.left, left), right: Math.max(line.right, right) })
      }
      return [...lines.values()].map((line) => ({ left: Math.round(line.left), right: Math.round(line.right) }))
    })
  // The first text is aligned right and is checked at its right edge, the second at its left.
  for (const [index, side] of (['right', 'left'] as const).entries()) {
    const edges = (await ends(paragraphs[index]!.id)).map((line) => line[side])
    // More than three lines prove that the text did wrap; a single line would share its edge with
    // itself.
    expect(edges.length).toBeGreaterThan(3)
    expect(new Set(edges).size, `${side}: ${edges}`).toBe(1)
  }
})
