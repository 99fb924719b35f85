const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })

/** The word at a place, which may be right behind it; between words what stands there. */
export function wordAt(text: string, offset: number): [start: number, end: number] {
  const words = segmenter.segment(text)
  const [here, before] = [words.containing(offset), words.containing(offset - 1)]
  const found = here?.isWordLike || !before?.isWordLike ? (here ?? before) : before
  return found ? [found.index, found.index + found.segment.length] : [offset, offset]
}

/** Behind the next word's last letter. */
export function wordEnd(text: string, offset: number): number {
  for (const { index, segment, isWordLike } of segmenter.segment(text))
    if (isWordLike && index + segment.length > offset) return index + segment.length
  return text.length
}

/** In front of the first letter of the word before. */
export function wordStart(text: string, offset: number): number {
  let start = 0
  for (const { index, isWordLike } of segmenter.segment(text.slice(0, offset))) if (isWordLike) start = index
  return start
}

/** So many stand in front of the next word: a paragraph that begins behind them begins with that. */
export const blanksAt = (text: string, offset: number): number => /^\s*/.exec(text.slice(offset))![0].length
