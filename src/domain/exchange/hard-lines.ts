import { startsLikeScene } from './line-kind'

/** Columns of text are between these widths; longer lines are whole paragraphs, shorter ones a list or a verse. */
const narrowest = 24
const widest = 100

const isInCapitals = (line: string) => line === line.toUpperCase() && line !== line.toLowerCase()
const endsSentence = (line: string) => /[.!?…:]["'”’»)]*$/.test(line)
const hasOpenBracket = (line: string) => line.lastIndexOf('(') > line.lastIndexOf(')')
const isItem = (line: string) => /^(?:[-*•–—]|\d+[.)])\s/.test(line)
/** Headings, cues and directions stand alone, however short the next line is. */
const standsAlone = (line: string) =>
  isInCapitals(line) || startsLikeScene(line) || (line.startsWith('(') && line.endsWith(')'))

/** Names in capitals, but no headings and no transitions. */
const isCue = (line: string) => isInCapitals(line) && !startsLikeScene(line) && !line.endsWith(':')
const isNarrow = ({ length }: string) => length <= speechColumn

/** Each line of a quotation has its sign; what stands between two signs is centred. */
const isQuoted = (line: string) => line.startsWith('>') && !line.endsWith('<')
const unquoted = (line: string) => (isQuoted(line) ? line.replace(/^>+ ?/, '') : line)

const firstWord = (line: string) => /^\S*/.exec(line)![0]
/** No room was left in the column for the word that comes next. */
const isFull = (line: string, next: string, column: number) => line.length + 1 + firstWord(next).length > column
export const goesOn = (line: string, next: string): boolean => !endsSentence(line) && /^\p{Ll}/u.test(next)

interface Block {
  lines: string[]
  /** What a character says. */
  isSpeech: boolean
}

/** Speech has a narrower column than what happens. */
const speechColumn = 38

/** The lines between two blank ones, or behind something that stands alone. */
function blocksOf(text: string): Block[] {
  const blocks: Block[] = []
  let isSpeech = false
  const begin = (lines: string[]) => blocks.push({ lines, isSpeech })
  let isOpen = false
  for (const line of text.split('\n').map((each) => each.trim())) {
    const last = isOpen ? blocks.at(-1) : undefined
    if (!line || standsAlone(line)) {
      begin([line])
      isSpeech = isCue(line) || (isSpeech && line.startsWith('('))
      isOpen = false
    } else if (last && isSpeech && line.length > speechColumn && last.lines.every(isNarrow)) {
      // A line that no speech has room for ends it, as a blank one would.
      isSpeech = false
      begin([''])
      begin([line])
    } else {
      if (last) last.lines.push(line)
      else begin([line])
      isOpen = true
    }
  }
  return blocks
}

const columnOf = ({ lines }: Block) => lines.reduce((widest, { length }) => Math.max(widest, length), 0)

/** Whether a sentence somewhere breaks off just where a column would be full. */
const isWrapped = (blocks: readonly Block[]): boolean =>
  blocks.every((block) => columnOf(block) <= widest) &&
  blocks.some((block) => {
    const column = columnOf(block)
    return (
      column >= narrowest &&
      block.lines.some((line, index) => {
        const next = block.lines[index + 1]
        return next !== undefined && goesOn(line, unquoted(next)) && isFull(line, unquoted(next), column)
      })
    )
  })

/** What a printed script writes where a page ends: a speech goes on behind it. */
const pageTurn = /\n[ ]*\(MORE\)[ ]*\n(?:[ ]*(?:\d+\.?[ ]*)?\n)*[^\n]+\(CONT['’]D\)[ ]*(?=\n)/g
const continuedSigns = /^[ ]*\(?CONTINUED\)?:?(?: \(\d+\))?[ ]*\n/gm
const loneNumber = /^[ ]*(\d{1,3})\.[ ]*\n/gm

/** Numbers of pages count on from one to the next; any other number on a line of its own is text, "1987." too. */
function withoutPageNumbers(text: string): string {
  const numbers = [...text.matchAll(loneNumber)].map(([, digits]) => Number(digits))
  const countsOn = numbers.length > 1 && numbers.every((number, index) => number === numbers[0]! + index)
  return countsOn ? text.replace(loneNumber, '') : text
}

/**
 * Text from a PDF or a letter ends its lines where the paper's column did. They become whole paragraphs again; text
 * that has a line for each paragraph stays as it is.
 */
export function joinHardLines(text: string): string {
  const turned = text.replace(pageTurn, '')
  if (turned === text && !isWrapped(blocksOf(text))) return text
  const parted = /\n[ ]*\n/.test(turned.trim())
  const joined: string[] = []
  for (const block of blocksOf(withoutPageNumbers(turned.replace(continuedSigns, '')))) {
    const column = columnOf(block)
    // Without blank lines only a speech is known to be one text.
    const isOneText = parted || block.isSpeech
    block.lines.forEach((written, index) => {
      const previous = block.lines[index - 1]
      const line = previous !== undefined && isQuoted(previous) ? unquoted(written) : written
      const continues =
        previous !== undefined &&
        !isItem(line) &&
        !isQuoted(line) &&
        (hasOpenBracket(previous) ||
          goesOn(previous, line) ||
          (isFull(previous, line, column) && (isOneText || !endsSentence(previous))))
      if (continues) joined.push(`${joined.pop()}${/\p{L}-$/u.test(previous) ? '' : ' '}${line}`)
      else joined.push(written)
    })
  }
  return joined.join('\n')
}
