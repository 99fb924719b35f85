import { type Attributes, type RichText, richText, type TextRange } from '#domain/document'

const tags = { b: 'b, strong', i: 'i, em, cite', u: 'u, ins', s: 's, del, strike' } as const

function marksAt({ parentElement }: Node): Attributes {
  const marks = Object.entries(tags).filter(([, tag]) => parentElement?.closest(tag))
  const link = parentElement?.closest('a')?.getAttribute('href')
  return { ...Object.fromEntries(marks.map(([mark]) => [mark, true])), ...(link && { link }) }
}

/** The words of a copied page with their marks; its blanks say nothing of where lines end. */
export function wordsOfPage(page: HTMLElement): RichText {
  let text = ''
  const ranges: TextRange[] = []
  const nodes = page.ownerDocument.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    const start = text.length
    text += (node.nodeValue ?? '').normalize('NFC')
    ranges.push({ start, end: text.length, attrs: marksAt(node) })
  }
  return richText(text, ranges)
}

/** Where each character that can be seen stands. */
const inkOf = (text: string): { ink: string; places: number[] } => {
  const places = Array.from(text.matchAll(/\S/g), ({ index }) => index)
  return { ink: places.map((place) => text[place]).join(''), places }
}

/**
 * Lays the marks of one text on others that have the same words in the same order, however these are broken into lines.
 * What the first doesn't have stays as it is.
 */
export function withMarksOf(marked: RichText, texts: readonly RichText[]): RichText[] {
  // A novel has thousands of them, one behind the other.
  const marks = marked.ranges
  if (!marks) return [...texts]
  const source = inkOf(marked.text)
  let from = 0
  let passed = 0
  return texts.map((content) => {
    const { ink, places } = inkOf(content.text)
    const found = ink ? source.ink.indexOf(ink, from) : -1
    if (found < 0) return content
    from = found + ink.length
    const [first, last] = [source.places[found]!, source.places[from - 1]!]
    while (marks[passed] && marks[passed]!.end <= first) passed += 1
    const near: TextRange[] = []
    for (let index = passed; marks[index] && marks[index]!.start <= last; index++) near.push(marks[index]!)
    let next = 0
    const pass = (end: number) => {
      while (next < places.length && source.places[found + next]! < end) next += 1
      return next
    }
    const ranges = near.flatMap(({ start, end, attrs }): TextRange[] => {
      const [from, to] = [pass(start), pass(end)]
      return from < to ? [{ start: places[from]!, end: places[to - 1]! + 1, attrs }] : []
    })
    return richText(content.text, [...(content.ranges ?? []), ...ranges])
  })
}
