/*
 * Builds a function that maps the attributes of a run of text to the style that marks it as
 * changed. The options are read once per paragraph; the returned function then decides for each
 * run, first whether it is hidden, deleted or inserted, and only for insertions which colour
 * applies. Where a run says nothing of its insertion, the paragraph's own marks stand in.
 */
import { type Attributes, cursorColors, isRevisionColor, type Paragraph, revisionTextColors } from '#domain/document'
import type { TextStyle } from '#domain/layout'
import { lookUp } from '#domain/look-up'
import type { PdfOptions } from './request'

export type MarkOptions = Pick<
  PdfOptions,
  'showStars' | 'star' | 'colorText' | 'colorMode' | 'revisionColor' | 'authorColors'
>

const deletedStyle: TextStyle = { strike: true, color: '#ba5b62', background: '#fcdddc' }

/**
 * An absent or unknown name gets teal. Comparing entries keeps inherited property names from
 * matching.
 */
const authorColor = (name: string | undefined) =>
  (Object.entries(cursorColors).find(([own]) => own === name)?.[1] ?? cursorColors.teal).light

/** How changed text is told from the rest; nothing for text that stands as it was. */
export function changeStyle(paragraph: Paragraph, options: MarkOptions): (attrs: Attributes) => TextStyle | undefined {
  const { colorText, colorMode = 'by-author', revisionColor = 'blue', authorColors = {} } = options
  const isColored = colorText && colorMode !== 'none'

  function insertedColor(attrs: Attributes): string | undefined {
    const who = attrs['revised-mark'] ?? attrs.ins ?? paragraph.ins
    if (colorMode === 'by-type') return cursorColors.green.light
    // Of text from another program only its revision is known.
    if (colorMode === 'by-author' && isRevisionColor(who)) return revisionTextColors[who]
    if (colorMode === 'by-author') return authorColor(lookUp(authorColors, attrs['by'] ?? who))
    // Reached by the modes that colour by revision. A revision without a colour falls back to
    // revisionColor, as 'by-blue' does throughout; white gives no style.
    const revision = attrs['ins-revision'] ?? paragraph.insRevision ?? who
    const name = colorMode === 'by-blue' || !lookUp(revisionTextColors, revision) ? revisionColor : revision
    return name === 'white' ? undefined : lookUp(revisionTextColors, name)
  }

  return (attrs) => {
    // Tested first, so a hidden change stays unmarked even when it is a deletion.
    if (attrs['hidden-change']) return undefined
    // Deletion wins over insertion, and the strike remains when colours are off.
    if (attrs.del || paragraph.del) return isColored ? deletedStyle : { strike: true }
    if (!isColored || !(attrs.ins || attrs['revised-mark'] || paragraph.ins)) return undefined
    const color = insertedColor(attrs)
    return color ? { color } : undefined
  }
}
