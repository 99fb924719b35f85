import type { Document, ElementFormat } from '#domain/document'
import { papers } from '#domain/layout'
import { lookIn, numberIn, type WordStyles } from './word-styles'

// How the text of a Word file stands. Paragraphs say it themselves, or by their style.

/** Headings, captions and lines of speech say nothing of how the text is set. */
const shortest = 60

const lettersIn = (xml: string) => {
  let letters = 0
  for (const [, text] of xml.matchAll(/<w:t(?: [^<>]*)?>([^<]*)/g)) letters += text!.length
  return letters
}

const twentieths = 20

/** A document is printed on letter paper, unless its file says A4. */
function isOnA4(text: string): boolean {
  const height = numberIn(/<w:pgSz\b[^>]*\bw:h="(\d+)"/, text) ?? 0
  return Math.abs(height / twentieths - papers.a4.height) < 2
}

/** What most paragraphs of the text have in common, as far as a document has it: indented first lines and double spacing. */
function textFormatOf(text: string, styleOf: WordStyles): ElementFormat {
  const looks = text.split('</w:p>').flatMap((paragraph): ReturnType<typeof lookIn>[] => {
    const [own = ''] = /<w:pPr>[\s\S]*?<\/w:pPr>/.exec(paragraph) ?? []
    if (own.includes('<w:numPr>') || lettersIn(paragraph) < shortest) return []
    // Many type a tab where a style could do it.
    const typed = /^(?:(?!<w:t[ >])[\s\S])*<w:tab\/>/.test(paragraph.slice(paragraph.indexOf('</w:pPr>') + 1)) && {
      firstLine: 1,
    }
    return [{ ...styleOf(/<w:pStyle w:val="([^"]*)"/.exec(own)?.[1] ?? ''), ...lookIn(own), ...typed }]
  })
  const isUsual = (test: (look: ReturnType<typeof lookIn>) => boolean) => looks.filter(test).length > looks.length / 2
  return {
    ...(isUsual(({ firstLine = 0 }) => firstLine > 0) && { firstIndent: 0.5 }),
    ...(isUsual(({ line = 0 }) => line >= 440) && { lineHeight: 2 }),
  }
}

/** What a Word file says of its pages and its text, as far as a document says the same. */
export function formatOf(text: string, styleOf: WordStyles): NonNullable<Document['format']> {
  const general = textFormatOf(text, styleOf)
  return {
    ...(isOnA4(text) && { page: { paperSize: 'a4', lines: papers.a4.lines } }),
    ...(Object.keys(general).length > 0 && { elements: { general } }),
  }
}
