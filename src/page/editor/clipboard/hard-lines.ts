import { startsLikeScene } from '#domain/exchange'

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

const firstWord = (line: string) => /^\S*/.exec(line)![0]
/** No room was left in the column for the word that comes next. */
const isFull = (line: string, next: string, column: number) => line.length + 1 + firstWord(next).length > column
const goesOn = (line: string, next: string) => !endsSentence(line) && /^\p{Ll}/u.test(next)

interface Block {
  lines: readonly string[]
  column: number
}

/** The lines between two blank ones, or behind something that stands alone. */
function blocksOf(text: string): Block[] {
  const blocks: string[][] = [[]]
  for (const line of text.split('\n').map((each) => each.trim())) {
    const last = blocks.at(-1)!
    if (line && !standsAlone(line)) last.push(line)
    else blocks.push([line], [])
  }
  return blocks.flatMap((lines) =>
    lines.length ? [{ lines, column: Math.max(...lines.map(({ length }) => length)) }] : [],
  )
}

/** Whether a sentence somewhere breaks off just where a column would be full. */
const isWrapped = (blocks: readonly Block[]): boolean =>
  blocks.every(({ column }) => column <= widest) &&
  blocks.some(
    ({ lines, column }) =>
      column >= narrowest &&
      lines.some((line, index) => {
        const next = lines[index + 1]
        return next !== undefined && goesOn(line, next) && isFull(line, next, column)
      }),
  )

/** What a printed script writes where a page ends: a speech goes on behind it. */
const pageTurn = /\n[ ]*\(MORE\)[ ]*\n(?:[ ]*(?:\d+\.?)?[ ]*\n)*[^\n]+\(CONT['’]D\)[ ]*(?=\n)/g
const pageFurniture = /^[ ]*(?:\d+\.|\(?CONTINUED\)?:?(?: \(\d+\))?)[ ]*\n/gm

/**
 * Text from a PDF or a letter ends its lines where the paper's column did. They become whole paragraphs again; text
 * that has a line for each paragraph stays as it is.
 */
export function joinHardLines(text: string): string {
  const turned = text.replace(pageTurn, '')
  if (turned === text && !isWrapped(blocksOf(text))) return text
  const parted = /\n[ ]*\n/.test(turned.trim())
  const joined: string[] = []
  let before = ''
  for (const { lines, column } of blocksOf(turned.replace(pageFurniture, ''))) {
    // Without blank lines only a speech is known to be one text.
    const isOneText = parted || (isInCapitals(before) && !startsLikeScene(before))
    lines.forEach((line, index) => {
      const previous = lines[index - 1]
      const continues =
        previous !== undefined &&
        !isItem(line) &&
        (hasOpenBracket(previous) ||
          goesOn(previous, line) ||
          (isFull(previous, line, column) && (isOneText || !endsSentence(previous))))
      if (continues) joined.push(`${joined.pop()}${/\p{L}-$/u.test(previous) ? '' : ' '}${line}`)
      else joined.push(line)
    })
    before = lines.at(-1)!
  }
  return joined.join('\n')
}
