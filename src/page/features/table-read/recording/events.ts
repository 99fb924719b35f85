/*
 * Carries an export from the first click to a finished recording, and handles stopping,
 * downloading and deleting. A local job per draft goes from preparing, by way of reviewing if a
 * voice is missing, to submitting. Its token travels with the steps, so a step of a replaced job
 * finds no match and does nothing. Statuses of the server are kept apart from the jobs and take
 * over once they report on the export. Handlers return db updates, messages and follow-up events,
 * and those events lead from one step to the next.
 */
import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { readAloud } from '#domain/table-read'
import { type AppDb, defineEvents, dissoc, event, set } from '#page/core'
import { isSynced } from '#page/sync'
import { remoteQuery } from '#protocol'
import { linesOf, readingSettings, usualPause } from '../lines'
import { isNews, jobOf } from './status'
import type { LocalJob } from './types'

/** Milliseconds until a job without an answer has failed. */
const longestWait = 60_000

/**
 * Undefined for a topic of another kind than drafts, which lets the handlers below stop early.
 */
const openDraft = ({ topic: [kind, draftId] }: AppDb): Id | undefined => (kind === 'drafts' ? draftId : undefined)

const showProgress = (draftId: Id | undefined) => set(['ui', 'tableReadExports', 'progressDraft'], draftId)
const setJob = (draftId: Id, job: LocalJob): PathOp => set(['ui', 'tableReadExports', 'jobs', draftId], job)
const removeJob = (draftId: Id): PathOp => dissoc(['ui', 'tableReadExports', 'jobs'], draftId)

/** The job of this step, as long as it is the one that counts and its draft is open. */
function jobAt(db: AppDb, { draftId, token }: { draftId: Id; token: Id }, ...states: LocalJob['state'][]) {
  const job = db.ui.tableReadExports?.jobs?.[draftId]
  // A late step fails one of three tests: another draft is open, a newer export has replaced the
  // token, or the job has moved on to a state the caller did not name.
  return openDraft(db) === draftId && job?.token === token && states.includes(job.state) ? job : undefined
}

export const events = defineEvents({
  'start-export': ({ db, newId }) => {
    const draftId = openDraft(db)
    if (!draftId) return undefined
    const job = jobOf(db.ui.tableReadExports ?? {}, draftId)
    // Reviewing counts as active, too, so this has to come before the test of isActive. The job
    // keeps its token, and the voice dialog opens again with the same submit step.
    if (job?.state === 'reviewing') {
      const next = event('submit-export', { draftId, token: job.token! })
      return { dbUpdates: [showProgress(undefined)], dispatchAfter: [event('open-voice-dialog', { next })] }
    }
    // Preparing, submitting or already with the server: no second export begins, the dialog shows
    // the running one and its status is asked for.
    if (job?.isActive) return { dbUpdates: [showProgress(draftId)], dispatchAfter: [event('refresh-export-status')] }
    // Nothing is running, or the last job is ready or failed. The new token cuts off steps still
    // under way from the job before.
    const step = { draftId, token: newId() }
    return {
      dbUpdates: [showProgress(draftId), setJob(draftId, { state: 'preparing', token: step.token })],
      dispatchAfter: [
        event('load-voices', { again: db.ui.voiceLibraryFailed === true, next: event('prepare-export', step) }),
      ],
      dispatch: [{ event: event('export-watchdog', step), delayMs: longestWait }],
    }
  },
  'prepare-export': ({ db, read, translate }, step) => {
    const { draftId, token } = step
    if (!jobAt(db, step, 'preparing')) return undefined
    const submit = event('submit-export', step)
    const isFailed = db.ui.voiceLibraryFailed === true || !read('provider-voices')?.length
    // With a voice for every character the dialog is skipped; an empty list of roles passes as
    // well.
    if (!isFailed && read('voice-roles').every(({ voiceId }) => voiceId)) return { dispatchAfter: [submit] }
    return {
      dbUpdates: [showProgress(undefined), setJob(draftId, { state: 'reviewing', token })],
      dispatchAfter: [event('auto-assign-voices'), event('open-voice-dialog', { next: submit })],
      dispatch: isFailed
        ? [
            event('add-toast', {
              kind: 'warn',
              heading: translate('recording.no-voices', 'Some voices couldn’t be assigned'),
              text: translate(
                'recording.choose-voices',
                'Choose voices for the unassigned characters before starting the table read.',
              ),
            }),
          ]
        : [],
    }
  },
  'submit-export': (context, step) => {
    const { db, read } = context
    const { draftId, token } = step
    // Submitting is accepted because this event comes again once the page is synced, and by then
    // the job already has that state.
    if (!db.document || !jobAt(db, step, 'preparing', 'reviewing', 'submitting')) return undefined
    const dbUpdates = [showProgress(draftId), setJob(draftId, { state: 'submitting', token })]
    if (!isSynced(db)) return { dbUpdates, whenSynced: { event: event('submit-export', step) } }
    const vocalized = readingSettings(context).vocalizedElements
    // The request names the paragraphs by id and carries no text, so the server has to know them
    // already. A pause of 0 is kept; the usual one stands in just for a missing setting.
    const request = {
      topic: db.topic,
      token,
      provider: read('voice-provider'),
      pause: readingSettings(context).pauseBetweenParagraphs ?? usualPause,
      paragraphIds: readAloud(linesOf(db.document), vocalized).map(({ id }) => id),
    }
    return {
      dbUpdates,
      analytics: [['table-read--read-through-started', {}]],
      channelMessages: [{ command: ['read-through-request', request], onFailure: event('export-refused', step) }],
      dispatch: [{ event: event('export-watchdog', step), delayMs: longestWait }],
    }
  },
  'export-refused': ({ db }, { error, ...step }) => ({
    dbUpdates: jobAt(db, step, 'submitting')
      ? [setJob(step.draftId, { state: 'failed', token: step.token, message: error?.message })]
      : [],
  }),
  'export-watchdog': ({ db, translate }, { draftId, token }) => {
    // Read without jobAt, since a job has to time out even while another draft is open. A job in
    // review or one that has failed is left alone.
    const job = db.ui.tableReadExports?.jobs?.[draftId]
    if (job?.token !== token || (job.state !== 'preparing' && job.state !== 'submitting')) return undefined
    const message = translate('table-read.no-answer', 'The server did not answer.')
    return { dbUpdates: [setJob(draftId, { state: 'failed', token, message })] }
  },
  'leave-export': ({ db }, step) => ({
    dbUpdates: db.ui.tableReadExports?.jobs?.[step.draftId]?.token === step.token ? [removeJob(step.draftId)] : [],
  }),
  'stop-export': ({ db }) => {
    const draftId = openDraft(db)
    if (!draftId) return undefined
    if (db.ui.tableReadExports?.jobs?.[draftId]) return { dbUpdates: [removeJob(draftId), showProgress(undefined)] }
    return { channelMessages: [{ command: ['stop-export', { draftId }], onFailure: event('export-not-stopped', {}) }] }
  },
  'export-not-stopped': ({ translate }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: translate('table-read.not-stopped', 'The export could not be stopped. Please try again.'),
      }),
    ],
  }),
  'export-status': ({ db }, status) => {
    const { draft: draftId, script: scriptId, state, token } = status
    const { jobs = {}, statuses = {} } = db.ui.tableReadExports ?? {}
    const [job, known] = [jobs[draftId], statuses[draftId]]
    if (!isNews(known, status, job)) return undefined
    const isRunning = state !== 'ready' && state !== 'failed'
    // The same finished export may be reported twice. Known as ready with export 1, another ready
    // with export 1 fetches nothing, while export 2 loads the script again.
    const isNewlyReady = state === 'ready' && !(known?.state === 'ready' && known.exportId === status.exportId)
    // The local job gives way if the message carries its token or shows a running export. A
    // finished status with another token leaves it in place, so the late end of an older export
    // does not wipe out a job that is just preparing.
    return {
      dbUpdates: [
        set(['ui', 'tableReadExports', 'statuses', draftId], status),
        ...(job && (job.token === token || isRunning) ? [removeJob(draftId)] : []),
      ],
      remoteFetches: isNewlyReady ? [{ ...remoteQuery('scripts', scriptId), force: true }] : [],
    }
  },
  'refresh-export-status': ({ db }) => {
    const draftId = openDraft(db)
    return draftId && db.ui.joined
      ? {
          channelMessages: [
            {
              command: ['refresh-export-status', { draftId }],
              onSuccess: event('export-status-refreshed', {}),
              onFailure: event('noop'),
            },
          ],
        }
      : undefined
  },
  'export-status-refreshed': ({ db }, { response }) => {
    const status = response?.status
    // What was ready before anybody looked stands in the list.
    const isOld = status?.state === 'ready' && !db.ui.tableReadExports?.statuses?.[status.draft]
    // Passing the answer on to export-status puts it through the same test of news as a pushed
    // message.
    return status && !isOld ? { dispatchAfter: [event('export-status', status)] } : undefined
  },
  'dismiss-export-status': ({ db }) => {
    const draftId = openDraft(db)
    const { jobs = {}, statuses = {} } = db.ui.tableReadExports ?? {}
    if (!draftId) return undefined
    if (jobs[draftId]) return { dbUpdates: [removeJob(draftId)] }
    const counter = statuses[draftId]?.counter
    // The flag is kept under the counter of the status, so it marks this status and not the draft
    // as a whole.
    return { dispatchAfter: counter ? [event('set-done-flag', { key: ['recording', String(counter)] })] : [] }
  },
  'download-recording': (_context, { exportId }) => ({
    backendRequests: [
      {
        request: ['fetch-recording', { exportId }],
        requestKey: `fetch-recording ${exportId}`,
        notifyError: true,
        onSuccess: event('recording-fetched', {}),
      },
    ],
  }),
  'recording-fetched': ({ read }, { response }) => {
    const name = read('current-script')?.title || 'Untitled'
    const file = response && { url: response.url, name, extension: 'mp3' }
    return { dispatchAfter: file ? [event('download-exported-file', file)] : [] }
  },
  'delete-recording': (_context, { exportId }) => ({
    backendRequests: [
      {
        request: ['delete-recording', { exportId }],
        requestKey: `delete-recording ${exportId}`,
        notifyError: true,
        onSuccess: event('recording-deleted', { exportId }),
      },
    ],
  }),
  'recording-deleted': ({ read }, { exportId }) =>
    read('export-job')?.exportId === exportId ? { dispatch: [event('dismiss-export-status')] } : undefined,
  'close-export-dialog': () => ({ dbUpdates: [showProgress(undefined)] }),
})
