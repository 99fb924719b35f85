/*
 * Puts the numbers of list items into the XML of a Word file as text, and later takes them out of
 * the text that was read from it. Going in, the numbering part is parsed into lists, then
 * paragraphs are visited in document order while running counts are kept for each kind of list.
 * Each finished label goes between two marker characters, and only these markers tie the two
 * exported functions together.
 */
import { deleteRange, insertWithMarks, type RichText } from '#domain/document'
import { numberIn, type WordStyles } from './word-styles'

// Word counts the items of its lists as it draws them: the text holds none of the numbers.

interface Level {
  start: number
  format: string
  /** "%1." or "%1.%2". */
  label: string
}

interface List {
  /** Lists of one kind count on for each other. */
  kind: string
  levels: ReadonlyMap<number, Level>
  /** Where this one begins anew. */
  starts: ReadonlyMap<number, number>
}

const textIn = (pattern: RegExp, xml: string): string => pattern.exec(xml)?.[1] ?? ''

const levelsIn = (xml: string): Map<number, Level> =>
  new Map(
    Array.from(xml.matchAll(/<w:lvl\b[^>]*\bw:ilvl="(\d)"[^>]*>[\s\S]*?<\/w:lvl>/g), ([level, index]) => [
      Number(index),
      {
        start: numberIn(/<w:start w:val="(\d+)"/, level) ?? 0,
        format: textIn(/<w:numFmt\b[^>]*\bw:val="(\w+)"/, level) || 'decimal',
        label: textIn(/<w:lvlText\b[^>]*\bw:val="([^"]*)"/, level),
      },
    ]),
  )

function readLists(xml: string): ReadonlyMap<string, List> {
  const kinds = new Map(
    Array.from(
      xml.matchAll(/<w:abstractNum\b[^>]*\bw:abstractNumId="(\d+)"[^>]*>[\s\S]*?<\/w:abstractNum>/g),
      ([kind, id]) => [id!, levelsIn(kind)],
    ),
  )
  // Levels that a list defines itself come last in the merge, so they replace those of its kind
  // with the same index.
  return new Map(
    Array.from(xml.matchAll(/<w:num\b[^>]*\bw:numId="(\d+)"[^>]*>([\s\S]*?)<\/w:num>/g), ([, id, list = '']) => {
      const kind = textIn(/<w:abstractNumId w:val="(\d+)"/, list)
      const starts = list.matchAll(/<w:lvlOverride\b[^>]*\bw:ilvl="(\d)"[^>]*>\s*<w:startOverride w:val="(\d+)"/g)
      return [
        id!,
        {
          kind,
          levels: new Map([...(kinds.get(kind) ?? []), ...levelsIn(list)]),
          starts: new Map(Array.from(starts, ([, level, start]) => [Number(level), Number(start)])),
        },
      ]
    }),
  )
}

const romans = Object.entries({
  m: 1000,
  cm: 900,
  d: 500,
  cd: 400,
  c: 100,
  xc: 90,
  l: 50,
  xl: 40,
  x: 10,
  ix: 9,
  v: 5,
  iv: 4,
  i: 1,
})

const mostRoman = 3999

/**
 * The signs must stay in falling order, pairs like "iv" among them: 14 takes "x", leaves 4, then
 * takes "iv".
 */
function roman(number: number): string {
  if (number > mostRoman) return String(number)
  let [rest, written] = [number, '']
  for (const [sign, value] of romans) for (; rest >= value; rest -= value) written += sign
  return written
}

/** After "z" comes "aa", and after that "bb". */
const letters = (number: number) =>
  number > 0 && number <= 26 * 9
    ? String.fromCharCode(97 + ((number - 1) % 26)).repeat(Math.ceil(number / 26))
    : String(number)

/**
 * A format that has no entry here is written in plain digits.
 */
const signs: Readonly<Record<string, (number: number) => string>> = {
  lowerLetter: letters,
  upperLetter: (number) => letters(number).toUpperCase(),
  lowerRoman: roman,
  upperRoman: (number) => roman(number).toUpperCase(),
}

const inSigns = (format: string | undefined, number: number) => signs[format ?? '']?.(number) ?? String(number)

/** Stands on both sides of a number that Word would draw; no text has this sign. */
const edge = '\uFDD0'
const numberInText = new RegExp(`${edge}([^${edge}]*)${edge}`, 'g')

/** A text and the number before it. Those of other cells of a row stay where they are. */
export function withoutNumber(written: RichText): { number: string; content: RichText } {
  let number = ''
  // Goes from the last mark to the first, because each edit shifts the text behind it and the
  // positions were all found beforehand.
  const content = [...written.text.matchAll(numberInText)].reduceRight(
    (text, { 0: mark, 1: label = '', index: pos }) => {
      const rest = deleteRange(text, { pos, delete: mark })
      if (pos > 0) return insertWithMarks(rest, { pos, insert: `${label} ` })
      number = label
      return rest
    },
    written,
  )
  return { number, content }
}

/**
 * Captures only the properties before a tracked change, so that a former style or list inside it
 * is not taken for the present one.
 */
const paragraphStart =
  /<w:pPr>((?:(?!<w:pPrChange|<\/w:pPr>)[\s\S])*)(?:<w:pPrChange\b[\s\S]*?<\/w:pPrChange>\s*)?<\/w:pPr>/g

/** The text of a Word file with the number of each item in front of it. */
export function withNumbers(xml: string, numbering: string, styleOf: WordStyles): string {
  const lists = readLists(numbering)
  if (lists.size === 0) return xml
  const counts = new Map<string, number[]>()
  const begun = new Set<string>()
  return xml.replace(paragraphStart, (found, properties: string) => {
    const style = styleOf(textIn(/<w:pStyle w:val="([^"]*)"/, properties))
    // A paragraph's own id wins over its style's, even "0", which is a non-empty string.
    const listId = textIn(/<w:numId w:val="(\d+)"/, properties) || style.listId
    const list = lists.get(listId ?? '')
    const at = numberIn(/<w:ilvl w:val="(\d)"/, properties) ?? style.listLevel ?? 0
    const level = list?.levels.get(at)
    // Leaves before any count is touched, so bullets neither advance nor reset the numbers around
    // them.
    if (!list || !level || level.format === 'bullet' || level.format === 'none') return found
    const count = counts.get(list.kind) ?? []
    counts.set(list.kind, count)
    const start = list.starts.get(at)
    const isNew = start !== undefined && !begun.has(`${listId} ${at}`)
    begun.add(`${listId} ${at}`)
    // Forgets deeper levels: after counts of 2 and 3, an item at level 0 leaves only 3, and the
    // next one at level 1 begins anew.
    count.length = Math.min(count.length, at + 1)
    // A list may open at a deeper level; the skipped outer ones then take their start values, as
    // the label may name them.
    for (let outer = 0; outer < at; outer++) count[outer] ??= list.levels.get(outer)?.start ?? 1
    // A start override counts only the first time this list reaches the level; later items add
    // one.
    count[at] = isNew ? start : count[at] === undefined ? level.start : count[at] + 1
    // Places in a label count from one, levels from zero: "%1.%2" with counts 2 and 4 in decimal
    // gives "2.4".
    const label = level.label.replace(/%(\d)/g, (_sign, place) =>
      inSigns(list.levels.get(Number(place) - 1)?.format, count[Number(place) - 1] ?? 1),
    )
    return `${found}<w:r><w:t xml:space="preserve">${edge}${label}${edge}</w:t></w:r>`
  })
}
