import type { MarginRulerProps } from './margin-ruler'

interface Measures {
  /** In characters, from the page's left margin. */
  indent: number
  width: number
}

const narrowest = 30
const furthestRight = 64

/** How far the edges of a paragraph's text can go on the page, a character with each step. */
export function textEdges(
  { indent, width }: Measures,
  change: (measures: Measures) => void,
): Pick<MarginRulerProps, 'leftEdge' | 'rightEdge'> {
  const canShrink = width > narrowest
  return {
    leftEdge: {
      increase: canShrink && (() => change({ indent: indent + 1, width: width - 1 })),
      decrease: indent > 0 && (() => change({ indent: indent - 1, width: width + 1 })),
    },
    rightEdge: {
      increase: indent + width < furthestRight && (() => change({ indent, width: width + 1 })),
      decrease: canShrink && (() => change({ indent, width: width - 1 })),
    },
  }
}
