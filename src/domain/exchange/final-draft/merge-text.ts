import { capsKinds } from '#domain/document/elements'
import { emptyRichText, joinRichTexts, markRange, richTextRuns, subRichText } from '#domain/document/rich-text'
import type { Attributes, ElementKind, RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import { wordDiff } from '#domain/operations/word-diff'

/**
 * Marks that a file can carry; all others are none of its business. That a text was revised comes with the letters that are
 * new: of the others the script knows it itself.
 */
const carried = ['b', 'i', 'u', 's', 'upper-case', 'highlight', 'text-color'] as const

/** Where each visible letter stands, deleted text left out; behind them the end. */
function visiblePlaces(text: RichText): number[] {
  const places: number[] = []
  let position = 0
  for (const run of richTextRuns(text)) {
    for (let index = 0; index < run.text.length; index++) if (!run.attrs.del) places.push(position + index)
    position += run.text.length
  }
  return [...places, text.text.length]
}

/** The attributes of every letter. */
const attributesOf = (text: RichText): Attributes[] =>
  richTextRuns(text).flatMap((run) => Array.from({ length: run.text.length }, () => run.attrs))

function markChanges(before: Attributes = {}, after: Attributes = {}): Attributes | undefined {
  const changed = carried.filter((mark) => before[mark] !== after[mark])
  return changed.length > 0 ? Object.fromEntries(changed.map((mark) => [mark, after[mark]])) : undefined
}

interface Versions {
  /** As it stands in the script. */
  current?: RichText
  /** What a file says of it, before and after it was edited elsewhere. */
  written?: RichText
  revised?: RichText
}

/** Brings into a text what was changed of it in a file. Letters that stayed keep their marks, links and notes. */
export function mergeText(
  { current = emptyRichText, written = emptyRichText, revised = emptyRichText }: Versions,
  kind: ElementKind,
): RichText {
  const isCaps = capsKinds.has(kind)
  const shown = ({ text }: RichText) => {
    const upper = isCaps ? text.toUpperCase() : text
    return upper.length === text.length ? upper : text
  }
  const [before, after] = [shown(written), shown(revised)]
  if (before === after && equal(written.ranges, revised.ranges)) return current
  const places = visiblePlaces(current)
  // A letter that has two capitals: nobody can tell any more which is which.
  if (places.length !== written.text.length + 1) return before === after ? current : revised
  const [marksBefore, marksAfter] = [attributesOf(written), attributesOf(revised)]
  const pieces: RichText[] = []
  let [old, now] = [0, 0]
  for (const [side, text] of wordDiff(before, after)) {
    if (side === 1) pieces.push(subRichText(revised, now, text.length))
    if (side === 0) {
      const start = old === 0 ? 0 : places[old]!
      let piece = subRichText(current, start, places[old + text.length]! - start)
      for (let index = 0; index < text.length; index++) {
        const changes = markChanges(marksBefore[old + index], marksAfter[now + index])
        if (changes) piece = markRange(piece, places[old + index]! - start, 1, changes)
      }
      pieces.push(piece)
    }
    if (side <= 0) old += text.length
    if (side >= 0) now += text.length
  }
  return joinRichTexts('', pieces)
}
