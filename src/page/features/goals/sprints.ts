import type { Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  type DelayedEvent,
  defineEvents,
  dissoc,
  event,
  keptInWindow,
  type System,
  saveSetting,
  set,
  setting,
  userSetting,
} from '#page/core'
import { scriptWords } from '../workspace'
import type { Sprint } from './types'

export const sprintKey = 'sprint'
/** Adds sprints and a break that are over at once, to try what comes then. */
export const shortSprints = 'short-sprints'
const usualLength = 25 * 60
const look = 3_000

const setSprint = (sprint: Sprint) => set(['ui', 'sprint'], sprint)

const follow = (sprint: Sprint, now: Time): DelayedEvent =>
  sprint.target === undefined
    ? { event: event('end-sprint', { run: sprint.run }), delayMs: 1000 * secondsLeft(sprint, now) }
    : { event: event('check-sprint-words', { run: sprint.run }), delayMs: look }

/** Of a sprint by time, without its breaks. */
export const secondsLeft = ({ seconds = 0, startedAt, break: pause }: Sprint, now: Time): number =>
  pause ? seconds : Math.max(0, Math.ceil(seconds - (now - startedAt) / 1000))

const lastLength = (db: AppDb) => userSetting(db, setting('goals', 'sprintLength')) ?? usualLength

const openDraft = ({ topic: [kind, id] }: AppDb) => (kind === 'drafts' ? id : undefined)

export const kept = keptInWindow(
  sprintKey,
  ({ ui }) => ui.sprint,
  (sprint) => event('resume-sprint', { sprint }),
)

/** What others write while it runs is none of its words. */
export function leaveOutOthers({ db, dispatch }: System, ops: readonly ParagraphOp[], before: AppDb): void {
  if (db.ui.sprint?.target === undefined || !ops.some(([, { remote }]) => remote)) return
  const words = scriptWords(db) - scriptWords(before)
  if (words !== 0) dispatch(event('leave-out-words', { words }))
}

export const events = defineEvents({
  'start-sprint': ({ db, now, newId }, { words, seconds, remember }) => {
    const length = words === undefined ? (seconds ?? db.ui.sprint?.length ?? lastLength(db)) : undefined
    const sprint: Sprint = {
      run: newId(),
      startedAt: now,
      ...(length === undefined
        ? { words, target: words, wordsBefore: scriptWords(db), draftId: openDraft(db) }
        : { seconds: length, length }),
    }
    return {
      dbUpdates: [setSprint(sprint)],
      analytics: [[`target-mode-started--${words === undefined ? 'seconds' : 'words'}`, {}]],
      dispatch: [
        event('close-ui-flag', { key: sprintKey }),
        follow(sprint, now),
        ...(remember && length !== undefined ? [saveSetting(setting('goals', 'sprintLength'), length)] : []),
      ],
    }
  },
  'stop-sprint': () => ({
    dbUpdates: [dissoc(['ui'], 'sprint')],
    dispatch: [event('close-ui-flag', { key: sprintKey }), event('set-focus-mode', { off: true })],
  }),
  'end-sprint': ({ db }, { run }) => (db.ui.sprint?.run === run ? { dispatch: [event('stop-sprint')] } : undefined),
  'keep-sprint': kept.keep,
  'resume-sprint': ({ now }, { sprint }) =>
    !sprint.break && sprint.target === undefined && secondsLeft(sprint, now) === 0
      ? { storage: { session: { [sprintKey]: undefined } } }
      : // What others wrote while the page was away stands in the script by now.
        {
          dbUpdates: [setSprint({ ...sprint, draftId: undefined })],
          dispatch: sprint.break ? [] : [follow(sprint, now)],
        },
  'check-sprint-words': ({ db, now }, { run }) => {
    const { sprint } = db.ui
    if (sprint?.run !== run) return undefined
    // Whoever comes back after a while may find what others wrote.
    if (!db.document)
      return { dbUpdates: [setSprint({ ...sprint, draftId: undefined })], dispatch: [follow(sprint, now)] }
    const written = scriptWords(db) - (sprint.wordsBefore ?? 0)
    const words = Math.max(0, (sprint.target ?? 0) - written)
    if (words === 0) return { dispatch: [event('stop-sprint')] }
    return {
      dbUpdates: words === sprint.words ? [] : [setSprint({ ...sprint, words })],
      dispatch: [follow(sprint, now)],
    }
  },
  'leave-out-words': ({ db }, { words }) => {
    const { sprint } = db.ui
    return sprint && { dbUpdates: [setSprint({ ...sprint, wordsBefore: (sprint.wordsBefore ?? 0) + words })] }
  },
  'take-sprint-along': ({ db }) => {
    const { sprint } = db.ui
    const draftId = openDraft(db)
    if (sprint?.target === undefined || sprint.draftId === draftId) return undefined
    const written = sprint.target - (sprint.words ?? 0)
    return { dbUpdates: [setSprint({ ...sprint, draftId, wordsBefore: scriptWords(db) - written })] }
  },
  'take-a-break': ({ db, now, newId }) => {
    const { sprint } = db.ui
    if (!sprint || sprint.break || sprint.target !== undefined) return undefined
    const seconds = secondsLeft(sprint, now)
    return {
      dbUpdates: [setSprint({ ...sprint, run: newId(), seconds, break: { since: now } })],
      dispatch: [event('close-ui-flag', { key: sprintKey })],
    }
  },
  'start-break': ({ db, now }, { seconds }) => {
    const { sprint } = db.ui
    return sprint && { dbUpdates: [setSprint({ ...sprint, break: { since: now, until: now + 1000 * seconds } })] }
  },
  'continue-writing': ({ db, now, newId }) => {
    if (!db.ui.sprint?.break) return undefined
    const { break: _over, ...sprint } = { ...db.ui.sprint, run: newId(), startedAt: now }
    return { dbUpdates: [setSprint(sprint)], dispatch: [follow(sprint, now)] }
  },
})
