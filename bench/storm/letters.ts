import type { Document, DocumentState } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { lettersIn, shownTexts, takenAway, textsOf } from '#domain/operations/simulation/private-letters'

/** Those that were typed into a text that was there, in the order in which that was done. */
export const lettersTyped = (ops: readonly ParagraphOp[]): string[] =>
  ops.flatMap(([kind, params]) =>
    kind === 'change-content' ? params.textOps.flatMap((edit) => ('insert' in edit ? lettersIn(edit.insert) : [])) : [],
  )

const isBehind = (text = '', one: string, next: string) =>
  one !== '' && next !== '' && text.includes(next) && text.indexOf(one) > text.indexOf(next)

interface Typed {
  at: number
  /** The machine on which it was done. */
  by: string
}

/** Every letter that was typed, when and where, and whether it may be gone in the end. */
export class Letters {
  readonly typed = new Map<string, Typed>()
  readonly mayBeLost = new Set<string>()
  /** Letters that were typed right beside each other, in the order in which one reads them. */
  readonly #pairs: (readonly [string, string])[] = []

  type(value: unknown, typed: Typed): void {
    for (const letter of lettersIn(value)) if (!this.typed.has(letter)) this.typed.set(letter, { ...typed })
  }

  /** The machine slept for so long, and did nothing for what had been typed there. */
  delay(name: string, by: number): void {
    if (by > 0) for (const typed of this.typed.values()) if (typed.by === name) typed.at += by
  }

  /** All from a machine since then. */
  typedOn(name: string, since: number): string[] {
    return [...this.typed].flatMap(([letter, { at, by }]) => (by === name && at > since ? [letter] : []))
  }

  /** Between which letters somebody typed others. */
  place({ document }: DocumentState, ops: readonly ParagraphOp[]): void {
    const [[kind, params], ...others] = ops as [ParagraphOp, ...ParagraphOp[]]
    if (kind !== 'change-content' || params.field || others.length > 0) return
    const [edit, ...more] = params.textOps
    if (!edit || !('insert' in edit) || more.length > 0) return
    const { text = '' } = document?.paragraphs[params.id]?.content ?? {}
    const near = text.slice(0, edit.pos).at(-1) ?? ''
    this.#pairs.push([near, edit.insert], [edit.insert, text[edit.pos] ?? ''])
  }

  begin(document: Document): void {
    this.type(textsOf(document), { at: Number.NEGATIVE_INFINITY, by: '' })
  }

  /** Somebody who saw them took them away. */
  takeAway(state: DocumentState, ops: readonly ParagraphOp[]): void {
    let now = state
    for (const op of ops) {
      for (const letter of lettersIn(takenAway(now, op))) this.mayBeLost.add(letter)
      now = applyOps(now, [op])
    }
  }

  /** `handedOver`: what those wrote last who had lost their right. */
  problem(document: Document, handedOver: string, isOrdered: boolean): string | undefined {
    const found = lettersIn(textsOf(document))
    const twice = found.find((letter, index) => found.indexOf(letter) < index)
    if (twice) return `${twice} is there twice`
    const moved =
      isOrdered &&
      this.#pairs.find(([one, next]) =>
        textsOf(document)
          .flat()
          .some((text) => isBehind(text, one, next)),
      )
    if (moved) return `${moved[0]} stood before ${moved[1]}`
    const present = new Set(lettersIn(shownTexts(document)))
    const lost = [...this.typed.keys()].find(
      (letter) => !present.has(letter) && !this.mayBeLost.has(letter) && !handedOver.includes(letter),
    )
    return lost ? `${lost} is lost` : undefined
  }
}
