import { type Attributes, type RichText, richText, richTextRuns, subRichText, type TextRange } from '#domain/document'
import { wordDiff } from '#domain/operations'
import type { ChangeRanges } from './change-ranges'

export interface ChangeMarkOptions {
  /** Whose changes they are. */
  owner?: string | true | undefined
  revision?: string | undefined
  noInsertions?: boolean | undefined
  noDeletions?: boolean | undefined
}

/** Changes of a paragraph that were marked before and don't show: what begins where one of them does gets no mark. */
export type HiddenChanges = Pick<ChangeRanges, 'inserted' | 'deleted'>

/** What deleted text keeps; notes, links and people in it are gone with it. */
const styles = ['b', 'i', 'u', 's', 'upper-case', 'text-color'] as const

const styleOf = (attrs: Attributes): Attributes =>
  Object.fromEntries(styles.flatMap((style) => (attrs[style] ? [[style, attrs[style]]] : [])))

const beginsAt = (spans: ChangeRanges['inserted'] = [], position: number) => spans.some(([start]) => start === position)

/** The newer text in which inserted words are marked and deleted ones have come back, marked. */
export function markedText(
  older: RichText,
  newer: RichText,
  { owner = true, revision, noInsertions, noDeletions }: ChangeMarkOptions = {},
  hidden?: HiddenChanges,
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
  ) => {
    if (!source.ranges) add(piece, change({}))
    else for (const run of richTextRuns(subRichText(source, start, piece.length))) add(run.text, change(run.attrs))
  }
  let [pos, read] = [0, 0]
  for (const [side, piece] of wordDiff(older.text, newer.text)) {
    if (side < 0) {
      if (!noDeletions && !beginsAt(hidden?.deleted, pos))
        addFrom(older, read, piece, (own) => ({ ...styleOf(own), ...deleted }))
    } else {
      const isMarked = side > 0 && !noInsertions && !beginsAt(hidden?.inserted, pos)
      addFrom(newer, pos, piece, (own) => (isMarked ? { ...own, ...inserted } : newer.ranges && own))
      pos += piece.length
    }
    if (side <= 0) read += piece.length
  }
  return richText(text, ranges)
}
