import { linkTarget } from '#domain/document/link-target'
import { richText } from '#domain/document/rich-text'
import type { Attributes, RichText, TextRange } from '#domain/document/types'
import { lookUp } from '#domain/look-up'
import type { NamedFootnotes } from './footnote-reader'

// What marks a span of text: *italic*, **bold**, ***both***, _underlined_, ==highlighted==, ~~struck~~,
// [linked](address) and [text]{.underline} or {.mark}. A backslash takes the meaning from the sign behind it, and `code` has no signs.

const marksOf: Readonly<Record<string, Attributes>> = {
  '*': { i: true },
  '**': { b: true },
  '***': { b: true, i: true },
  _: { u: true },
  '==': { highlight: 'yellow' },
  '~~': { s: true },
}
const marksOfClass: Readonly<Record<string, Attributes>> = { underline: { u: true }, mark: { highlight: 'yellow' } }

interface Piece {
  text: string
  attrs: Attributes
  /** A sign that could begin or end a mark; it stays text where it finds no other of its kind. */
  sign?: true
}

/** Other programs put a backslash in front of any of these, whether it could mean something there or not. */
const sign = '[!-/:-@[\\]-`{-~]'
const escapedSign = new RegExp(`\\\\{1,2}(${sign})`, 'y')
const anySign = new RegExp(sign)
/** Several backslashes that take the meaning from no sign: each stands there twice. */
const backslashes = `(?<!\\\\)\\\\{2,}(?!\\\\|${sign})`
const backslashesHere = new RegExp(backslashes, 'y')
export const backslashesIn = (text: string): RegExpStringIterator<RegExpExecArray> =>
  text.matchAll(new RegExp(backslashes, 'g'))
export const isSign = (character: string): boolean => anySign.test(character)
const signs = /\*+|_+|=+|~+/y
const plain = /[^\\*_=~[\]`]+/y
/** Some typists begin a quotation with such a sign, which has a blank in front and none behind it. */
const inlineCode = '(?<![\\p{L}\\p{N}`\\\\])`(?=\\S)[^`\\n]*(?<=\\S)`(?![\\p{L}\\p{N}`])'
const codeHere = new RegExp(inlineCode, 'uy')
const address = /\(((?:[^()\s]|\([^()\s]*\))+)\)/y
const footnoteSign = /\[\^([^[\]\s]+)\]/y
const className = /\{\.?(?:([\w-]+)|dir="rtl")\}/y

const matchAt = (pattern: RegExp, text: string, index: number) => {
  pattern.lastIndex = index
  return pattern.exec(text)
}

/** Where the bracket that each opening one belongs to closes. */
function closingBrackets(text: string): Map<number, number> {
  const closing = new Map<number, number>()
  const open: number[] = []
  for (let index = 0; index < text.length; index++) {
    const skipped = matchAt(escapedSign, text, index) ?? matchAt(codeHere, text, index)
    if (skipped) index += skipped[0].length - 1
    else if (text[index] === '[') open.push(index)
    else if (text[index] === ']' && open.length) closing.set(open.pop()!, index)
  }
  return closing
}

/** What the brackets that close at an index add to their text, and where it goes on behind them. */
function bracketMarks(text: string, close: number): { attrs: Attributes; resume: number } | undefined {
  const link = matchAt(address, text, close + 1)
  if (link) {
    const address = link[1]!.replace(/\\(?=[()])/g, '')
    return linkTarget(address) ? { attrs: { link: address }, resume: close + 1 + link[0].length } : undefined
  }
  const span = matchAt(className, text, close + 1)
  return span ? { attrs: lookUp(marksOfClass, span[1]) ?? {}, resume: close + 1 + span[0].length } : undefined
}

function cutPieces(text: string, footnotes: NamedFootnotes | undefined): Piece[] {
  const closing = closingBrackets(text)
  const pieces: Piece[] = []
  const brackets: { close: number; resume: number; outside: Attributes }[] = []
  let attrs: Attributes = {}
  let index = 0
  const take = (length: number, piece: Omit<Piece, 'attrs'> & Partial<Piece>) => {
    pieces.push({ attrs, ...piece })
    index += length
  }
  while (index < text.length) {
    const inner = brackets.at(-1)
    const close = closing.get(index)
    const marks = close === undefined ? undefined : bracketMarks(text, close)
    const escaped = matchAt(escapedSign, text, index)
    const sign = matchAt(signs, text, index)?.[0]
    const doubled = matchAt(backslashesHere, text, index)?.[0].length ?? 0
    const code = matchAt(codeHere, text, index)?.[0]
    const [reference = '', name = ''] = (footnotes && matchAt(footnoteSign, text, index)) ?? []
    const footnote = footnotes?.idOf(name)
    if (inner?.close === index) {
      brackets.pop()
      attrs = inner.outside
      index = inner.resume
    } else if (footnote) take(reference.length, { text: '*', attrs: { footnote } })
    else if (marks) {
      brackets.push({ close: close!, resume: marks.resume, outside: attrs })
      attrs = { ...attrs, ...marks.attrs }
      index += 1
    } else if (code) take(code.length, { text: code })
    else if (doubled) take(doubled, { text: '\\'.repeat(Math.ceil(doubled / 2)) })
    else if (escaped) take(escaped[0].length, { text: escaped[1]! })
    else if (sign) take(sign.length, { text: sign, ...(sign in marksOf && { sign: true }) })
    else {
      const run = matchAt(plain, text, index)?.[0] ?? text[index]!
      take(run.length, { text: run })
    }
  }
  return pieces
}

/** Where a text has code, its signs included. */
export const codeIn = (text: string): { start: number; end: number }[] =>
  [...text.matchAll(new RegExp(inlineCode, 'gu'))].map(({ index, 0: code }) => ({
    start: index,
    end: index + code.length,
  }))

const isWordCharacter = (character: string | undefined) => character !== undefined && /[\p{L}\p{N}]/u.test(character)
const isInk = (character: string | undefined) => character !== undefined && /\S/.test(character)

/** Which signs begin and end marks: by piece, the marks that change there. */
function pairSigns(pieces: readonly Piece[]): Map<number, Set<string>> {
  const paired = new Map<number, Set<string>>()
  const opened = new Map<string, number>()
  const after: (string | undefined)[] = []
  let next: string | undefined
  for (let index = pieces.length - 1; index >= 0; index--) {
    after[index] = next
    if (!pieces[index]!.sign) next = pieces[index]!.text[0]
  }
  let before: string | undefined
  pieces.forEach(({ sign, text }, index) => {
    if (!sign) {
      before = text.at(-1)
      return
    }
    // snake_case_names have no underlined middle.
    if (text === '_' && isWordCharacter(before) && isWordCharacter(after[index])) return
    for (const mark of Object.keys(marksOf[text]!)) {
      const start = opened.get(mark)
      if (start !== undefined && isInk(before)) {
        for (const end of [start, index]) paired.set(end, (paired.get(end) ?? new Set()).add(mark))
        opened.delete(mark)
      } else if (start === undefined && isInk(after[index])) opened.set(mark, index)
    }
  })
  return paired
}

/** Reads a line of Fountain or Markdown text; what marks nothing stays as it stands. */
export function markdownInlineToRichText(line: string, footnotes?: NamedFootnotes): RichText {
  if (!/[\\*_=~[]/.test(line)) return { text: line }
  const pieces = cutPieces(line, footnotes)
  const paired = pairSigns(pieces)
  const ranges: TextRange[] = []
  let text = ''
  const marks: Attributes = {}
  pieces.forEach((piece, index) => {
    const changes = paired.get(index)
    const all = marksOf[piece.text]
    let rest = piece.text
    if (changes && all) {
      for (const mark of changes)
        if (mark in marks) delete marks[mark]
        else marks[mark] = all[mark]
      // Of three stars one or two can be left over.
      rest = piece.text === '***' && changes.size === 1 ? (changes.has('b') ? '*' : '**') : ''
    }
    const attrs = piece.attrs.footnote ? piece.attrs : { ...piece.attrs, ...marks }
    if (rest) ranges.push({ start: text.length, end: text.length + rest.length, attrs })
    text += rest
  })
  return richText(text, ranges)
}
