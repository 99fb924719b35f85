import type { Id, Time } from '#domain/ids'
import { opParagraphIds, type ParagraphOp } from '#domain/operations'
import { type AppDb, at, defineEvents, type EffectsMap, event, type NoParams, set, uiValue } from '#page/core'
import type { StateValues } from '#protocol'

declare module '#page/core' {
  interface UiState {
    /** The paragraph in which text is on its way to becoming another, as input methods and dead keys write it. */
    composingIn?: Id
    /** Since when others' edits wait for that, or for what is being dragged. */
    heldBackSince?: Time
    /** What became of records during a drag. */
    heldRecords?: { since: Time; results: StateValues }
  }
  interface UiValues {
    /** Something is on its way from one place to another. */
    dragging: boolean
  }
  interface Events {
    'take-held-back': NoParams
  }
}

/** Some keyboards compose every word and leave the last one open. */
const longestWord = 4_000
/** Somebody may have taken a row up with the keyboard, and left. */
const longestDrag = 60_000

const waitsSince = (since: Time | undefined, now: Time, longest: number) => since === undefined || now - since < longest

/** Whether what is being composed may still keep others' edits waiting. */
export const mayHoldBack = (db: AppDb, now: Time): boolean =>
  db.ui.composingIn !== undefined && waitsSince(db.ui.heldBackSince, now, longestWord)

/** While something is dragged, nothing moves under the pointer, and it lands where it was shown. */
const isDragging = (db: AppDb, now: Time, since = db.ui.heldBackSince) =>
  uiValue(db, 'dragging') === true && waitsSince(since, now, longestDrag)

/** Whether edits wait already: those that come now wait behind them. */
export const holdsBack = (db: AppDb, now: Time): boolean =>
  db.ui.heldBackSince !== undefined && (isDragging(db, now) || mayHoldBack(db, now))

const movesParagraph = (op: ParagraphOp, id: Id) => {
  const [kind] = op
  if (kind === 'change-content' || kind === 'set-fields') return false
  return kind === 'paragraphs/move' || opParagraphIds([op]).has(id)
}

/**
 * Where others' edits take away or move the paragraph in which text is being composed, the browser would break that
 * off. They are left where they are, and asked for again when it is done; so are all that come during a drag.
 */
export function heldBack(db: AppDb, now: Time, ops: readonly ParagraphOp[]): EffectsMap | undefined {
  const { composingIn, heldBackSince } = db.ui
  const drags = isDragging(db, now) && ops.length > 0
  const composes =
    composingIn !== undefined && mayHoldBack(db, now) && ops.some((op) => movesParagraph(op, composingIn))
  if (!drags && !composes) return undefined
  if (heldBackSince !== undefined) return {}
  return {
    dbUpdates: [set(['ui', 'heldBackSince'], now)],
    dispatch: [{ event: event('take-held-back'), delayMs: drags ? longestDrag : longestWord }],
  }
}

/** The same for lists of records, such as the desk's. */
export function heldRecords(db: AppDb, now: Time, results: StateValues): EffectsMap | undefined {
  const held = db.ui.heldRecords
  if (!isDragging(db, now, held?.since)) return undefined
  return {
    dbUpdates: [
      set(['ui', 'heldRecords'], { since: held?.since ?? now, results: [...(held?.results ?? []), ...results] }),
    ],
    dispatch: held ? [] : [{ event: event('take-held-back'), delayMs: longestDrag }],
  }
}

export const events = defineEvents({
  'take-held-back': ({ db, now }) => {
    const { heldBackSince, heldRecords: records } = db.ui
    const isOver = heldBackSince !== undefined && !holdsBack(db, now)
    return {
      dispatchAfter: [
        ...(isOver ? [event('rejoin-topic')] : []),
        ...(records && !isDragging(db, now, records.since) ? [event('remote-query-result', { results: [] })] : []),
      ],
    }
  },
})

export const pathWatchers = {
  composing: { paths: [at('ui', 'composingIn')], event: event('take-held-back') },
  dragging: { paths: [at('ui', 'values', 'dragging')], event: event('take-held-back') },
} as const
