/** An image on the page of the script: as wide as the text at most, 27 lines high at most. */
export function imageParagraphSize([width, height]: readonly [width: number, height: number]): {
  size: [width: number, height: number]
  lines: number
  chars: number
} {
  const ratio = height / width
  const shownWidth = Math.min(576, width)
  const shownHeight = Math.floor(shownWidth * ratio)
  const lines = Math.min(27, Math.max(1, Math.floor(shownHeight / 16)))
  return { size: [shownWidth, shownHeight], lines, chars: Math.min(60, lines / ratio / 0.6) }
}
