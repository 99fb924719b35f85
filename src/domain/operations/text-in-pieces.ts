import { joinRichTexts, splitRichText } from '#domain/document/rich-text'
import type { RichText } from '#domain/document/types'

/** Longer pieces are cut in two. */
const mostMarks = 60
const mostLetters = 2000

function cut(text: RichText): RichText[] {
  const { length } = text.text
  const marks = text.ranges?.length ?? 0
  if (marks <= mostMarks && length <= mostLetters) return [text]
  const middle = marks > mostMarks ? text.ranges![marks >> 1]!.start : length >> 1
  return splitRichText(text, middle).flatMap(cut)
}

/** A text for many changes: in pieces, so that each change looks only at the marks around it. */
export class TextInPieces {
  readonly #pieces: RichText[]

  constructor(text: RichText) {
    this.#pieces = cut(text)
  }

  get whole(): RichText {
    return joinRichTexts('', this.#pieces)
  }

  /** Changes the part of the text that holds a span; `change` is told where that part begins. */
  change(from: number, to: number, change: (part: RichText, start: number) => RichText): void {
    const pieces = this.#pieces
    let [first, start] = [0, 0]
    while (first < pieces.length - 1 && start + pieces[first]!.text.length <= from)
      start += pieces[first++]!.text.length
    let [behind, end] = [first, start]
    do end += pieces[behind++]!.text.length
    while (behind < pieces.length && end < to)
    const part = joinRichTexts('', pieces.slice(first, behind))
    pieces.splice(first, behind - first, ...cut(change(part, start)))
  }
}
