/*
 * Keeps whole texts on two stacks: an edit joins the steps it continues on the undo stack, and
 * stepping moves the current text to the opposite stack. The caller has to put the returned text
 * in place.
 */
import type { RichText } from '#domain/document'
import { joinTextOps, type TextOp } from '#domain/operations'
import { stepsContinuedBy, type TextStep } from '#page/core'

interface Step extends TextStep {
  /** The text without it. */
  before: RichText
}

/** Undo of one text that stands outside the document. */
export class InputHistory {
  readonly #undo: Step[] = []
  #redo: RichText[] = []

  changed(before: RichText, textOps: readonly TextOp[], at = performance.now()): void {
    const edit: Step = { before, textOps, at }
    const count = stepsContinuedBy(edit, this.#undo.at(-1), this.#undo.at(-2))
    // With a count of 0 nothing is taken off and the edit stands alone; otherwise the oldest
    // step's text is kept.
    const step = [...this.#undo.splice(this.#undo.length - count), edit].reduce((step, next) => ({
      ...next,
      before: step.before,
      textOps: joinTextOps(step.textOps, next.textOps),
    }))
    // Edits that cancel each other out once joined leave no step.
    if (step.textOps.length > 0) this.#undo.push(step)
    this.#redo = []
  }

  /** The text to go back to, or forward. */
  step(current: RichText, backwards: boolean): RichText | undefined {
    const text = backwards ? this.#undo.pop()?.before : this.#redo.pop()
    if (text && backwards) this.#redo.push(current)
    else if (text) this.#undo.push({ before: current, textOps: [] })
    return text
  }
}
