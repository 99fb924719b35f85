import { type Document, ownWords } from '#domain/document'
import { markdownInlineToRichText } from './inline-marks'
import { contentToMarkdown } from './inline-writer'

/** Lines of a first page that look alike. */
export interface TitleText {
  text: string
  bold?: boolean
  italic?: boolean
  underline?: boolean
}

/** What a script's first page says, from top to bottom. */
const titleKeys = {
  title: 'Title',
  subtitle: 'Subtitle',
  credit: 'Credit',
  author: 'Author',
  source: 'Source',
  contactLeft: 'Notes',
  contact: 'Contact',
} as const

type TitleField = keyof typeof titleKeys

export type TitleBlock = Partial<Record<TitleField, TitleText>>

const fields = Object.keys(titleKeys) as TitleField[]

/** What a script is called and whose it is, and what its draft says about its first page. */
export interface FirstPage {
  title?: string
  subtitle?: string
  writtenBy?: string
  settings?:
    | {
        writtenBy?: string
        titleBold?: boolean
        titleUnderline?: boolean
        subtitleBold?: boolean
        subtitleUnderline?: boolean
        extraInfo?: TitleText
        contactLeft?: TitleText
        contact?: TitleText
      }
    | undefined
  /** In its language the page speaks. */
  document?: Document
}

export const titleBlockOf = ({
  title = '',
  subtitle = '',
  writtenBy = '',
  settings: page = {},
  document,
}: FirstPage): TitleBlock => ({
  title: { text: title, bold: page.titleBold, underline: page.titleUnderline },
  subtitle: { text: subtitle, bold: page.subtitleBold, underline: page.subtitleUnderline },
  ...(writtenBy.trim() && { credit: { text: page.writtenBy ?? ownWords(document).say('Written by') } }),
  author: { text: writtenBy },
  source: page.extraInfo,
  contactLeft: page.contactLeft,
  contact: page.contact,
})

const linesOf = ({ text }: TitleText) => text.split('\n').filter((line) => line.trim())

/** Several lines of one value stand below their key. */
const writeTitleBlock = (block: TitleBlock): string =>
  fields
    .flatMap((field) => {
      const value = block[field] ?? { text: '' }
      const lines = linesOf(value).map((text) => contentToMarkdown({ text: text.trim() }, { format: value }))
      if (lines.length === 0) return []
      return `${titleKeys[field]}:${lines.length === 1 ? ` ${lines[0]}` : lines.map((line) => `\n    ${line}`).join('')}`
    })
    .join('\n')

const entry = /^([\p{L}][\p{L} -]*):(.*)$/u

/** Whoever wrote the file had other words for some; what has no place of its own stands with the notes. */
const fieldOf = (key: string): TitleField =>
  fields.find((field) => titleKeys[field].toLowerCase() === key.toLowerCase().replace(/^authors$/i, 'author')) ??
  'contactLeft'

function readLines(lines: readonly string[]): TitleText {
  const texts = lines.map((line) => markdownInlineToRichText(line))
  const all = (mark: 'b' | 'i' | 'u') =>
    texts.every(({ text, ranges = [] }) =>
      ranges.some(({ start, end, attrs }) => attrs[mark] && start === 0 && end === text.length),
    )
  return {
    text: texts.map(({ text }) => text).join('\n'),
    ...(all('b') && { bold: true }),
    ...(all('i') && { italic: true }),
    ...(all('u') && { underline: true }),
  }
}

function underlinedTitle(lines: readonly string[]): string | undefined {
  const at = lines.findIndex((line) => line.trim())
  return /^={3,}\s*$/.test(lines[at + 1] ?? '') ? lines[at]?.trim() : undefined
}

/**
 * Parts the first page from the script. It ends at a blank line, and names a title or an author: many a text begins
 * with a word and a colon. Prose has its title as the first line of its text, underlined. In Fountain it may stand below
 * blank lines.
 */
export function readTitleBlock(text: string, { isFountain = false } = {}): { block: TitleBlock; body: string } {
  const lines = text.replace(/^\uFEFF/, '').split(/\r\n|[\r\n]/)
  const values: Partial<Record<TitleField, string[]>> = {}
  let field: TitleField | undefined
  let count = isFountain
    ? Math.max(
        0,
        lines.findIndex((line) => line.trim()),
      )
    : 0
  for (const line of lines.slice(count)) {
    const [, key, value = ''] = entry.exec(line) ?? []
    // "FADE IN:" right behind it begins the script.
    if (key && key === key.toUpperCase() && !value.trim()) break
    if (key) field = fieldOf(key)
    else if (!field || !/^\s+\S/.test(line)) break
    const words = (key ? value : line).trim()
    if (words) (values[field!] ??= []).push(words)
    count += 1
  }
  if (!values.title && !values.author) {
    const title = underlinedTitle(lines.slice(0, 20))
    return { block: title === undefined ? {} : { title: readLines([title]) }, body: text }
  }
  return {
    block: Object.fromEntries(Object.entries(values).map(([name, value]) => [name, readLines(value)])),
    body: lines.slice(count).join('\n'),
  }
}

/** A script behind lines of "Key: value", as Fountain has them; it never begins with words that would be taken for some. */
export function withTitleBlock(block: TitleBlock, body: string, { isFountain = false } = {}): string {
  const written = writeTitleBlock(block)
  if (written) return `${written}\n\n${body}`
  if (readTitleBlock(body, { isFountain }).body === body) return body
  // "!" says that a line is nothing but what happens.
  return (isFountain ? '!' : '\n') + body
}
