/** What the styles of a Word file say. One is often based on another. */
export interface WordStyle {
  name: string
  firstLine?: number
  line?: number
  /** Of headings, from 1. */
  level?: number
  /** The numbered list that its paragraphs are items of. */
  listId?: string
  listLevel?: number
  marks: ReadonlySet<string>
}

export const numberIn = (pattern: RegExp, xml: string): number | undefined => {
  const [, number] = pattern.exec(xml) ?? []
  return number === undefined ? undefined : Number(number)
}

/** How a paragraph stands, in twentieths of a point and in parts of a line. */
export function lookIn(xml: string): Pick<WordStyle, 'firstLine' | 'line'> {
  const firstLine = numberIn(/<w:ind\b[^>]*\bw:firstLine="(\d+)"/, xml)
  const line = numberIn(/<w:spacing\b[^>]*\bw:line="(\d+)"/, xml)
  return { ...(firstLine !== undefined && { firstLine }), ...(line !== undefined && { line }) }
}

/** Word counts levels from 0, and the tenth is text. */
function levelIn(xml: string): Pick<WordStyle, 'level'> {
  const level = numberIn(/<w:name w:val="heading (\d)"/i, xml) ?? numberIn(/<w:outlineLvl w:val="(\d)"/, xml)! + 1
  return Number.isNaN(level) ? {} : { level: level < 10 ? level : undefined }
}

function listIn(xml: string): Pick<WordStyle, 'listId' | 'listLevel'> {
  const [, listId] = /<w:numId w:val="(\d+)"/.exec(xml) ?? []
  const listLevel = numberIn(/<w:ilvl w:val="(\d)"/, xml)
  return { ...(listId !== undefined && { listId }), ...(listLevel !== undefined && { listLevel }) }
}

const marks = /<w:(b|i|strike|caps|vanish)(?: w:val="(\w+)")?\s*\/>/g
const isOff = (value: string | undefined) => /^(?:0|false|off)$/.test(value ?? '')

/** Which marks a piece says anything of, and whether they are on. */
export const marksIn = (xml: string): ReadonlyMap<string, boolean> =>
  new Map(Array.from(xml.matchAll(marks), ([, mark, value]) => [mark!, !isOff(value)]))

/** The id of a style that says nothing but a level, counted from 0. */
export const outlineStyle = (level: string | number): string => `outline level ${level}`

/** By the id of a style; the one of paragraphs that name none stands under an empty id. */
export type WordStyles = (id: string) => WordStyle

/** No program bases styles on each other so often. */
const deepest = 100

export function readStyles(xml: string): WordStyles {
  const written = new Map(
    Array.from({ length: 9 }, (_, level) => [outlineStyle(level), `<w:outlineLvl w:val="${level}"/>`]),
  )
  for (const [style, attributes] of xml.matchAll(/<w:style\b([^>]*)>[\s\S]*?<\/w:style>/g)) {
    written.set(/\bw:styleId="([^"]*)"/.exec(attributes!)?.[1] ?? '', style)
    if (/w:type="paragraph"/.test(attributes!) && /\bw:default="(?:1|true)"/.test(attributes!)) written.set('', style)
  }
  const usual = {
    name: '',
    marks: new Set<string>(),
    ...lookIn(/<w:pPrDefault>[\s\S]*?<\/w:pPrDefault>/.exec(xml)?.[0] ?? ''),
  }
  const known = new Map<string, WordStyle>()
  const styleOf = (id: string, depth = 0): WordStyle => {
    const found = depth > deepest ? usual : known.get(id)
    if (found) return found
    // Until its own is known: a damaged file may base styles on each other in a circle.
    known.set(id, usual)
    const own = written.get(id) ?? ''
    const [, basedOn] = /<w:basedOn w:val="([^"]*)"/.exec(own) ?? []
    const base = basedOn === undefined ? usual : styleOf(basedOn, depth + 1)
    const said = marksIn(own)
    const style = {
      ...base,
      ...lookIn(own),
      ...levelIn(own),
      ...listIn(own),
      name: /<w:name w:val="([^"]*)"/.exec(own)?.[1] ?? '',
      marks: new Set([...base.marks, ...said.keys()].filter((mark) => said.get(mark) ?? true)),
    }
    known.set(id, style)
    return style
  }
  return (id) => styleOf(id)
}
