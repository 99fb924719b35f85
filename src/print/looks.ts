import type { PlacedBox } from '#domain/layout'

/** Behind the lines of whom the pages are for. */
export const shadeColor = '#f0f2f6'

/** What stands beside and behind the text of a script. */
export const looks = {
  bar: { fill: '#b8bdc2' },
  rule: { fill: '#000000' },
  alternateBar: { fill: '#1919ec' },
  shade: { fill: shadeColor },
  box: { border: '#000000' },
  tickedBox: { border: '#000000', isTicked: true },
  /** Of a picture that is missing. */
  frame: { border: '#b8bdc2' },
} satisfies Record<string, Partial<PlacedBox>>
