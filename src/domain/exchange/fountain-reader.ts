import { newParagraph } from '#domain/document/builders'
import { joinRichTexts, markRange } from '#domain/document/rich-text'
import type { ElementKind, Paragraph } from '#domain/document/types'
import {
  actTitle,
  bare,
  centeredText,
  hasCapitals,
  isFadeIn,
  isFadeOut,
  isForcedTransition,
  isInCapitals,
  isParenthetical,
  looksLikeCue,
  numberedHeading,
  startsLikeScene,
} from './line-kind'
import {
  isPicture,
  lineToParagraph,
  putBesideLastSpeech,
  type ReaderOptions,
  speaksBeside,
  startingOnNewPage,
  withPicturesApart,
} from './line-paragraph'

// A Fountain file is cut into blocks at its blank lines. The first line of a block says what the block is: a heading, a
// speech, a transition, or else what happens, whose lines stay together. Asides are the parts of the file that aren't on
// the page (notes, cut text, sections and synopses): they travel with the paragraph that follows them.

interface Line {
  text: string
  asides: string[]
  /** The page was broken right before it, inside its block. */
  newPage?: boolean
  /** Known once somebody has asked. */
  isCue?: boolean
}

/** Where a sign stands next, from places that only grow: the text is gone through once. */
function following(text: string, sign: string): (from: number) => number {
  let place = -1
  return (from) => {
    if (place < from) {
      const found = text.indexOf(sign, from)
      place = found < 0 ? Number.POSITIVE_INFINITY : found
    }
    return place
  }
}

/** The text in turns with its asides, the text first. A paragraph's link, "[[title|text]]", is its text. */
function partAsides(text: string): string[] {
  const parts: string[] = ['']
  const add = (piece: string) => parts.push(`${parts.pop()}${piece}`)
  const never = () => Number.POSITIVE_INFINITY
  const [cut, note] = [
    { open: following(text, '/*'), close: following(text, '*/'), ended: never },
    // Notes may go on over several lines, but not over a blank one.
    { open: following(text, '[['), close: following(text, ']]'), ended: following(text, '\n\n') },
  ]
  let index = 0
  let from = 0
  while (true) {
    const { open, close, ended } = note.open(from) < cut.open(from) ? note : cut
    const start = open(from)
    if (start === Number.POSITIVE_INFINITY) break
    const end = close(start + 2)
    const isEscaped = text[start - 1] === '\\'
    from = start + 2
    if (isEscaped || end === Number.POSITIVE_INFINITY || ended(start) < end) continue
    add(text.slice(index, start))
    index = end + 2
    from = index
    const aside = text.slice(start, index)
    const link = /^\[\[[^|\]]*\|(.*)\]\]$/.exec(aside)?.[1]
    if (link === undefined) parts.push(aside, '')
    else add(link)
  }
  add(text.slice(index))
  return parts
}

/** What an aside stood between meets as if it had never been there. A line may hold any number of them. */
function addBehindAside(pieces: string[], piece: string): void {
  const isAfterBlank = /\s/.test(pieces.at(-1)?.at(-1) ?? '')
  const words = isAfterBlank && /^[.,;:!?]+(?:\s|$)/.test(piece) ? pieces.findLastIndex((before) => before.trim()) : -1
  if (words >= 0) pieces.splice(words, pieces.length, pieces[words]!.trimEnd())
  const rest = isAfterBlank && words < 0 ? piece.trimStart() : piece
  if (rest) pieces.push(rest)
}

/** Lines with the asides before or within them; a line that was nothing else is gone, so that it parts nothing. */
function linesOf(text: string): Line[] {
  const lines: Line[] = []
  let pieces: string[] = []
  let asides: string[] = []
  let hasAside = false
  partAsides(text).forEach((part, index) => {
    if (index % 2 === 1) {
      asides.push(part)
      hasAside = true
      return
    }
    const [rest = '', ...others] = part.split('\n')
    if (hasAside) addBehindAside(pieces, rest)
    else pieces.push(rest)
    for (const other of others) {
      const finished = pieces.join('')
      if (!hasAside || finished.trim()) {
        lines.push({ text: finished, asides })
        asides = []
      }
      pieces = [other]
      hasAside = false
    }
  })
  return [...lines, { text: pieces.join(''), asides }]
}

const isSection = (line: string) => /^#{1,6}\s+\S/.test(line) || /^=(?!=)/.test(line)
/** A sign that closes nowhere would swallow the text that it is written in front of. */
const withoutOpenAside = (line: string) => line.replace(/(?<!\\)(?:\/(?=\*)|\[(?=\\?\[))/g, '\\$&')
const isPageBreak = (line: string) => /^={3,}$/.test(line)

const isHeading = (line: string) =>
  /^\.[^.]/.test(line) || startsLikeScene(line) || numberedHeading(line) !== undefined || actTitle(line) !== undefined
const isTransition = (line: string) =>
  isForcedTransition(line) ||
  (isInCapitals(line) && (/\sTO:$/.test(bare(line)) || isFadeOut(line)) && !/^(?:[@!]|\.[^.])/.test(line))
const isCue = (line: string) => line.startsWith('@') || looksLikeCue(line)
/** What no speech goes on with, where it was interrupted. */
export const endsSpeech = (line: string): boolean =>
  !line.startsWith('(') && (isHeading(line) || isTransition(line) || isCue(line) || isFadeIn(line))

/** A line that is sung stands in italics. */
const isLyric = (line: string) => /^~\s*[\p{L}\p{N}'"“‘](?:.*[^\\])?$/u.test(line)

/** The kind of what a block begins with, and whether the rest of it is a block of its own. */
function firstKind(line: string, isAlone: boolean): [kind: ElementKind, standsAlone: boolean] {
  if (isLyric(line)) return ['action', false]
  if (actTitle(line) !== undefined) return ['end-act', true]
  if (isFadeIn(line)) return ['action', true]
  if (isTransition(line)) return ['transition', true]
  if (isHeading(line)) return ['scene', true]
  if (isCue(line) && (!isAlone || line.startsWith('@'))) return ['character', false]
  const isShot = isAlone && isInCapitals(line) && hasCapitals(line) && !line.startsWith('!')
  return [isShot && centeredText(line) === undefined ? 'shot' : 'action', false]
}

const inItalics = ({ content, ...paragraph }: Paragraph): Paragraph => ({
  ...paragraph,
  ...(content && { content: markRange(content, 0, content.text.length, { i: true }) }),
})

class FountainReader {
  readonly paragraphs: Paragraph[] = []
  private block: Line[] = []
  private newPage = false
  private asides: string[] = []

  constructor(private readonly options: ReaderOptions) {}

  read(text: string): Paragraph[] {
    let afterBreak = false
    for (const line of linesOf(text)) {
      const trimmed = line.text.replace(/\s/g, ' ').trim()
      if (isPageBreak(trimmed)) {
        this.newPage = true
        afterBreak = this.isInSpeech()
        if (!afterBreak) this.endBlock()
        this.keepAsides(line.asides)
      } else if (isSection(trimmed)) {
        if (this.isInSpeech()) afterBreak = true
        else this.endBlock()
        this.keepAsides(line.asides)
        this.asides.push(withoutOpenAside(trimmed))
      } else if (!trimmed) {
        this.keepAsides(line.asides)
        // Two blanks keep a speech open, and so does a page that ends within one.
        if (!(this.isInSpeech() && (afterBreak || line.text.length > 1))) this.endBlock()
        else afterBreak = true
      } else {
        if (afterBreak && endsSpeech(trimmed)) this.endBlock()
        for (const text of withPicturesApart(trimmed)) {
          // A sign that forces nothing says nothing.
          if (/^!?(?:>\s*<?)?$/.test(text.trim())) continue
          const standsAlone = isPicture(text)
          if (standsAlone) this.endBlock()
          this.keepAsides(line.asides.splice(0))
          this.block.push({ text: text.trim(), asides: this.asides, newPage: this.newPage && !standsAlone })
          this.asides = []
          this.newPage &&= standsAlone
          if (standsAlone) this.endBlock()
        }
        afterBreak = false
      }
    }
    this.endBlock()
    this.keepLastAsides()
    return this.paragraphs
  }

  /** Until the next line that has a text. There may be any number of them. */
  private keepAsides(asides: readonly string[]): void {
    for (const aside of asides) this.asides.push(aside)
  }

  private isInSpeech(): boolean {
    const first = this.block[0]
    return first !== undefined && (first.isCue ??= firstKind(first.text, false)[0] === 'character')
  }

  private endBlock(): void {
    const block = this.block
    this.block = []
    let start = 0
    while (start < block.length) {
      const { text, asides } = block[start]!
      const isLast = start === block.length - 1
      // A cue without a name, and without words, says nothing.
      if (isLast && /^@[\s^]*$/.test(text)) {
        const later = this.asides
        this.asides = asides
        this.keepAsides(later)
        return
      }
      const [kind, standsAlone] = firstKind(text, isLast)
      if (standsAlone || kind === 'shot') this.add(kind, block[start++]!)
      else {
        if (kind === 'character') this.addSpeech(block.slice(start))
        else this.addActions(block.slice(start))
        return
      }
    }
  }

  private paragraph(kind: ElementKind, { text, asides, newPage }: Line): Paragraph {
    const read = isLyric(text)
      ? inItalics(lineToParagraph(kind, text.slice(1), this.options))
      : lineToParagraph(kind, text, this.options)
    const paragraph = newPage ? startingOnNewPage(read) : read
    return asides.length ? { ...paragraph, aside: asides.join('\n') } : paragraph
  }

  private add(kind: ElementKind, line: Line): void {
    this.paragraphs.push(this.paragraph(kind, line))
  }

  private addSpeech([cue, ...lines]: readonly Line[]): void {
    const speech = [
      this.paragraph('character', cue!),
      ...lines.map((line) => this.paragraph(isParenthetical(line.text) ? 'parens' : 'dialogue', line)),
    ]
    if (speaksBeside(this.paragraphs, cue!.text)) putBesideLastSpeech(this.paragraphs, speech)
    else for (const spoken of speech) this.paragraphs.push(spoken)
  }

  /** Lines of one block are one text, but centred lines and what begins a page stand apart. */
  private addActions(lines: readonly Line[]): void {
    const texts: Paragraph[][] = []
    for (const line of lines) {
      const paragraph = this.paragraph('action', line)
      const above = texts.at(-1)?.[0]
      if (above && above.format?.align === paragraph.format?.align && !line.newPage) texts.at(-1)!.push(paragraph)
      else texts.push([paragraph])
    }
    for (const [first, ...others] of texts) {
      const all = [first!, ...others]
      const contents = all.flatMap(({ content }) => (content?.text ? content : []))
      const asides = all.flatMap(({ aside }) => aside ?? [])
      this.paragraphs.push({
        ...first!,
        ...(others.length && {
          content: joinRichTexts('\n', contents),
        }),
        ...(asides.length && { aside: asides.join('\n') }),
      })
    }
  }

  /** What stands behind the last paragraph goes with it. */
  private keepLastAsides(): void {
    if (!this.asides.length) return
    const last = this.paragraphs.pop() ?? newParagraph('action')
    this.paragraphs.push({ ...last, aside: [last.aside, ...this.asides].filter((aside) => aside).join('\n') })
  }
}

/** Reads the script of a Fountain file, without its title page, into new paragraphs. */
export const fountainToParagraphs = (text: string, options: ReaderOptions = {}): Paragraph[] =>
  new FountainReader(options).read(text)
