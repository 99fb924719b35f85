import {
  type Attributes,
  type ElementFormat,
  linkTarget,
  paletteColor,
  type RichText,
  richTextRuns,
  subRichText,
} from '#domain/document'
import { type Run, type TextStyle, tabBlanks } from '#domain/layout'

/** In capitals as far as that leaves every letter one letter, so that places in the text stay what they are. */
export function capitals(text: string): string {
  const upper = text.toUpperCase()
  if (upper.length === text.length) return upper
  const letter = (own: string) => (own.toUpperCase().length === own.length ? own.toUpperCase() : own)
  return Array.from(text, letter).join('')
}

export const formatStyle = ({ bold, italic, underline, strikethrough, textColor }: ElementFormat): TextStyle => ({
  bold,
  italic,
  underline,
  strike: strikethrough,
  color: textColor && (paletteColor(textColor, 70) ?? textColor),
})

/** Only what a reader may open from a file is printed as a link; any other stays text. */
function openableLink(link: string | undefined): string | undefined {
  const target = link && linkTarget(link)
  return target && !target.startsWith('/') ? target : undefined
}

const linkColor = '#0000ff'

/** How marked text looks on paper. */
export function markStyle(attrs: Attributes): TextStyle {
  const link = openableLink(attrs.link)
  const color = attrs['text-color'] && paletteColor(attrs['text-color'], 70)
  const background = attrs.highlight && paletteColor(attrs.highlight, 20)
  return {
    ...(attrs.b && { bold: true }),
    ...(attrs.i && { italic: true }),
    ...((attrs.u || link) && { underline: true }),
    ...(attrs.s && { strike: true }),
    ...(color && { color }),
    ...(background && { background }),
    ...(link && { link, color: linkColor }),
    ...(attrs.footnote && { raised: true }),
  }
}

export interface RunOptions {
  style: TextStyle
  caps?: boolean
  footnoteLabels?: Readonly<Record<string, string>>
  /** Style that a change gives the text it touched. */
  changeStyle?: (attrs: Attributes) => TextStyle | undefined
}

/** A piece of a text as it is printed. */
export function textRuns(content: RichText, start: number, length: number, options: RunOptions): Run[] {
  const { style, caps, footnoteLabels, changeStyle } = options
  const shown = (text: string, upperCase = caps) => (upperCase ? capitals(text) : text).replaceAll('\t', tabBlanks)
  if (!content.ranges) {
    const text = shown(content.text.slice(start, start + length))
    return [{ ...style, ...changeStyle?.({}), text }]
  }
  return richTextRuns(subRichText(content, start, length)).map(({ text, attrs }) => ({
    ...style,
    ...markStyle(attrs),
    ...changeStyle?.(attrs),
    text: attrs.footnote ? (footnoteLabels?.[attrs.footnote] ?? text) : shown(text, caps || attrs['upper-case']),
  }))
}
