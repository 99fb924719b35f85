/*
 * Runs the guided lessons and the short celebration after each. A lesson with a film hands over to
 * the video player; the others put a guide in `ui.skillCenter`, where the place in its list of
 * steps is the state that the handlers here share. The interceptor compares events with what the
 * current step waits for and dispatches an advance on a match. The advance looks for the next step
 * that is still to do, and when none is left, completion records what was learned, closes the
 * guide and plays timed events that end by clearing that record.
 */
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  dissoc,
  type EventContext,
  event,
  type Interceptor,
  set,
} from '#page/core'
import { type Step, skillById } from './content'
import { isDeed, type SkillId } from './types'

/**
 * The three delays are in milliseconds and all count from the moment `skill-complete` returns its
 * effects, not from one another. Their order matters more than their size.
 */
const celebrateAfter = 900
/**
 * It has to come before `nextAfter`: hiding changes the `learned` record, and once `tutorial-next`
 * has removed that, the handler has nothing to mark as hidden. With 1900 and 2500 the hidden state
 * lasts 600 ms.
 */
const hideAfter = 1900
const nextAfter = 2500

/**
 * Leaving a guide only sets `visible` to false, so its id and step stay in the db. Whoever asks
 * for the running guide has to go through here, or a closed one would still count.
 */
const guideOf = (db: AppDb) => (db.ui.skillCenter?.guide?.visible ? db.ui.skillCenter.guide : undefined)

/**
 * Undefined in three cases: no guide, a closed one, or one that still shows its intro and so has
 * no step yet.
 */
function stepOf(db: AppDb): Step | undefined {
  const { id, step } = guideOf(db) ?? {}
  // Compared with undefined, not tested for truth, because 0 is a valid step: the first.
  return id === undefined || step === undefined ? undefined : skillById[id].steps[step]
}

/** Leads to the first step from there on that isn't done already, or to the end. */
function goOn({ read }: EventContext, id: SkillId, from: number) {
  const { steps } = skillById[id]
  // `place` is the index in the whole list, so the result can be stored as it is. A step without
  // `isSo` never counts as done already and is always shown. With `from` 1 and an `isSo` that
  // holds for step 1, the guide goes from step 0 straight to step 2.
  const step = steps.findIndex(({ isSo }, place) => place >= from && !isSo?.(read))
  // No id goes along here, so `skill-complete` takes it from the visible guide. That guide must
  // not be closed before the event is handled.
  if (step < 0) return { dispatch: [event('skill-complete')] }
  // The guide is replaced as a whole, so nothing of an earlier lesson stays in it. The events in
  // `start` belong to the step that was found; those of skipped steps are not dispatched.
  return {
    dbUpdates: [set(['ui', 'skillCenter', 'guide'], { id, step, visible: true })],
    dispatch: steps[step]!.start ?? [],
  }
}

/** A guide goes on when somebody has done what it says, whichever way. */
export const followGuide: Interceptor = ({ db, event: happened }, effects) => {
  // The empty object stands in when no step is current, so that `done` is simply undefined and the
  // effects pass through unchanged.
  const { done } = stepOf(db) ?? {}
  if (!done || !isDeed(done, happened)) return effects
  // The event that matched travels along, so that `tutorial-advance` can check it again against
  // the step that is current by then.
  const advance: AppEvent = event('tutorial-advance', { event: happened })
  // The advance is appended to what the handler has already asked to dispatch. Without the spread
  // of the old list, the event that a guide waits for would lose its own follow-ups.
  return { ...effects, dispatch: [...(effects.dispatch ?? []), advance] }
}

/** Whoever has begun something goes on with it. */
const isBusy = () =>
  document.activeElement?.closest('dialog, [role=menu], input, textarea, [contenteditable=true]') != null

/**
 * Handlers change nothing themselves: they return effects, or a falsy value when there is nothing
 * to do. Completion runs on a clock: at once the lesson is recorded, the guide closed and the
 * animation shown, at 900 ms comes the confetti unless `noConfetti` is set, at 1900 the animation
 * hides, at 2500 the record goes. Analytics are sent only if a guide was visible, so a film that
 * ends without one reports nothing. `resume-guide` puts a guide back as it is given and dispatches
 * no `start` events.
 */
export const events = defineEvents({
  'enter-skill-center': () => undefined,
  'start-skill': (context, { id, recommended }) => {
    const { film, intro, title } = skillById[id]
    // Only a recommended lesson gives way to an open dialog, a menu or a text field that has the
    // focus. One that somebody chose starts in any case.
    if (recommended && isBusy()) return undefined
    if (film) {
      // A film sets no guide, so the id has to be in the event itself. A recommended film also
      // brings `noConfetti`; otherwise the spread adds nothing.
      const next = event('skill-complete', { id, ...(recommended && { noConfetti: true }) })
      // The completion is handed to the player as `next` and isn't dispatched here, so starting a
      // film doesn't yet count as learning it.
      return { dispatch: [event('videos/start', { key: film, title: context.translate(...title), recommended, next })] }
    }
    // With an intro, the guide is stored without a step and no step's `start` events run yet. It
    // waits for a `tutorial-advance`, which then begins at step 0.
    return intro ? { dbUpdates: [set(['ui', 'skillCenter', 'guide'], { id, visible: true })] } : goOn(context, id, 0)
  },
  'resume-guide': (_context, { guide }) => ({ dbUpdates: [set(['ui', 'skillCenter', 'guide'], guide)] }),
  'tutorial-advance': (context, cause) => {
    // Read from the db at the time of this event, which may already be a step further than when
    // the advance was dispatched.
    const guide = guideOf(context.db)
    // One press may be several events.
    const isOver = 'event' in cause && !isDeed(stepOf(context.db)?.done ?? {}, cause.event)
    // After an intro there is no step, so -1 + 1 begins at 0; from step 2 the search begins at 3.
    // If one press gives two events that both fit step 0, the first moves the guide to step 1, and
    // the second is dropped unless step 1 waits for it too. An advance without an `event` in it
    // skips this check.
    return guide && !isOver ? goOn(context, guide.id, (guide.step ?? -1) + 1) : undefined
  },
  'tutorial-exit': ({ db }) => guideOf(db) && { dbUpdates: [set(['ui', 'skillCenter', 'guide', 'visible'], false)] },
  'skill-complete': ({ db }, { id = guideOf(db)?.id, noConfetti }) =>
    id && {
      dbUpdates: [set(['ui', 'skillCenter', 'learned'], { id })],
      analytics: guideOf(db) ? [['skills-completed', { id }]] : [],
      dispatch: [
        event('skill-mark-completed', { skill: id }),
        event('tutorial-exit'),
        event('skill-completion-animation', { state: 'shown' }),
        ...(noConfetti ? [] : [{ event: event('open-ui-flag', { key: 'confetti' }), delayMs: celebrateAfter }]),
        { event: event('skill-completion-animation', { state: 'hidden' }), delayMs: hideAfter },
        { event: event('tutorial-next'), delayMs: nextAfter },
      ],
    },
  'skill-completion-animation': ({ db }, { state }) => {
    const { learned } = db.ui.skillCenter ?? {}
    // The spread keeps the id beside the new state. When the record is already gone, nothing is
    // written, so a late event can't bring back half a record without an id.
    return learned && { dbUpdates: [set(['ui', 'skillCenter', 'learned'], { ...learned, state })] }
  },
  'tutorial-next': () => ({ dbUpdates: [dissoc(['ui', 'skillCenter'], 'learned')] }),
})
