import type { RichText } from '#domain/document'

/** Edits that follow each other this quickly are one step. */
const pause = 600

/** Undo of one text that stands outside the document. */
export class InputHistory {
  readonly #undo: RichText[] = []
  #redo: RichText[] = []
  #last = Number.NEGATIVE_INFINITY

  changed(before: RichText, now = performance.now()): void {
    if (now - this.#last > pause) this.#undo.push(before)
    this.#last = now
    this.#redo = []
  }

  /** The text to go back to, or forward. */
  step(current: RichText, backwards: boolean): RichText | undefined {
    const [from, to] = backwards ? [this.#undo, this.#redo] : [this.#redo, this.#undo]
    const text = from.pop()
    if (text) to.push(current)
    this.#last = Number.NEGATIVE_INFINITY
    return text
  }
}
