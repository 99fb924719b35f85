/*
 * Keeps the mode's state at `ui.drunkMode`, whose presence means that the mode is on. Starting
 * creates it, refused keys and keystrokes change it only while it exists, and leaving or changing
 * the topic removes it.
 */
import {
  type AppDb,
  type AppEvent,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  type EffectsMap,
  event,
  set,
} from '#page/core'
import type { DrunkMode } from './types'

/** Older ones have faded away. */
const kept = 10
/** How long an encouragement stands. */
const messageTime = 3000

/**
 * The cast holds because the start supplies `keystrokes` and `encourage` the flags and the
 * counter; other updates merge into a state that exists.
 */
const update = (db: AppDb, changes: Partial<DrunkMode>) =>
  set(['ui', 'drunkMode'], { ...db.ui.drunkMode, ...changes } as DrunkMode)

/** Shows an encouragement, and takes it away again unless another one came meanwhile. */
function encourage(db: AppDb, changes: Partial<DrunkMode>): EffectsMap {
  // Say the mode starts with 1 and a key is refused a second later, giving 2. The first timer
  // comes at three seconds with 1, matches nothing, and the message stands until the second one at
  // four.
  const shown = (db.ui.drunkMode?.shown ?? 0) + 1
  return {
    dbUpdates: [update(db, { ...changes, message: true, backdrop: true, shown })],
    dispatch: [{ event: event('hide-drunk-message', { shown }), delayMs: messageTime }],
  }
}

/** Selects what was written since the start. */
function review({ ui }: AppDb): AppEvent | undefined {
  const { start } = ui.drunkMode ?? {}
  const { paragraphId, offset, orderPath } = ui.focusState ?? {}
  // Offset 0 is a real place, so the type is tested, not truthiness. Without a selection to make,
  // the exit just focuses the text again.
  if (!start || !paragraphId || !orderPath || typeof offset !== 'number') return undefined
  // Begun at offset 12 and now at 40 in the same paragraph, this selects 28 characters from 12 on.
  return start.paragraphId === paragraphId
    ? event('focus-paragraph', {
        paragraphId,
        orderPath,
        offset: start.offset,
        length: offset - start.offset,
        scroll: true,
      })
    : event('extend-pointer-selection', { paragraphId, orderPath, offset, anchor: start })
}

const focusAgain = ({ ui }: AppDb): AppEvent =>
  ui.focusState
    ? event('focus-paragraph', { ...ui.focusState, length: 0, scroll: true })
    : event('return-to-writing-place', { show: true })

export const events = defineEvents({
  'start-drunk-mode': ({ db }) => {
    const { paragraphId, offset } = db.ui.focusState ?? {}
    const start = paragraphId && typeof offset === 'number' ? { paragraphId, offset } : undefined
    return { ...encourage(db, { keystrokes: [], refusal: undefined, start }), dispatchAfter: [focusAgain(db)] }
  },
  'exit-drunk-mode': ({ db }, { review: reviewed = false }) => ({
    dbUpdates: [dissoc(['ui'], 'drunkMode')],
    dispatchAfter: [(reviewed && review(db)) || focusAgain(db)],
  }),
  'drunk-mode-key-refused': ({ db }, { kind }) => (db.ui.drunkMode ? encourage(db, { refusal: kind }) : undefined),
  'drunk-mode-keystroke': ({ db }, { key }) =>
    db.ui.drunkMode
      ? { dbUpdates: [update(db, { keystrokes: [...db.ui.drunkMode.keystrokes, key].slice(-kept) })] }
      : undefined,
  'hide-drunk-message': ({ db }, { shown }) =>
    db.ui.drunkMode?.shown === shown ? { dbUpdates: [update(db, { message: false, backdrop: false })] } : undefined,
  'forget-drunk-mode': ({ db }) => (db.ui.drunkMode ? { dbUpdates: [dissoc(['ui'], 'drunkMode')] } : undefined),
  'drunk-mode-overlay-click': ({ db }) => ({ dispatchAfter: [focusAgain(db)] }),
})

export const subscriptions = defineSubscriptions({ 'drunk-mode': () => at('ui', 'drunkMode') })
