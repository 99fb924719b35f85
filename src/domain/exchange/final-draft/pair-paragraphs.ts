import type { Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { longestGrowth } from '#domain/operations/longest-growth'

/** What a paragraph says, for finding it again in a text that knows no ids. */
interface Signature {
  id: Id
  /** What another program calls it. */
  name: string | undefined
  kind: string
  text: string
  words: ReadonlySet<string>
}

const signatureOf = ({ id, kind, fdxId, ...texts }: Paragraph): Signature => {
  const { character, content, rightCharacter, rightContent } = texts
  const text = [character, content, rightCharacter, rightContent]
    .flatMap((part) => part?.text ?? [])
    .join('\n')
    .toLowerCase()
    .trim()
  const name = typeof fdxId === 'string' ? fdxId : undefined
  return { id, name, kind, text, words: new Set(text.split(/[^\p{L}\p{M}\p{N}]+/u).filter(Boolean)) }
}

const equalTexts = 1000
const leastInCommon = 0.5

const haveOtherNames = (a: Signature, b: Signature) => a.name !== undefined && b.name !== undefined && a.name !== b.name

/** How much two paragraphs are the same one; nothing where they aren't. */
function similarity(a: Signature, b: Signature): number | undefined {
  if (!a.text || !b.text || haveOtherNames(a, b)) return undefined
  if (a.text === b.text) return equalTexts
  if (a.kind !== b.kind) return undefined
  let common = 0
  for (const word of a.words) if (b.words.has(word)) common += 1
  const ratio = common / (a.words.size + b.words.size - common)
  return ratio >= leastInCommon ? ratio : undefined
}

type Pair = readonly [older: number, newer: number]

/** Texts that stand once in both versions, as far as they follow each other alike. */
function anchors(older: readonly Signature[], newer: readonly Signature[]): Pair[] {
  const placesOf = (signatures: readonly Signature[]) => {
    const places = new Map<string, number>()
    // -1 for what is there several times.
    signatures.forEach(({ text }, index) => void places.set(text, places.has(text) ? -1 : index))
    return places
  }
  const [before, now] = [placesOf(older), placesOf(newer)]
  const both = [...now].flatMap(([text, place]): Pair[] => {
    const old = before.get(text) ?? -1
    return text && old >= 0 && place >= 0 && !haveOtherNames(older[old]!, newer[place]!) ? [[old, place]] : []
  })
  const row = longestGrowth(both.map(([old]) => old))
  return both.filter((_pair, index) => row.has(index))
}

/** Cells of a table that is filled in well under a second. */
const largestTable = 1_000_000

/** The best way to go through two pieces of text side by side. */
function alignGap(older: readonly Signature[], newer: readonly Signature[]): Pair[] {
  const [height, width] = [older.length, newer.length]
  if (height === 0 || width === 0 || height * width > largestTable) return []
  const columns = width + 1
  const scores = new Float64Array((height + 1) * columns)
  const matches = new Uint8Array((height + 1) * columns)
  for (let row = 1; row <= height; row++)
    for (let column = 1; column <= width; column++) {
      const cell = row * columns + column
      const skipped = Math.max(scores[cell - columns]!, scores[cell - 1]!)
      const alike = similarity(older[row - 1]!, newer[column - 1]!)
      const matched = alike === undefined ? -1 : scores[cell - columns - 1]! + alike
      scores[cell] = Math.max(skipped, matched)
      matches[cell] = Number(matched >= skipped)
    }
  const pairs: Pair[] = []
  for (let [row, column] = [height, width]; row > 0 && column > 0; ) {
    const cell = row * columns + column
    if (matches[cell]) pairs.push([--row, --column])
    else if (scores[cell - columns]! >= scores[cell - 1]!) row -= 1
    else column -= 1
  }
  return pairs.reverse()
}

/** Pairs paragraphs of two versions by what they say: the newer one's id → the older one's. */
export function pairByText(older: readonly Paragraph[], newer: readonly Paragraph[]): Map<Id, Id> {
  const [before, now] = [older.map(signatureOf), newer.map(signatureOf)]
  const pairs = new Map<Id, Id>()
  let [row, column] = [0, 0]
  for (const [nextRow, nextColumn] of [...anchors(before, now), [before.length, now.length] as const]) {
    const gap = [before.slice(row, nextRow), now.slice(column, nextColumn)] as const
    for (const [a, b] of alignGap(...gap)) pairs.set(gap[1][b]!.id, gap[0][a]!.id)
    if (now[nextColumn]) pairs.set(now[nextColumn].id, before[nextRow]!.id)
    ;[row, column] = [nextRow + 1, nextColumn + 1]
  }
  return pairs
}
