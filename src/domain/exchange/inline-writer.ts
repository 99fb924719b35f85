import { linkTarget } from '#domain/document/link-target'
import { mergeMarkRanges } from '#domain/document/rich-text'
import type { Attributes, Document, ElementFormat, RichText, TextRange } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { backslashesIn, codeIn, isSign } from './inline-marks'

export interface InlineContext {
  /** Where the titles of linked paragraphs are. */
  paragraphs?: Document['paragraphs']
  /** Marks of the whole paragraph count as set on all of its text. */
  format?: ElementFormat
  footnoteNumbers?: Readonly<Record<Id, number>>
  /** As headings and cues are shown. */
  capitals?: boolean
  /** Without what only Markdown knows: struck and highlighted words, and those that lead to a note or a beat. */
  isFountain?: boolean
}

const isWordCharacter = (character = '') => /[\p{L}\p{N}]/u.test(character)

/**
 * Tells which characters of a text would be taken for signs when it is read again. `brackets` says that some in it
 * do mean something, `marks` has the signs that do.
 */
function signsIn(text: string, brackets: boolean, marks: string): (index: number) => boolean {
  const tagEnds = new Set<number>()
  for (const { index, 0: tag } of text.matchAll(/<(?!\/?(?:selection|paragraph)\b)[^<>]*>/g))
    tagEnds.add(index).add(index + tag.length - 1)
  return (index) => {
    const [before = '\n', character, after = '\n'] = [text[index - 1], text[index], text[index + 1]]
    if (!character || !isSign(character)) return false
    if (before === '\\' || character === '*' || marks.includes(character)) return true
    if (character === '(' || character === '/' || character === '`') return false
    if (character === '_') return brackets || !isWordCharacter(before) || !isWordCharacter(after)
    if (character === '=' || character === '~') return after === character || before === '\n'
    if (character === '#') return after === '\n' || before === '\n'
    if ((character === '[' && after === '^') || (character === '^' && after === '[')) return true
    if (character === '[' || character === ']') return brackets || after === character || before === character
    if (character === '!') return before === '\n' || brackets
    if (character === '>') return before === '\n' || tagEnds.has(index)
    return character === '<' && (after === '\n' || tagEnds.has(index))
  }
}

/** Code stands as it is, unless a mark begins or ends in it: then its own signs are text. */
function signsBesideCode(text: string, edges: readonly number[], isSignAt: (index: number) => boolean) {
  if (text.indexOf('`') === text.lastIndexOf('`')) return isSignAt
  const whole = codeIn(text).filter(({ start, end }) => !edges.some((edge) => edge > start && edge < end))
  const codeAt = (index: number) => whole.some(({ start, end }) => index >= start && index < end)
  return (index: number) => !codeAt(index) && (text[index] === '`' || isSignAt(index))
}

/** A piece of a text with a backslash before each sign, and two where the text has one of its own there. */
function escapePiece(text: string, start: number, end: number, isSignAt: (index: number) => boolean): string {
  const doubled = [...backslashesIn(text)].map(({ index, 0: { length } }) => [index, index + length] as const)
  const isDoubled = (index: number) => doubled.some(([from, to]) => index >= from && index < to)
  let escaped = ''
  for (let index = start; index < end; index++)
    if (isSignAt(index)) escaped += `${text[index - 1] === '\\' ? '\\\\' : '\\'}${text[index]}`
    else escaped += isDoubled(index) ? '\\\\' : text[index]
  return escaped
}

/** Any text, written so that no character in it means anything, wherever it comes to stand. */
export const escapedText = (text: string): string => escapePiece(text, 0, text.length, (index) => isSign(text[index]!))

const readsAsBrackets = (text: string) => /\][({]/.test(text)

/**
 * A mark's ranges line by line, without blanks at their ends: a sign beside a blank, or behind a backslash, marks
 * nothing.
 */
const inkRanges = ({ text, ranges }: RichText, mark: string): readonly TextRange[] =>
  (mergeMarkRanges(ranges, { keys: [mark] }) ?? []).flatMap((range) =>
    [...text.slice(range.start, range.end).matchAll(/\S(?:.*\S)?/g)].flatMap(({ 0: ink, index }) => {
      const start = range.start + index
      const end = start + ink.length
      return text[start - 1] === '\\' || text[end - 1] === '\\' ? [] : [{ start, end, attrs: range.attrs }]
    }),
  )

const isInsideWord = (text: string, offset: number) =>
  isWordCharacter(text[offset - 1]) && isWordCharacter(text[offset])

const inOneColor = ({ text, ranges = [] }: RichText): RichText => ({
  text,
  ranges: ranges.filter(({ attrs }) => attrs.highlight).map((range) => ({ ...range, attrs: { highlight: 'yellow' } })),
})

interface Mark {
  start: number
  end: number
  open: string
  close: string
}

/** The marks that have signs, in the order in which they open; they close the other way round. */
function marksOf(content: RichText, format: ElementFormat = {}, isFountain = false): Mark[] {
  const { text } = content
  const whole = (mark: keyof Attributes, set: boolean | undefined): RichText =>
    set ? { text, ranges: [{ start: 0, end: text.length, attrs: { [mark]: true } }] } : content
  const marked = (ranges: readonly TextRange[], sign: string) =>
    ranges.map(({ start, end }) => ({ start, end, open: sign, close: sign }))
  // Inside a word an underscore is a letter like any other.
  const underlined = inkRanges(whole('u', format.underline), 'u').map(({ start, end }) =>
    isInsideWord(text, start) || isInsideWord(text, end)
      ? { start, end, open: '[', close: ']{.underline}' }
      : { start, end, open: '_', close: '_' },
  )
  return [
    ...underlined,
    ...marked(inkRanges(whole('i', format.italic), 'i'), '*'),
    ...marked(inkRanges(whole('b', format.bold), 'b'), '**'),
    ...(isFountain ? [] : marked(inkRanges(content, 's'), '~~')),
    ...(isFountain ? [] : marked(inkRanges(inOneColor(content), 'highlight'), '==')),
  ]
}

/** An address that ends where its bracket does. */
const linkAddress = (link: string) =>
  /^(?:[^()\s]|\([^()\s]*\))+$/.test(link)
    ? link
    : link.replace(/[\s()]/g, (character) => `%${character.charCodeAt(0).toString(16).padStart(2, '0')}`)

/** Finds the range that holds a piece of the text, for pieces that are asked for from left to right. */
function holding<T extends { start: number; end: number }>(ranges: readonly T[] = []) {
  let passed = 0
  return (start: number, end: number): T | undefined => {
    while (ranges[passed] && ranges[passed]!.end <= start) passed += 1
    for (let index = passed; ranges[index] && ranges[index]!.start <= start; index++)
      if (ranges[index]!.end >= end) return ranges[index]
    return undefined
  }
}

function marksBy(edge: 'start' | 'end', marks: readonly Mark[]): ReadonlyMap<number, readonly Mark[]> {
  const found = new Map<number, Mark[]>()
  for (const mark of marks) {
    const there = found.get(mark[edge])
    if (there) there.push(mark)
    else found.set(mark[edge], [mark])
  }
  return found
}

/** The Fountain or Markdown form of a text: bold, italic, underlined, links, and what stands for inline objects. */
export function contentToMarkdown(
  content: RichText,
  { paragraphs, format, footnoteNumbers, capitals, isFountain }: InlineContext = {},
): string {
  const { text } = content
  const marks = marksOf(content, format, isFountain)
  const links = inkRanges(content, 'link').flatMap(({ start, end, attrs: { link = '' } }) => {
    const target = linkTarget(link)
    return target ? [{ start, end, address: linkAddress(target) }] : []
  })
  const objects = mergeMarkRanges(content.ranges, {
    keys: ['container-ref', 'paragraph-link', 'footnote', 'upper-case'],
  })
  const brackets = readsAsBrackets(text) || links.length > 0 || marks.some(({ open }) => open === '[')
  const edges = [...marks, ...links, ...(objects ?? [])].flatMap(({ start, end }) => [start, end])
  const isSignAt = signsBesideCode(text, edges, signsIn(text, brackets, marks.map(({ open }) => open).join('')))

  const titleOf = (id: unknown) => (typeof id === 'string' && paragraphs?.[id]?.title?.text) || '?'
  const [objectAt, linkAt] = [holding(objects), holding(links)]
  const pieceText = (start: number, end: number): string => {
    const attrs = objectAt(start, end)?.attrs ?? {}
    const escaped = escapePiece(text, start, end, isSignAt)
    const piece = capitals || attrs['upper-case'] ? escaped.toUpperCase() : escaped
    if (attrs['container-ref']) return titleOf(attrs['container-ref'])
    if (attrs.footnote)
      return footnoteNumbers?.[attrs.footnote] ? `[^${footnoteNumbers[attrs.footnote]}]` : '[footnote]'
    const link = attrs['paragraph-link']
    // Without the title in front of them the words would be read as a note.
    if (link && !isFountain) return `[[${titleOf(link)}|${piece}]]`
    return piece
  }

  const cuts = [...new Set([0, ...edges, text.length])].sort((a, b) => a - b)
  const [opening, closing] = [marksBy('start', marks), marksBy('end', marks.toReversed())]
  let written = ''
  cuts.forEach((start, index) => {
    const signs = [
      ...(closing.get(start) ?? []).map(({ close }) => close),
      ...(opening.get(start) ?? []).map(({ open }) => open),
    ].join('')
    // A slash and a star would begin a part that isn't on the page.
    written = (signs.startsWith('*') ? written.replace(/\/$/, '\\/') : written) + signs
    const end = cuts[index + 1]
    if (end === undefined) return
    const link = linkAt(start, end)?.address
    written += link ? `[${pieceText(start, end)}](${link})` : pieceText(start, end)
  })
  return written
}
