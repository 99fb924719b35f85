import { type Paragraph, paragraphPlainText, type RichText, richTextOf, richtextKeys } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, wordDiff } from '#domain/operations'

/** A paragraph as it was when somebody commented on it; what they meant is highlighted, or it is all of it. */
export interface AnchorCopy {
  id: Id
  content: RichText
}

/** Where the words of an anchor stand now. */
export interface AnchorPlace {
  paragraphId: Id
  field: string
  start: number
  end: number
}

/** Paragraphs into which text of others went, when lines were cut or joined. */
export type TextMoves = ReadonlyMap<Id, ReadonlySet<Id>>

export type TextMovePair = readonly [from: Id, to: Id]

function anchorRange({ ranges = [] }: RichText): [start: number, end: number] | undefined {
  const marked = ranges.filter(({ attrs }) => attrs.highlight)
  if (marked.length === 0) return undefined
  return [Math.min(...marked.map(({ start }) => start)), Math.max(...marked.map(({ end }) => end))]
}

export const anchorText = ({ content }: AnchorCopy): string => content.text.slice(...(anchorRange(content) ?? []))

const isBlank = (text: string) => text.trim() === ''
const lettersIn = (text: string) => text.replace(/\s/g, '').length

/** Where an operation takes text from one paragraph into another. */
export function movedTexts([kind, params]: ParagraphOp): TextMovePair[] {
  if (kind === 'split')
    return isBlank(params.secondParagraph.content?.text ?? '') ? [] : [[params.id, params.secondParagraph.id]]
  if (kind === 'merge') {
    const { target, secondParagraph } = params
    // Somebody else may have cut that line already: what was commented on after it had joined is there then.
    return [
      [secondParagraph.id, target],
      [target, secondParagraph.id],
    ]
  }
  if (kind === 'remove-paragraphs-after' || kind === 'insert-paragraphs-after')
    return (params.goesOn ?? []).flatMap(({ id, toId }) => (id === toId ? [] : [[id, toId]]))
  return []
}

export function withMoves(moves: TextMoves, pairs: readonly TextMovePair[]): TextMoves {
  const isNew = ([from, to]: TextMovePair) => !moves.get(from)?.has(to)
  const added = pairs.filter(isNew)
  if (added.length === 0) return moves
  const all = new Map(moves)
  for (const [from, to] of added) all.set(from, new Set([...(all.get(from) ?? []), to]))
  return all
}

/** Every paragraph that text of this one may stand in, itself first. */
export function reachedFrom(id: Id, moves: TextMoves): ReadonlySet<Id> {
  const reached = new Set([id])
  // What is added to a set while it is walked is walked, too.
  for (const place of reached) for (const next of moves.get(place) ?? []) reached.add(next)
  return reached
}

interface Kept {
  start: number
  end: number
  letters: number
}

/** What is left in a text of a stretch that an older one had. */
function keptOf(older: string, newer: string, [start, end]: readonly [number, number]): Kept | undefined {
  const whole = newer.indexOf(older)
  if (whole >= 0) return { start: whole + start, end: whole + end, letters: lettersIn(older.slice(start, end)) }
  let [read, written, letters] = [0, 0, 0]
  let first: number | undefined
  let last = 0
  for (const [side, text] of wordDiff(older, newer)) {
    const { length } = text
    if (side === 0) {
      const [from, to] = [Math.max(start, read), Math.min(end, read + length)]
      const kept = to > from ? lettersIn(older.slice(from, to)) : 0
      if (kept > 0) {
        letters += kept
        first ??= written + from - read
        last = written + to - read
      }
    }
    if (side <= 0) read += length
    if (side >= 0) written += length
  }
  return first === undefined ? undefined : { start: first, end: last, letters }
}

/** With less than this share of its letters left, a text is gone: "the" and "a" stand everywhere. */
const enoughLeft = 1 / 4

/**
 * Where the words of an anchor are, however the text around them was edited, cut and joined; nothing when they are gone.
 * `candidates` are the paragraphs that they may be in, as `reachedFrom` names them. A comment on a whole paragraph stays
 * with it also when every word of it was written anew.
 */
export function findAnchor(
  { id, content }: AnchorCopy,
  candidates: Iterable<Id>,
  paragraphById: (id: Id) => Paragraph | undefined,
): AnchorPlace | undefined {
  const marked = anchorRange(content)
  const range = marked ?? ([0, content.text.length] as const)
  const needed = enoughLeft * lettersIn(content.text.slice(...range))
  let best: (AnchorPlace & { letters: number }) | undefined
  for (const paragraphId of needed > 0 ? candidates : []) {
    const paragraph = paragraphById(paragraphId)
    for (const field of paragraph ? richtextKeys(paragraph) : []) {
      const kept = keptOf(content.text, richTextOf(paragraph!, field)?.text ?? '', range)
      if (kept && kept.letters >= needed && kept.letters > (best?.letters ?? 0)) best = { paragraphId, field, ...kept }
    }
  }
  if (best) {
    const { letters: _letters, ...place } = best
    return place
  }
  const paragraph = marked ? undefined : paragraphById(id)
  if (!paragraph) return undefined
  // Of two speeches the second may be the only one.
  const field = ['content', ...richtextKeys(paragraph)].find((each) => !isBlank(paragraphPlainText(paragraph, each)))
  if (field === undefined && needed > 0) return undefined
  return { paragraphId: id, field: field ?? 'content', start: 0, end: paragraphPlainText(paragraph, field).length }
}
