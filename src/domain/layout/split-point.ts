const sentence = /.*?[.?!] {1,2}|.+$/gs
const endsSentence = /[.?!] *$/

/** The text in sentences, each with its own mark and the blanks behind it. Abbreviations are taken for ends, too. */
const splitSentences = (text: string): string[] => text.match(sentence) ?? []

const fewestLinesToSplit = 4
const fewestLinesOnPage = 2

interface SplitOptions {
  /** Whole lines that the page has left. */
  available: number
  midSentence?: boolean
  /** The lines of a piece of the text. */
  partLines: (start: number, end?: number) => readonly string[]
}

/**
 * How much of a paragraph's text stays on a page that can't hold it all: up to the end of a sentence, with two lines at
 * least on either page. 0 where there is no such place.
 */
export function splitPoint(lines: readonly string[], { available, midSentence, partLines }: SplitOptions): number {
  if (available < fewestLinesOnPage || lines.length < fewestLinesToSplit || available >= lines.length) return 0
  const fitting = lines.slice(0, available).join('')
  if (midSentence || (endsSentence.test(fitting) && lines.length - available >= fewestLinesOnPage))
    return fitting.length

  const sentences = splitSentences(fitting)
  if (!endsSentence.test(sentences.at(-1) ?? '')) sentences.pop()
  let length = sentences.join('').length
  while (sentences.length && partLines(length).length < fewestLinesOnPage) length -= sentences.pop()!.length
  return length > 0 && partLines(0, length).length >= fewestLinesOnPage ? length : 0
}
