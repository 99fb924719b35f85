/*
 * Builds documents of filler text with footnotes at chosen places, paginates them and checks on
 * which pages the lines of the notes end up. The first two tests pin simple cases; the last one
 * makes up to eight texts at random and adds up the height of text and notes page by page. That
 * sum must stay within the page, and the parts of a note must join without gap or repeat.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document, type Paragraph } from '#domain/document'
import { placeNotes } from './page-notes'
import { paginate } from './paginate'

/** So many lines of measured text. */
const filled = (lines: number) => Array(lines).fill('m'.repeat(35)).join(' ')

interface Text {
  lines: number
  /** Lines of its footnotes, whose numbers stand at these places of the text, from 0 to 1. */
  notes?: { lines: number; place: number }[]
}

function prose(texts: readonly Text[]): Document {
  const notes: Paragraph[] = []
  const paragraphs = texts.map(({ lines, notes: own = [] }, index): Paragraph => {
    const text = filled(lines)
    const places = own.map(({ place }) => Math.round(place * text.length)).sort((a, b) => a - b)
    const ranges = places.map((place, number) => {
      const id = `note ${notes.length}`
      notes.push({ id, kind: 'footnote', content: { text: filled(own[number]!.lines) } })
      // Each star put in before shifts the text by one character, so places 10 and 40 become the
      // ranges 10 to 11 and 41 to 42.
      const start = place + number
      return { start, end: start + 1, attrs: { footnote: id } }
    })
    // Goes from the last place to the first, so that a star put in doesn't move the places still
    // to come.
    const marked = places.reduceRight((now, place) => `${now.slice(0, place)}*${now.slice(place)}`, text)
    return { id: `text ${index}`, kind: 'general', content: { text: marked, ranges } }
  })
  return {
    order: paragraphs.map(({ id }) => id),
    footnotes: notes.map(({ id }) => id),
    paragraphs: Object.fromEntries([...paragraphs, ...notes].map((paragraph) => [paragraph.id, paragraph])),
  }
}

const pagesOf = (document: Document) => paginate(document, buildDocumentFormat('quorvel', document))

const places = (document: Document) =>
  Object.values(pagesOf(document).pageNotes).flatMap((notes) =>
    notes.map(({ id, page, from, to }) => [id, page, from, to]),
  )

test('a footnote stands on the page that has its number', () => {
  const document = prose([
    { lines: 20, notes: [{ lines: 2, place: 0.1 }] },
    { lines: 30, notes: [{ lines: 1, place: 1 }] },
  ])
  expect(places(document)).toEqual([
    ['note 0', 0, 0, 2],
    ['note 1', 1, 0, 1],
  ])
})

test('what of a long one has no room goes on on the next page', () => {
  const [first, ...others] = places(prose([{ lines: 30, notes: [{ lines: 60, place: 0 }] }]))
  expect(first).toEqual(['note 0', 0, 0, expect.any(Number)])
  expect(others.map(([, page]) => page)).toEqual([1, 2])
  expect(others.at(-1)!.at(-1)).toBe(60)
})

test('whatever is written, text and notes fill no page beyond its foot, and every line of a note stands once', () => {
  const note = fc.record({ lines: fc.integer({ min: 1, max: 60 }), place: fc.double({ min: 0, max: 1, noNaN: true }) })
  const text = fc.record({ lines: fc.integer({ min: 1, max: 60 }), notes: fc.array(note, { maxLength: 3 }) })
  fc.assert(
    fc.property(fc.array(text, { minLength: 1, maxLength: 8 }), (texts) => {
      const document = prose(texts)
      const format = buildDocumentFormat('quorvel', document)
      const { paragraphs, pageNotes } = pagesOf(document)
      const height = new Map<number, number>()
      const add = (page: number, lines: number) => height.set(page, (height.get(page) ?? 0) + lines)
      for (const id of document.order) {
        const { lines, page, pages, pageBreaks = [] } = paragraphs.get(id)!
        const ends = [...pageBreaks.filter(({ line }) => line > 0).map(({ line }) => line), lines.length]
        const { spaceBefore = 0, lineHeight = 1 } = format.elements.general!
        // Space before a paragraph counts only where the page already holds something; at the top
        // of a page it takes no room.
        if (height.has(page)) add(page, spaceBefore)
        for (const [index, end] of ends.entries()) add(pages[index]!, (end - (ends[index - 1] ?? 0)) * lineHeight)
      }
      const shown = new Map<string, number>()
      const whole = new Map<string, number>()
      for (const [page, notes] of Object.entries(pageNotes)) {
        add(Number(page), placeNotes(notes).height)
        for (const { id, lines, from, to } of notes) {
          // Integer keys come out in ascending order, so the parts of a note arrive page by page,
          // and each must begin where the one before ended.
          expect(from).toBe(shown.get(id) ?? 0)
          shown.set(id, to)
          whole.set(id, lines.length)
        }
      }
      expect([...shown.keys()].sort()).toEqual(document.footnotes?.toSorted())
      expect(shown).toEqual(whole)
      for (const lines of height.values()) expect(lines).toBeLessThanOrEqual(format.page.lines + 1e-6)
    }),
    { numRuns: 150, seed: 1 },
  )
})
