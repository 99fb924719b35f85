/*
 * Turns the placed lines of a printed screenplay into paragraphs and, where the first page holds
 * no script, a title block. The title page is split off first, then the margins are removed, and
 * what remains goes to a reader that measures the script before it classifies a single line. The
 * reader walks the lines once from the top. Each step consumes one or more lines and may look back
 * at the paragraphs already made, because speeches and sentences cut by a page end are mended
 * there.
 */
import { newParagraph } from '#domain/document/builders'
import { joinRichTexts, subRichText } from '#domain/document/rich-text'
import { parseSceneNumber } from '#domain/document/scene-number'
import type { ElementKind, Paragraph, RichText } from '#domain/document/types'
import { hasCapitals, isFadeIn, isInCapitals, looksLikeCue, startsLikeScene } from './line-kind'
import {
  hasWideSentences,
  joinLines,
  linesOfPages,
  mostCommon,
  type PlacedLine,
  type PlacedPage,
  type Segment,
  smallestCommon,
  textOfLine,
  trimmed,
  withoutMargins,
} from './placed-lines'
import type { TitleBlock } from './title-block'
import { titleBlockOfLines } from './title-lines'

// What a line of a printed screenplay is follows from where it stands: speech further in than what happens, names
// further in than speech. Programs differ in how far, so the measures are taken from the script itself.

const sceneNumber = /^(?:[A-Z]{0,3}\d+[A-Z]{0,3}|[A-Z]{1,2})\.?$/
/**
 * The whole line has to match, so "CONTINUED: (2)" is dropped while a sentence that merely
 * contains the word stays.
 */
const continued = /^\(?CONTINUED:?\)?:?(?:\s*\(\d+\))?$/i
const more = /^\(\s*(?:MORE|CONTINUED)\s*\)$/i
/** Without what stands in brackets behind it: a speech that is taken up again says only that. */
const nameIn = (cue: string) => cue.split('(')[0]!.trimEnd().toUpperCase()
/**
 * The word boundary keeps "ACTION" from passing as "ACT".
 */
const actWords = /^(?:act|teaser|tag|cold open)\b/i
const endWords = /^end (?:of )?(?:act|teaser|tag|cold open|show|episode)/i

interface ScriptLine extends PlacedLine {
  text: string
  /** From where the text of the page begins, in characters. */
  left: number
  number?: string
}

/**
 * The field below is the distance from the line above, counted in lines. The first line of a page
 * has an infinite distance, so it is never near, and a run of near lines cannot cross a page end.
 */
const isNear = ({ below }: PlacedLine | ScriptLine) => below < 1.5
const isFirstOfPage = ({ page, below }: ScriptLine) => page > 0 && below === Number.POSITIVE_INFINITY

/** Where what happens begins: as the headings do, else the furthest left that is common. */
function leftEdge(lines: readonly PlacedLine[]): number {
  const leftOf = (found: readonly PlacedLine[]) =>
    found.flatMap(({ segments }) => {
      // A number in the margin stands further left than the text, so it is passed over; otherwise
      // it would pull the edge outwards.
      const own = segments.find(({ content }) => !sceneNumber.test(content.text))
      return own ? Math.round(own.left) : []
    })
  const headings = lines.filter(({ segments }) => segments.some(({ content }) => startsLikeScene(content.text)))
  const common = mostCommon(leftOf(headings))
  if (common !== undefined) return common
  return smallestCommon(leftOf(lines), 20) ?? 0
}

/**
 * Good for one reading: paragraphs and the broken-speech mark are kept on the instance, so a
 * second call of read would append everything again.
 */
class PlacedScriptReader {
  private readonly lines: readonly ScriptLine[]
  private readonly speechLeft: number
  private readonly columns: Readonly<Record<string, number>>
  readonly paragraphs: Paragraph[] = []
  private readonly wideSentences: boolean
  /** A speech was broken off by the end of its page. */
  private isBroken = false

  /**
   * The order matters. The lines must be set before isCue and linesBelow can look at them, the
   * speech indent is taken from what stands below the cues, and the column widths depend on that
   * indent.
   */
  constructor(lines: readonly PlacedLine[]) {
    const edge = leftEdge(lines)
    this.wideSentences = hasWideSentences(lines)
    this.lines = lines.flatMap((line) => this.scriptLine(line, edge) ?? [])
    const speech = this.lines.flatMap((_, index) => (this.isCue(index) ? this.linesBelow(index) : []))
    // Lines in brackets are left out, since they stand further in and would distort the indent. A
    // script without speeches falls back to 10.
    this.speechLeft = mostCommon(speech.filter(({ text }) => !text.startsWith('(')).map(({ left }) => left)) ?? 10
    // A few lines stick out of every long script.
    const widest = (own: readonly ScriptLine[]) =>
      own.map(({ text }) => text.length).sort((a, b) => b - a)[Math.floor(own.length / 200)] ?? 0
    const isSpoken = new Set(speech)
    // Widths are taken from the lengths in falling order at position length / 200, rounded down.
    // With 450 lines that is position 2, the third longest, so two outliers are ignored; below 200
    // lines it is simply the longest. An empty group gives 0.
    this.columns = {
      action: widest(this.lines.filter((line) => line.left <= 1 && !isSpoken.has(line))),
      parens: widest(speech.filter(({ left }) => left >= this.speechLeft + 3)),
      dialogue: widest(speech.filter(({ left }) => left < this.speechLeft + 3)),
    }
  }

  /** Without the numbers and marks beside the text; nothing where a page only says that it goes on. */
  private scriptLine(line: PlacedLine, edge: number): ScriptLine | undefined {
    const own = line.segments.filter(({ content }) => !/^\*+$/.test(content.text))
    const numbers: string[] = []
    // A number counts only when it is clear of the text on either side. With an edge at 15 it must
    // end at 14.5 or before, or begin at 73 or later.
    const isNumber = ({ content, left, right }: Segment) =>
      sceneNumber.test(content.text) && (right <= edge - 0.5 || left >= edge + 58)
    const segments = own.filter((segment) => {
      // A line that consists of one number only is kept as text, as there is nothing it could
      // stand beside.
      if (!isNumber(segment) || own.length === 1) return true
      numbers.push(segment.content.text.replace(/\.$/, ''))
      return false
    })
    const [first] = segments
    const text = segments.map(({ content }) => content.text).join(' ')
    // Also reached when each segment was a number. The constructor turns undefined into no line at
    // all, so later indexes count only the kept lines.
    if (!first || continued.test(text)) return undefined
    return { ...line, segments, text, left: Math.round(first.left - edge), number: numbers[0] }
  }

  /** What stands right below a line, up to the next gap. */
  private linesBelow(index: number): ScriptLine[] {
    let end = index + 1
    while (end < this.lines.length && isNear(this.lines[end]!)) end += 1
    return this.lines.slice(index + 1, end)
  }

  /**
   * A name needs something to say, so the last line of the script is never a cue. Directly below,
   * any line indented more than 2 will do. Across a page end the test is stricter: the next line
   * must be indented more than 5, stand left of the name and not look like a name itself.
   */
  private isCue(index: number): boolean {
    const [line, next] = [this.lines[index]!, this.lines[index + 1]]
    return (
      line.segments.length === 1 &&
      line.left >= 10 &&
      line.left < 40 &&
      looksLikeCue(line.text) &&
      !line.text.endsWith(':') &&
      next !== undefined &&
      (isNear(next)
        ? next.left > 2
        : isFirstOfPage(next) && next.left > 5 && next.left < line.left && !looksLikeCue(next.text))
    )
  }

  /** The rest of a speech that the end of a page cut, where nobody is named again. */
  private isSpeechRest(index: number): boolean {
    const line = this.lines[index]!
    const last = this.paragraphs.at(-1)?.kind
    // With speech at 10, lines at 9 to 11 pass, and bracketed ones further in. If speech is
    // indented 5 or less, it can't be told from action by its place, so nothing is taken up.
    return (
      isFirstOfPage(line) &&
      (last === 'character' || last === 'parens' || last === 'dialogue') &&
      this.speechLeft > 5 &&
      (Math.abs(line.left - this.speechLeft) < 2 || (line.left > this.speechLeft && line.text.startsWith('(')))
    )
  }

  private isDual(index: number): boolean {
    const [line, next] = [this.lines[index]!, this.lines[index + 1]]
    const [left, right, ...others] = line.segments
    return (
      !!left &&
      !!right &&
      !others.length &&
      !line.number &&
      next !== undefined &&
      isNear(next) &&
      looksLikeCue(left.content.text) &&
      looksLikeCue(right.content.text)
    )
  }

  /**
   * Each branch must return at least 1, or the loop would not end. The break mark is tested first
   * because addSpoken stops in front of it without counting it; that also ensures addSpoken takes
   * at least the first line it gets from here.
   */
  read(): Paragraph[] {
    let index = 0
    while (index < this.lines.length) {
      const line = this.lines[index]!
      if (more.test(line.text)) {
        this.isBroken = true
        index += 1
      } else if (this.isDual(index)) index += this.addDual(index)
      else if (this.isCue(index)) index += this.addSpeech(index)
      else if (this.isSpeechRest(index)) index += this.addSpoken([line, ...this.linesBelow(index)], true)
      else index += this.addText(index)
    }
    return this.paragraphs
  }

  private content({ segments }: ScriptLine): RichText {
    return joinRichTexts(
      ' ',
      segments.map(({ content }) => content),
    )
  }

  private join(kind: ElementKind, lines: readonly RichText[]): RichText {
    // Only action, parens and dialogue have a measured width; other kinds are joined with 0.
    return joinLines(lines, this.columns[kind] ?? 0, this.wideSentences)
  }

  private add(kind: ElementKind, lines: readonly RichText[], fields: Partial<Paragraph> = {}): void {
    const content = this.join(kind, lines)
    this.paragraphs.push(newParagraph(kind, { content, ...fields }))
  }

  private addSpeech(index: number): number {
    const cue = this.lines[index]!
    const speaker = this.paragraphs.findLast(({ kind }) => kind === 'character')?.content?.text
    // "ANNA (CONT'D)" after "ANNA" compares as equal, so the name is not added twice. This must be
    // worked out before addSpoken, which clears the mark.
    const goesOn = this.isBroken && speaker !== undefined && nameIn(speaker) === nameIn(cue.text)
    if (!goesOn) this.add('character', [this.content(cue)])
    return 1 + this.addSpoken(this.linesBelow(index), goesOn)
  }

  /** How many of the lines belong to the speech. */
  private addSpoken(lines: readonly ScriptLine[], goesOn: boolean): number {
    this.isBroken = false
    let taken = 0
    let run: { kind: ElementKind; lines: RichText[] } | undefined
    const runs: (typeof run & object)[] = []
    for (const line of lines) {
      if (more.test(line.text)) break
      taken += 1
      // A direction stays open until a line ends with its closing bracket. "(softly," then "to
      // Max)" then "No." gives one parens run of two lines and one dialogue run.
      const isOpen =
        run?.kind === 'parens' && !/\)\s*$/.test(run.lines.at(-1)!.text) && run.lines[0]!.text.startsWith('(')
      const kind = line.text.startsWith('(') || isOpen || line.left >= this.speechLeft + 3 ? 'parens' : 'dialogue'
      const isNew = run?.kind !== kind || (kind === 'parens' && line.text.startsWith('(') && !isOpen)
      if (isNew || !run) runs.push((run = { kind, lines: [] }))
      run.lines.push(this.content(line))
    }
    const [first, ...others] = runs
    const last = this.paragraphs.at(-1)
    // Merged only if dialogue meets dialogue; a direction on either side of the page end stays a
    // paragraph of its own.
    if (goesOn && first?.kind === 'dialogue' && last?.kind === 'dialogue') {
      // One speech again, as it was before the page ended in it.
      this.paragraphs.pop()
      const parts = [last.content!, this.join('dialogue', first.lines)]
      this.paragraphs.push({ ...last, content: joinLines(parts, 0, this.wideSentences) })
    } else if (first) this.add(first.kind, first.lines)
    for (const { kind, lines } of others) this.add(kind, lines)
    return taken
  }

  private addDual(index: number): number {
    const cues = this.lines[index]!.segments
    // The halfway point of the gap between the names parts the columns. With the left name ending
    // at 30 and the right one starting at 50, a segment that begins at 45 goes to the right.
    const middle = (cues[0]!.right + cues[1]!.left) / 2
    const lines = this.linesBelow(index)
    const column = (isRight: boolean) =>
      lines.flatMap(({ segments }) =>
        segments.filter(({ left }) => left > middle === isRight).map(({ content }) => content),
      )
    // The 0 covers a column without lines, where the maximum would otherwise be negative infinity.
    const speech = (own: readonly RichText[]) => joinSpeech(own, Math.max(0, ...own.map(({ text }) => text.length)))
    this.paragraphs.push(
      newParagraph('dual', {
        character: cues[0]!.content,
        content: speech(column(false)),
        rightCharacter: cues[1]!.content,
        rightContent: speech(column(true)),
      }),
    )
    return lines.length + 1
  }

  private kindOf(line: ScriptLine, isAlone: boolean): ElementKind {
    const { text, left, number, below } = line
    // Comes before the test for capitals, so that a fade-in is not taken for a transition because
    // of its indent.
    if (isFadeIn(text)) return 'action'
    if (isInCapitals(text) && hasCapitals(text)) {
      if (left > 5 && actWords.test(text)) return 'start-act'
      if (left > 5 && endWords.test(text)) return 'end-act'
      if (left >= 30 || /\sTO:$|^FADE OUT[.:]$|^FADE TO BLACK[.:]?$/.test(text)) return 'transition'
    }
    if (left <= 3 && (number !== undefined || startsLikeScene(text))) return 'scene'
    // The upper limit also excludes the first line of a page, whose distance is infinite.
    const isShot = isAlone && left <= 1 && isInCapitals(text) && hasCapitals(text) && below > 2.5 && below < 9
    return isShot ? 'shot' : 'action'
  }

  private addText(index: number): number {
    const first = this.lines[index]!
    const near = this.linesBelow(index)
    // A cue, a numbered line or a heading right below ends the paragraph. It is not consumed, so
    // read meets it next and classifies it afresh.
    const stop = near.findIndex(
      (line, at) => this.isCue(index + 1 + at) || line.number !== undefined || startsLikeScene(line.text),
    )
    const lines = [first, ...(stop < 0 ? near : near.slice(0, stop))]
    const kind = this.kindOf(first, lines.length === 1)
    const isLong = kind === 'action' || kind === 'scene'
    // Kinds other than action and scene take one line; those below go back to read.
    const own = isLong ? lines : [first]
    const content = own.map((line) => this.content(line))
    if (kind === 'scene') this.addHeading(first, content)
    else if (kind === 'action' && this.goesOn(first)) {
      const last = this.paragraphs.pop()!
      const joined = joinRichTexts(' ', [last.content, this.join('action', content)])
      this.paragraphs.push({ ...last, content: joined })
    } else {
      const isCentered = kind === 'action' && first.left > 5 && first.segments.length === 1
      this.add(kind, content, isCentered ? { format: { align: 'center' } } : {})
    }
    return own.length
  }

  private addHeading({ number, text }: ScriptLine, lines: readonly RichText[]): void {
    const whole = joinRichTexts(' ', lines)
    // Without a number in the margin, one may open the text: "12A INT. HOUSE" yields the number
    // "12A", and the four characters "12A " are cut from the heading.
    const [written = '', digits] = number === undefined ? (/^(\d+[A-Z]*)\.?\s+/.exec(text) ?? []) : []
    this.paragraphs.push(
      newParagraph('scene', {
        content: trimmed(subRichText(whole, written.length)),
        ...((number ?? digits) && { sceneNumber: parseSceneNumber((number ?? digits)!) }),
      }),
    )
  }

  /** A sentence that the end of a page cut. */
  private goesOn(line: ScriptLine): boolean {
    const { text, left } = line
    const last = this.paragraphs.at(-1)
    // "He opens the" at the foot of a page and "door slowly." on the next become one paragraph. A
    // capital at the start or closing punctuation before the break keeps them apart.
    return (
      isFirstOfPage(line) &&
      left <= 1 &&
      last?.kind === 'action' &&
      /^\p{Ll}/u.test(text) &&
      !/[.!?:]["'”’)]*$/.test(last.content?.text ?? '')
    )
  }
}

/** The lines of one column; directions in brackets stand on lines of their own. */
function joinSpeech(lines: readonly RichText[], column: number): RichText {
  const groups: RichText[][] = []
  for (const line of lines) {
    const last = groups.at(-1)
    // Once a direction is closed, the next line starts a new group: "(quietly)", "Go", "home."
    // becomes two groups, parted by a line break.
    const wasDirection = last?.[0]?.text.startsWith('(') && last.at(-1)!.text.endsWith(')')
    if (!last || wasDirection || line.text.startsWith('(')) groups.push([line])
    else last.push(line)
  }
  return joinRichTexts(
    '\n',
    groups.map((group) => joinLines(group, column)),
  )
}

/** The first page when it is no page of the script. */
function titlePageOf(lines: readonly PlacedLine[], { width }: PlacedPage): TitleBlock | undefined {
  const isScript = lines.some(({ segments }) =>
    segments.some(({ content }) => startsLikeScene(content.text) || isFadeIn(content.text)),
  )
  if (lines.length === 0 || lines.length > 30 || isScript) return undefined
  // Brings the page width to the unit of the segments: 612 gives a middle of 42.5.
  const middle = width / 7.2 / 2
  // What stands in the two lower corners shares its lines.
  const parts = lines.flatMap((line) =>
    line.segments.length === 2 && line.segments[0]!.right < middle && line.segments[1]!.left > middle
      ? line.segments.map((segment) => ({ ...line, segments: [segment] }))
      : line,
  )
  const isCentered = ({ segments }: PlacedLine) => {
    const [first, last] = [segments[0]!, segments.at(-1)!]
    // The room for holes makes the left margin wider, and some programs centre between the margins.
    return Math.abs((first.left + last.right) / 2 - middle) < 4.5
  }
  if (!parts.some(isCentered)) return undefined
  // A distance of 3 from the line above becomes 2 here, and the first line of the page, having
  // none, gets 9.
  return titleBlockOfLines(
    parts.map((line) => ({
      text: textOfLine(line),
      bold: line.segments.every(({ content }) => content.ranges?.[0]?.attrs.b === true),
      italic: line.segments.every(({ content }) => content.ranges?.[0]?.attrs.i === true),
      centered: isCentered(line),
      atLeft: line.segments.at(-1)!.right < middle,
      above: Number.isFinite(line.below) ? Math.max(0, Math.round(line.below) - 1) : 9,
    })),
  )
}

/** Reads a printed screenplay. */
export function readPlacedScript(pages: readonly PlacedPage[]): { paragraphs: Paragraph[]; titlePage: TitleBlock } {
  const all = linesOfPages(pages, { isSingleSpaced: true })
  const titlePage =
    pages.length > 1
      ? titlePageOf(
          all.filter(({ page }) => page === 0),
          pages[0]!,
        )
      : undefined
  // The first page is left out only if it was recognised as a title page; otherwise its lines are
  // read as script.
  const lines = withoutMargins(titlePage ? all.filter(({ page }) => page > 0) : all, pages)
  if (lines.length === 0) return { paragraphs: [], titlePage: titlePage ?? {} }
  return { paragraphs: new PlacedScriptReader(lines).read(), titlePage: titlePage ?? {} }
}
