import {
  type Attributes,
  type RichText,
  richText,
  richTextRuns,
  subRichText,
  type TextRange,
  type TextRun,
} from '#domain/document'
import { commonEnd, commonStart, wordDiff } from '#domain/operations'
import type { ChangeRanges } from './change-ranges'

export interface ChangeMarkOptions {
  /** Whose changes they are. */
  owner?: string | true
  revision?: string
  noInsertions?: boolean
  noDeletions?: boolean
}

/** What deleted text keeps; notes, links and people in it are gone with it. */
const styles = ['b', 'i', 'u', 's', 'upper-case', 'text-color'] as const

const styleOf = (attrs: Attributes): Attributes =>
  Object.fromEntries(styles.flatMap((style) => (attrs[style] ? [[style, attrs[style]]] : [])))

/** The letters of a word that none of the older words has, as far as both begin and end alike. */
function newLetters(word: string, older: readonly string[]): [start: number, end: number] {
  let found: [number, number] = [0, word.length]
  for (const old of older) {
    const start = commonStart(old, word)
    const end = word.length - commonEnd(old, word, Math.min(old.length, word.length) - start)
    if (end - start < found[1] - found[0]) found = [start, end]
  }
  return found
}

/** Whoever makes another word of one is who wrote it, also where most of its letters stood there before. */
function rewrittenRuns(piece: RichText, replaced: string): readonly TextRun[] {
  const runs = richTextRuns(piece)
  const first = runs.find(({ attrs }) => attrs['by'])?.attrs['by']
  if (!first) return runs
  if (replaced === '') return runs.map((run) => ({ ...run, attrs: { by: first, ...run.attrs } }))
  const older = replaced.split(/\s+/)
  return [...piece.text.matchAll(/\S+|\s+/g)].flatMap(({ 0: word, index }) => {
    const [start, end] = newLetters(word, older)
    const [writer] = richTextRuns(subRichText(piece, index + start, end - start))
    const signed = subRichText(piece, index, word.length)
    return richTextRuns(signed).map((run) => ({ ...run, attrs: { ...run.attrs, by: writer?.attrs['by'] } }))
  })
}

const beginsAt = (spans: ChangeRanges['inserted'] = [], position: number) => spans.some(([start]) => start === position)

/** The newer text in which inserted words are marked and deleted ones have come back, marked. */
export function markedText(
  older: RichText,
  newer: RichText,
  { owner = true, revision, noInsertions, noDeletions }: ChangeMarkOptions = {},
  /** Changes that were marked before and don't show: what begins where one of them does gets no mark. */
  hidden?: ChangeRanges,
): RichText {
  if (older.text === newer.text) return newer
  const marks = (kind: 'ins' | 'del') => ({ [kind]: owner, ...(revision && { [`${kind}-revision`]: revision }) })
  const [inserted, deleted] = [marks('ins'), marks('del')]
  let text = ''
  const ranges: TextRange[] = []
  const add = (piece: string, attrs?: Attributes) => {
    if (attrs) ranges.push({ start: text.length, end: text.length + piece.length, attrs })
    text += piece
  }
  /** Most texts have no marks of their own; only the others need to be looked at run by run. */
  const addFrom = (
    source: RichText,
    start: number,
    piece: string,
    change: (own: Attributes) => Attributes | undefined,
    runsOf: (text: RichText) => readonly TextRun[] = richTextRuns,
  ) => {
    if (!source.ranges) add(piece, change({}))
    else for (const run of runsOf(subRichText(source, start, piece.length))) add(run.text, change(run.attrs))
  }
  let [pos, read, replaced] = [0, 0, '']
  for (const [side, piece] of wordDiff(older.text, newer.text)) {
    if (side < 0) {
      if (!noDeletions && !beginsAt(hidden?.deleted, pos))
        addFrom(older, read, piece, (own) => ({ ...styleOf(own), ...deleted }))
    } else {
      const before = replaced
      if (side > 0 && !noInsertions && !beginsAt(hidden?.inserted, pos))
        addFrom(
          newer,
          pos,
          piece,
          (own) => ({ ...own, ...inserted }),
          (text) => rewrittenRuns(text, before),
        )
      else addFrom(newer, pos, piece, (own) => newer.ranges && own)
      pos += piece.length
    }
    replaced = side < 0 ? piece : ''
    if (side <= 0) read += piece.length
  }
  return richText(text, ranges)
}
