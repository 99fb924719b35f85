import type { CSSProperties } from 'react'
import { type ElementFormat, type ElementKind, paletteColor } from '#domain/document'

/**
 * Room beyond a line's last character. Widths are rounded to parts of a pixel, and a line that is exactly full must not
 * lose its last word for that.
 */
const slack = 0.4

const cells = (count: number) => `calc(${count} * var(--cell))`

const decoration = ({ underline, strikethrough }: ElementFormat) =>
  [underline && 'underline', strikethrough && 'line-through'].filter(Boolean).join(' ')

/** The look of a kind. One that somebody else made up may be several names, and gets the looks of none of them. */
export const kindClass = (kind: ElementKind): string => `kind-${kind.replace(/\s+/g, '-')}`

/** The height of a paragraph's first line, for what stands beside it. */
export const firstLine = ({ lineHeight = 1, fontScale = 1 }: ElementFormat): CSSProperties | undefined =>
  lineHeight * fontScale === 1
    ? undefined
    : { ['--first-line' as string]: `calc(${lineHeight * fontScale} * var(--line))` }

/** Widths count characters of the text's own size; those of headings are larger than the page's. */
const cellsOf = ({ width = 60, fontScale = 1 }: ElementFormat) => width * Math.max(1, fontScale)

/** As `textStyle`, for a text that is set in from the right. */
export function mirroredStyle(format: ElementFormat): CSSProperties {
  const room = `(var(--page-text) - ${format.indent ?? 0} * var(--cell))`
  const own = `${cellsOf(format)} * var(--cell)`
  const left = `max(0px, ${room} - ${own})`
  return {
    ...textStyle(format),
    width: `calc(min(${own}, ${room}) + ${slack} * var(--cell))`,
    marginLeft: left,
    ['--text-indent' as string]: left,
  }
}

const known = new WeakMap<ElementFormat, CSSProperties>()

/** How a paragraph's text stands on the page grid. */
export function textStyle(format: ElementFormat): CSSProperties {
  const found = known.get(format)
  if (found) return found
  const { indent = 0, firstIndent, lineHeight, fontScale, align, bold, italic, caps, textColor } = format
  // The room lies on the side that the text doesn't keep to.
  const before = align === 'right' ? slack : align === 'center' ? slack / 2 : 0
  const line = decoration(format)
  const style: CSSProperties & Record<'--text-indent', string> = {
    marginLeft: cells(indent - before),
    // What stands within the text but belongs to the whole sheet counts from here.
    '--text-indent': cells(indent - before),
    width: cells(cellsOf(format) + slack),
    ...(firstIndent && { textIndent: `calc(${firstIndent} * var(--first-indent, var(--cell)))` }),
    ...(fontScale && { fontSize: `${fontScale}em` }),
    ...(lineHeight && { lineHeight: `calc(${lineHeight} * var(--line-factor))` }),
    ...(align && align !== 'left' && { textAlign: align }),
    ...(bold && { fontWeight: 700 }),
    ...(italic && { fontStyle: 'italic' }),
    ...(caps && { textTransform: 'uppercase' }),
    ...(line && { textDecoration: line }),
    ...(textColor && { color: paletteColor(textColor, 70) ?? textColor }),
  }
  known.set(format, style)
  return style
}
