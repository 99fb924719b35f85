/*
 * Types into the first paragraph by itself, one small random edit at a time. Each step counts
 * itself in `ui.randomTypist`, sends its edit and schedules the next step 12 to 61 ms later, until
 * the steps are used up or something stops the run.
 */
import { emptyRichText, paragraphById, type RichText } from '#domain/document'
import type { TextOp } from '#domain/operations'
import { defineEvents, event, type NoParams, set } from '#page/core'

declare module '#page/core' {
  interface UiState {
    randomTypist?: { step: number; stopped?: boolean }
  }
  interface Events {
    /** One edit of the first paragraph by somebody who hits any key; the next ones follow. */
    'random-edit-step': NoParams
    'stop-random-edits': NoParams
  }
}

const steps = 50
const letters = 'etaoin shrdlu'
/**
 * Gives a whole number from 0 to limit - 1, so it can serve as an index.
 */
const below = (limit: number) => Math.floor(Math.random() * limit)

function randomTextOp({ text }: RichText): TextOp {
  // The + 1 allows the place after the last character: 'abc' takes an insert at 0 to 3.
  const insert = { pos: below(text.length + 1), insert: letters[below(letters.length)]! }
  if (text === '') return insert
  const pos = below(text.length)
  // At least 1 and never past the end: with 10 characters and `pos` 7 it is 1 to 3.
  const length = 1 + below(text.length - pos)
  switch (below(4)) {
    case 0:
      return { pos, delete: text.slice(pos, pos + Math.min(length, 3)) }
    case 1:
      return { pos, retain: length, attrs: { b: true } }
    default:
      return insert
  }
}

export const events = defineEvents({
  'random-edit-step': ({ db }) => {
    const { fatalError, document, env, ui } = db
    const { step = 0, stopped } = ui.randomTypist ?? {}
    const id = document?.order[0]
    // A stop takes effect here, as the step already scheduled still arrives. Clearing the state
    // lets a later run begin at 0.
    if (fatalError || !id || ui.syncError?.shown || stopped || step >= steps)
      return { dbUpdates: [set(['ui', 'randomTypist'], undefined)] }
    const content = paragraphById(db, id)?.content ?? emptyRichText
    // The line comes and goes meanwhile, and stands in the end.
    const flips = below(100) < 5 || (step === steps - 1 && !env.connected)
    return {
      dbUpdates: [set(['ui', 'randomTypist'], { step: step + 1 })],
      channel: flips ? (env.connected ? 'disconnect' : 'connect') : undefined,
      dispatchAfter: [event('change-content', { id, textOps: [randomTextOp(content)] })],
      dispatch: [{ event: event('random-edit-step'), delayMs: 12 + below(50) }],
    }
  },
  'stop-random-edits': () => ({ dbUpdates: [set(['ui', 'randomTypist', 'stopped'], true)] }),
})
