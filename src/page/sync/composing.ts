import type { Id, Time } from '#domain/ids'
import { opParagraphIds, type ParagraphOp, set } from '#domain/operations'
import { type AppDb, defineEvents, type EffectsMap, event, type NoParams } from '#page/core'

declare module '#page/core' {
  interface UiState {
    /** The paragraph in which text is on its way to becoming another, as input methods and dead keys write it. */
    composingIn?: Id
    /** Since when others' edits wait for that. */
    heldBackSince?: Time
  }
  interface Events {
    'take-held-back': NoParams
  }
}

/** Some keyboards compose every word and leave the last one open. */
const longestWait = 4_000

/** Whether what is being composed may still keep others' edits waiting. */
export const mayHoldBack = ({ ui }: AppDb, now: Time): boolean =>
  ui.composingIn !== undefined && (ui.heldBackSince === undefined || now - ui.heldBackSince < longestWait)

const movesParagraph = (op: ParagraphOp, id: Id) => {
  const [kind] = op
  if (kind === 'change-content' || kind === 'set-fields') return false
  return kind === 'paragraphs/move' || opParagraphIds([op]).has(id)
}

/**
 * Where others' edits take away or move the paragraph in which text is being composed, the browser would break that
 * off. They are left where they are, and asked for again when it is done.
 */
export function heldBack(db: AppDb, now: Time, ops: readonly ParagraphOp[]): EffectsMap | undefined {
  const { composingIn, heldBackSince } = db.ui
  if (composingIn === undefined || !mayHoldBack(db, now) || !ops.some((op) => movesParagraph(op, composingIn)))
    return undefined
  if (heldBackSince !== undefined) return {}
  return {
    dbUpdates: [set(['ui', 'heldBackSince'], now)],
    dispatch: [{ event: event('take-held-back'), delayMs: longestWait }],
  }
}

export const events = defineEvents({
  'take-held-back': ({ db, now }) =>
    db.ui.heldBackSince === undefined || mayHoldBack(db, now) ? undefined : { dispatchAfter: [event('rejoin-topic')] },
})

export const pathWatchers = { composing: { paths: [['ui', 'composingIn']], event: event('take-held-back') } } as const
