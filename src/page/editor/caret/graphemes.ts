const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' })

/** The offset one visible character further: an emoji or a letter with its accents is one step. */
export function nextGrapheme(text: string, offset: number): number {
  const [first] = segmenter.segment(text.slice(offset))
  return first ? offset + first.segment.length : text.length
}

export function previousGrapheme(text: string, offset: number): number {
  let last = 0
  for (const { index } of segmenter.segment(text.slice(0, offset))) last = index
  return last
}
