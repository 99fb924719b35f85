import { emptyRichText, joinRichTexts, type Paragraph, paragraphPlainText, type RichText } from '#domain/document'
import type { CitationStyle } from './citations'

type Part = RichText | string | undefined | false

/** Parts in a row; a sign that one ends with isn't doubled by what joins it to the next. */
function joined(parts: readonly Part[], separator: string): RichText {
  const texts = parts.flatMap((part) => {
    const text = typeof part === 'string' ? { text: part.trim() } : part
    return text ? (text.text ? [text] : []) : []
  })
  return texts.reduce<RichText>((all, text, index) => {
    if (index === 0) return text
    const repeated = all.text.endsWith(separator[0]!) ? separator.slice(1) : separator
    return joinRichTexts(repeated, [all, text])
  }, emptyRichText)
}

interface CitationOptions {
  style?: CitationStyle
  prefix?: string
  suffix?: string
}

/** A source as a reference has it: who wrote it, when, its title and where it can be had. */
export function citation(source: Paragraph, { style, prefix = '', suffix = '' }: CitationOptions = {}): RichText {
  const { authors = [], year = '', publisher, url } = source.source ?? {}
  const name = paragraphPlainText(source, 'title').trim()
  const title: RichText | undefined = name
    ? { text: name, ranges: [{ start: 0, end: name.length, attrs: { i: true } }] }
    : undefined
  const people = authors.join(', ')
  const address = url !== name && url
  const inBrackets = year && `(${year})`
  const body =
    style === 'chicago'
      ? joined([people, title, joined([publisher, year], ', '), address], '. ')
      : style === 'mla'
        ? joined([people, title, joined([publisher, year, address], ', ')], '. ')
        : joined([joined([people, inBrackets], ' '), title, publisher, address], '. ')
  return joinRichTexts('', [{ text: prefix }, body, { text: suffix && `, ${suffix}` }])
}
