import { strFromU8 } from 'fflate'
import type { Document, ElementFormat } from '#domain/document'
import { papers } from '#domain/layout'

// How the text of a Word file stands. Paragraphs say it themselves, or by their style, or by one that it is based on.

interface Look {
  firstLine?: number
  line?: number
}

const numberIn = (pattern: RegExp, xml: string): number | undefined => {
  const [, number] = pattern.exec(xml) ?? []
  return number === undefined ? undefined : Number(number)
}

function lookIn(xml: string): Look {
  const firstLine = numberIn(/<w:ind\b[^>]*\bw:firstLine="(\d+)"/, xml)
  const line = numberIn(/<w:spacing\b[^>]*\bw:line="(\d+)"/, xml)
  return { ...(firstLine !== undefined && { firstLine }), ...(line !== undefined && { line }) }
}

/** The look of each style; the one of paragraphs that name none stands under an empty name. */
function readStyles(xml: string): (name: string) => Look {
  const styles = new Map<string, { look: Look; basedOn: string | undefined }>()
  for (const [style, attributes] of xml.matchAll(/<w:style\b([^>]*)>[\s\S]*?<\/w:style>/g)) {
    const [, basedOn] = /<w:basedOn w:val="([^"]*)"/.exec(style) ?? []
    const entry = { look: lookIn(style), basedOn }
    styles.set(/\bw:styleId="([^"]*)"/.exec(attributes!)?.[1] ?? '', entry)
    if (/w:type="paragraph"/.test(attributes!) && /\bw:default="(?:1|true)"/.test(attributes!)) styles.set('', entry)
  }
  const usual = lookIn(/<w:pPrDefault>[\s\S]*?<\/w:pPrDefault>/.exec(xml)?.[0] ?? '')
  const known = new Map<string, Look>()
  const lookOf = (name: string): Look => {
    const own = styles.get(name)
    // Until its own is known: a damaged file may base styles on each other in a circle.
    if (!known.has(name)) known.set(name, usual)
    else return known.get(name)!
    const look = { ...(own?.basedOn === undefined ? usual : lookOf(own.basedOn)), ...own?.look }
    known.set(name, look)
    return look
  }
  return lookOf
}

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
function textFormatOf(text: string, styles: string): ElementFormat {
  const lookOf = readStyles(styles)
  const looks = text.split('</w:p>').flatMap((paragraph): Look[] => {
    const [own = ''] = /<w:pPr>[\s\S]*?<\/w:pPr>/.exec(paragraph) ?? []
    if (own.includes('<w:numPr>') || lettersIn(paragraph) < shortest) return []
    // Many type a tab where a style could do it.
    const typed = /^(?:(?!<w:t[ >])[\s\S])*<w:tab\/>/.test(paragraph.slice(paragraph.indexOf('</w:pPr>') + 1)) && {
      firstLine: 1,
    }
    return [{ ...lookOf(/<w:pStyle w:val="([^"]*)"/.exec(own)?.[1] ?? ''), ...lookIn(own), ...typed }]
  })
  const isUsual = (test: (look: Look) => boolean) => looks.filter(test).length > looks.length / 2
  return {
    ...(isUsual(({ firstLine = 0 }) => firstLine > 0) && { firstIndent: 0.5 }),
    ...(isUsual(({ line = 0 }) => line >= 440) && { lineHeight: 2 }),
  }
}

/** What a Word file says of its pages and its text, as far as a document says the same. */
export function formatOf(files: Readonly<Record<string, Uint8Array>>): NonNullable<Document['format']> {
  const partOf = (name: string) => (files[name] ? strFromU8(files[name]) : '')
  const text = partOf('word/document.xml')
  const general = textFormatOf(text, partOf('word/styles.xml'))
  return {
    ...(isOnA4(text) && { page: { paperSize: 'a4', lines: papers.a4.lines } }),
    ...(Object.keys(general).length > 0 && { elements: { general } }),
  }
}
