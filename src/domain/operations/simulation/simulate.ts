/*
 * Plays a seeded random session of several writers against one server and returns the first
 * problem it meets. Writers edit, take back, send and hear in random turns; after that, rounds of
 * sending and hearing go on until all are quiet, and only then are the documents compared. Letters
 * typed and taken away are recorded on the way, so that the final document can be searched for
 * lost or doubled ones.
 */
import { pick, seededChoices } from '#domain/choices'
import type { Document, DocumentState } from '#domain/document/types'
import { applyOps } from '../compile'
import type { ParagraphOp } from '../types'
import { lettersIn, shownTexts, takenAway, textsOf } from './private-letters'
import { freshNames, type Hand, randomDocument, randomEdit } from './random-edits'
import { Server } from './server'
import { damages, sameDocument } from './sound'
import { Writer } from './writer'

export interface Case {
  seed: number
  writers?: number
  steps?: number
}

class Letters {
  readonly #typed = new Set<string>()
  readonly #takenAway = new Set<string>()

  type(value: unknown): void {
    for (const letter of lettersIn(value)) this.#typed.add(letter)
  }

  takeAway(state: DocumentState, ops: readonly ParagraphOp[]): void {
    // An operation names its places in the state left by those before it, so the state has to move
    // along with the loop.
    let now = state
    for (const op of ops) {
      for (const letter of lettersIn(takenAway(now, op))) this.#takenAway.add(letter)
      now = applyOps(now, [op])
    }
  }

  problem(document: Document): string | undefined {
    const found = lettersIn(textsOf(document))
    if (new Set(found).size < found.length) return 'a letter is there twice'
    const present = new Set(lettersIn(shownTexts(document)))
    // A letter counts as lost only if it was typed, isn't shown now and no recorded operation took
    // it away.
    const lost = [...this.#typed].find((letter) => !present.has(letter) && !this.#takenAway.has(letter))
    return lost ? `${lost} is lost` : undefined
  }
}

/**
 * What writers do decides what can be said of their letters in the end. Where two delete a text and both take that back,
 * a letter may return with more than one paragraph.
 */
export const manners = {
  typing: { keepsText: true },
  deleting: {},
  anything: { setsTexts: true },
} as const

/** How the changes of several people in one script meet. Returns what went wrong, if anything did. */
export function simulate({ seed, writers: count = 3, steps = 60 }: Case): string | undefined {
  // Document, manner, turns and edits all draw on this one sequence, so an added or moved draw
  // changes what a seed plays.
  const choose = seededChoices(seed)
  const manner = pick(choose, ['typing', 'deleting', 'anything'] as const)
  const letters = new Letters()
  const server = new Server(randomDocument({ choose, names: freshNames('A') }))
  // The letters of the starting document count as typed, so their loss is noticed too.
  letters.type(textsOf(server.document))
  const writers = Array.from({ length: count }, (_, index) => {
    const names = freshNames(String.fromCodePoint('B'.codePointAt(0)! + index))
    const hand: Hand = { choose, names, ...manners[manner] }
    return { writer: new Writer(server), hand }
  })
  try {
    for (let step = 0; step < steps; step++) {
      const { writer, hand } = pick(choose, writers)
      // A 5 takes back only in the manner 'anything'; in the others it falls through to sending,
      // as 6 and 7 do.
      const chance = choose(10)
      if (chance < 5) {
        const ops = randomEdit(writer.state, hand)
        letters.type(ops)
        // Has to come before `edit`, which replaces the state that these operations were made for.
        letters.takeAway(writer.state, ops)
        writer.edit(ops)
      } else if (chance < 6 && manner === 'anything') writer.takeBack(pick(choose, ['undo', 'undo', 'redo']))
      else if (chance < 8) writer.send()
      else writer.hear()
      if (writer.state.document?.order.length === 0) return 'somebody has no line to write in'
    }
    // A message accepted late in a round puts the writers before it behind the server's version
    // again, so one round may not be enough.
    for (let round = 0; writers.some(({ writer }) => !writer.isQuiet); round++) {
      if (round === 100) return 'somebody is left behind'
      for (const { writer } of writers) {
        writer.send()
        writer.hear()
      }
    }
  } catch (error) {
    return error instanceof Error ? error.stack : String(error)
  }
  const { document } = server
  if (!writers.every(({ writer }) => sameDocument(writer.state.document, document)))
    return 'somebody has another document than the server'
  if (document.order.length === 0) return 'the script has no line to write in'
  return damages(document)[0] ?? (manner === 'anything' ? undefined : letters.problem(document))
}
