import { dissoc, set } from '#domain/operations'
import { type AppDb, type DelayedEvent, defineEvents, event, userSetting } from '#page/core'
import { scriptWords } from '../workspace'
import type { Sprint } from './types'

export const sprintKey = 'sprint'
const usualLength = 25 * 60
const look = 3_000

const setSprint = (sprint: Sprint) => set(['ui', 'sprint'], sprint)

const follow = ({ run, seconds, target }: Sprint): DelayedEvent =>
  target === undefined
    ? { event: event('end-sprint', { run }), delayMs: 1000 * (seconds ?? 0) }
    : { event: event('check-sprint-words', { run }), delayMs: look }

/** Of a sprint by time, without its breaks. */
export const secondsLeft = ({ seconds = 0, startedAt, break: pause }: Sprint, now: number): number =>
  pause ? seconds : Math.max(0, Math.ceil(seconds - (now - startedAt) / 1000))

const lastLength = (db: AppDb) => (userSetting(db, ['goals', 'sprintLength']) as number | undefined) ?? usualLength

export const events = defineEvents({
  'start-sprint': ({ db, now, newId }, { words, seconds, remember }) => {
    const length = words === undefined ? (seconds ?? db.ui.sprint?.length ?? lastLength(db)) : undefined
    const sprint: Sprint = {
      run: newId(),
      startedAt: now,
      ...(length === undefined ? { words, target: words, wordsBefore: scriptWords(db) } : { seconds: length, length }),
    }
    return {
      dbUpdates: [setSprint(sprint)],
      dispatch: [
        event('close-ui-flag', { key: sprintKey }),
        follow(sprint),
        ...(remember && length !== undefined
          ? [event('set-user-setting', { path: ['goals', 'sprintLength'], value: length })]
          : []),
      ],
    }
  },
  'stop-sprint': () => ({
    dbUpdates: [dissoc(['ui'], 'sprint')],
    dispatch: [event('close-ui-flag', { key: sprintKey }), event('set-focus-mode', { off: true })],
  }),
  'end-sprint': ({ db }, { run }) => (db.ui.sprint?.run === run ? { dispatch: [event('stop-sprint')] } : undefined),
  'check-sprint-words': ({ db }, { run }) => {
    const { sprint } = db.ui
    if (sprint?.run !== run) return undefined
    if (!db.document) return { dispatch: [follow(sprint)] }
    const written = scriptWords(db) - (sprint.wordsBefore ?? 0)
    const words = Math.max(0, (sprint.target ?? 0) - written)
    if (words === 0) return { dispatch: [event('stop-sprint')] }
    return { dbUpdates: words === sprint.words ? [] : [setSprint({ ...sprint, words })], dispatch: [follow(sprint)] }
  },
  'take-sprint-along': ({ db }) => {
    const { sprint } = db.ui
    if (sprint?.target === undefined) return undefined
    const written = sprint.target - (sprint.words ?? 0)
    return { dbUpdates: [setSprint({ ...sprint, wordsBefore: scriptWords(db) - written })] }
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
    return { dbUpdates: [setSprint(sprint)], dispatch: [follow(sprint)] }
  },
})
