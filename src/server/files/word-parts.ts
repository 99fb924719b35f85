import { strFromU8 } from 'fflate'
import { highlightColors, paletteColor, paletteNames } from '#domain/document'
import type { LeftOut } from '#protocol'
import { marksIn, outlineStyle, type WordStyle, type WordStyles } from './word-styles'

// What the files inside a Word file say besides the text that is read from them.

const signs: readonly [what: LeftOut, part: RegExp, sign: RegExp][] = [
  ['comments', /^word\/document\.xml$/, /<w:commentReference\b/],
  ['changes', /^word\/document\.xml$/, /<w:(?:ins|del|moveFrom|moveTo)\b[^>]*>/],
  ['formulas', /^word\/document\.xml$/, /<m:oMath\b/],
  ['charts', /^word\/document\.xml$/, /<(?:c:chart|dgm:relIds)\b/],
  ['tables', /^word\/document\.xml$/, /<w:tbl>/],
  ['pictures', /^word\/_rels\/document\.xml\.rels$/, /Target="(?:[^"]*\/)?media\/[^"]+\.(?!png"|jpe?g"|gif")\w+"/i],
  // Most have the page's number alone, which every document has by itself.
  ['page-headers', /^word\/(?:header|footer)\d*\.xml$/, /<w:t(?: [^<>]*)?>[^<]*\p{L}/u],
]

/** What no document has a place for. */
export function leftOutOf(files: Readonly<Record<string, Uint8Array>>): LeftOut[] {
  const parts = Object.entries(files).filter(([name]) => signs.some(([, part]) => part.test(name)))
  const texts = parts.map(([name, bytes]) => [name, strFromU8(bytes)] as const)
  return signs.flatMap(([what, part, sign]) =>
    texts.some(([name, text]) => part.test(name) && sign.test(text)) ? what : [],
  )
}

/** Some paragraphs only say that they begin a page; it then ends by a break in front of their text. */
const withEveryPageBreak = (xml: string): string =>
  xml.replace(
    /<w:pageBreakBefore(?: w:val="(?:1|true|on)")?\s*\/>(?:(?!<\/w:pPr>|<w:pageBreakBefore)[\s\S])*<\/w:pPr>/g,
    '$&<w:r><w:br w:type="page"/></w:r>',
  )

const highlightOfFill = new Map(highlightColors.map((name) => [paletteColor(name, 20)?.slice(1).toLowerCase(), name]))

/** Word's own highlights are too bright to read on, so texts that leave from here have a coloured ground. */
const withHighlights = (xml: string): string =>
  xml.replace(/<w:shd\b[^>]*\bw:fill="([\da-f]{6})"[^>]*\/>/gi, (shade, fill: string) => {
    const highlight = highlightOfFill.get(fill.toLowerCase())
    return highlight ? `<w:highlight w:val="${highlight}"/>` : shade
  })

const usualInks = {
  c00000: 'red',
  ff0000: 'red',
  ffc000: 'orange',
  ffff00: 'yellow',
  '92d050': 'lime',
  '00b050': 'green',
  '00b0f0': 'cyan',
  '0070c0': 'blue',
  '002060': 'indigo',
  '7030a0': 'violet',
}

/** The colours of texts that leave from here, and those that Word offers for text. */
const inkNames = new Map<string | undefined, string>([
  ...Object.entries(usualInks),
  ...paletteNames.map((name) => [paletteColor(name, 70)?.slice(1).toLowerCase(), name] as const),
])

const inkFont = 'ink '
const hiddenFont = 'hidden'

function fontFor(properties: string): string | undefined {
  if (marksIn(properties).get('vanish')) return hiddenFont
  const [, color = ''] = /<w:color\b[^>]*\bw:val="([\da-f]{6})"/i.exec(properties) ?? []
  const ink = inkNames.get(color.toLowerCase())
  return ink && inkFont + ink
}

/**
 * The reader has no word for the colour of a text, nor for text that is hidden; the name of its typeface, which nobody
 * asks for, says it instead.
 */
const withTellingFonts = (xml: string): string =>
  xml.replace(/<w:rPr>([^<]*(?:<(?!\/?w:rPr>)[^<]*)*)<\/w:rPr>/g, (whole, properties: string) => {
    const font = fontFor(properties)
    return font ? `<w:rPr><w:rFonts w:ascii="${font}"/>${properties}</w:rPr>` : whole
  })

export const inkOf = (font: string | null | undefined): string | undefined =>
  font?.startsWith(inkFont) ? font.slice(inkFont.length) : undefined

export const isHiddenFont = (font: string | null | undefined): boolean => font === hiddenFont

/** A large first letter stands in a paragraph of its own in front of its text. */
const withFirstLetters = (xml: string): string =>
  xml.replace(
    /<w:p\b[^>]*><w:pPr>(?:(?!<\/w:pPr>)[\s\S])*?<w:framePr\b[^>]*\bw:dropCap="(?:drop|margin)"(?:(?!<\/w:pPr>)[\s\S])*<\/w:pPr>((?:(?!<\/w:p>)[\s\S])*)<\/w:p>(\s*<w:p\b[^>]*>(?:<w:pPr>(?:(?!<\/w:pPr>)[\s\S])*<\/w:pPr>)?)/g,
    '$2$1',
  )

/** These have their own look here. */
const hasOwnLook = ({ name, level }: WordStyle) =>
  level !== undefined || /title|quote|block text|caption|^foot|^end|^toc/i.test(name)

/** Whoever gives a line its level in the outline and no style for headings has a heading there all the same. */
const withHeadingsOfOutline = (xml: string, styleOf: WordStyles): string =>
  xml.replace(
    /<w:pPr>((?:(?!<\/?w:pPr)[\s\S])*?<w:outlineLvl w:val="([0-8])"\s*\/>)/g,
    (found, properties: string, level: string) => {
      const [named, style = ''] = /<w:pStyle w:val="([^"]*)"\s*\/>/.exec(properties) ?? ['']
      if (hasOwnLook(styleOf(style))) return found
      return `<w:pPr><w:pStyle w:val="${outlineStyle(level)}"/>${properties.replace(named, '')}`
    },
  )

const runStart =
  /<w:p[ >]|<w:pStyle w:val="([^"]*)"|(<w:r(?: [^<>]*)?>)(?:<w:rPr>((?:(?!<\/w:rPr>)[\s\S])*)<\/w:rPr>)?/g

/** What a style says of bold, italic and the like, said by each piece of text itself. Two styles that say it undo each other. */
function withMarksOfStyles(xml: string, styleOf: WordStyles): string {
  let paragraph: ReadonlySet<string> = new Set()
  return xml.replace(runStart, (found, style: string | undefined, run: string | undefined, look = '') => {
    if (run === undefined) {
      const own = style === undefined ? undefined : styleOf(style)
      paragraph = own && !hasOwnLook(own) ? own.marks : new Set()
      return found
    }
    const [, name] = /<w:rStyle w:val="([^"]*)"/.exec(look) ?? []
    const own = name === undefined ? new Set<string>() : styleOf(name).marks
    const said = marksIn(look)
    const added = [...paragraph, ...own].filter((mark) => !said.has(mark) && paragraph.has(mark) !== own.has(mark))
    return added.length ? `${run}<w:rPr>${look}${added.map((mark) => `<w:${mark}/>`).join('')}</w:rPr>` : found
  })
}

/** A part of a Word file in the words that the reader knows. The lines of a script are known by their styles alone. */
export function inKnownWords(xml: string, styleOf: WordStyles, isProse: boolean): string {
  const text = withFirstLetters(withHighlights(withEveryPageBreak(xml)))
  return withTellingFonts(withMarksOfStyles(isProse ? withHeadingsOfOutline(text, styleOf) : text, styleOf))
}
