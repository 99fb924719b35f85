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
}

/** Notes may go on over several lines, but not over a blank one. */
const isNote = (aside: string) => aside.startsWith('/*') || !/\n\n/.test(aside)

const asideEnds = [
  ['/*', '*/'],
  ['[[', ']]'],
] as const

/** The text in turns with its asides, the text first. A paragraph's link, "[[title|text]]", is its text. */
function partAsides(text: string): string[] {
  const parts: string[] = ['']
  const add = (piece: string) => parts.push(`${parts.pop()}${piece}`)
  const next: Record<string, number> = { '/*': text.indexOf('/*'), '[[': text.indexOf('[[') }
  let index = 0
  while (true) {
    const [open, close] = asideEnds.reduce((first, other) => {
      const [a, b] = [next[first[0]]!, next[other[0]]!]
      return b >= 0 && (a < 0 || b < a) ? other : first
    })
    const start = next[open]!
    if (start < 0) break
    const end = text.indexOf(close, start + 2)
    const aside = text.slice(start, end + 2)
    const isEscaped = text[start - 1] === '\\'
    if (end < 0) next[open] = -1
    else if (isEscaped || !isNote(aside)) next[open] = text.indexOf(open, start + 2)
    else {
      add(text.slice(index, start))
      const link = open === '[[' ? /^\[\[[^|\]]*\|(.*)\]\]$/.exec(aside)?.[1] : undefined
      if (link === undefined) parts.push(aside, '')
      else add(link)
      index = end + 2
      for (const [other] of asideEnds) if (next[other]! >= 0) next[other] = text.indexOf(other, index)
    }
  }
  add(text.slice(index))
  return parts
}

/** What an aside stood between meets as if it had never been there. */
function closeGap(before: string, after: string): string {
  if (!/\s$/.test(before)) return before + after
  return /^[.,;:!?]+(?:\s|$)/.test(after) && before.trim() ? before.trimEnd() + after : before + after.trimStart()
}

/** Lines with the asides before or within them; a line that was nothing else is gone, so that it parts nothing. */
function linesOf(text: string): Line[] {
  const lines: Line[] = [{ text: '', asides: [] }]
  let hasAside = false
  partAsides(text).forEach((part, index) => {
    const last = lines.at(-1)!
    if (index % 2 === 1) {
      last.asides.push(part)
      hasAside = true
      return
    }
    const [rest = '', ...others] = part.split('\n')
    last.text = hasAside ? closeGap(last.text, rest) : last.text + rest
    for (const other of others) {
      const finished = lines.at(-1)!
      if (hasAside && !finished.text.trim()) finished.text = other
      else lines.push({ text: other, asides: [] })
      hasAside = false
    }
  })
  return lines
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
        this.asides.push(...line.asides)
      } else if (isSection(trimmed)) {
        if (this.isInSpeech()) afterBreak = true
        else this.endBlock()
        this.asides.push(...line.asides, withoutOpenAside(trimmed))
      } else if (!trimmed) {
        this.asides.push(...line.asides)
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
          this.block.push({
            text: text.trim(),
            asides: [...this.asides, ...line.asides.splice(0)],
            newPage: this.newPage && !standsAlone,
          })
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

  private isInSpeech(): boolean {
    const first = this.block[0]
    return first !== undefined && firstKind(first.text, false)[0] === 'character'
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
        this.asides.unshift(...asides)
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
    else this.paragraphs.push(...speech)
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
