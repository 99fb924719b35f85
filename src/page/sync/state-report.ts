/*
 * Posts the page's state, event history and recent log to the server as one debug report. The
 * event handler decides whether a request leads to that post, to a lighter error report, to a
 * notice or to nothing. The effect builds the report and sends it, and the outcome comes back as
 * an event that settles `reportStatus`.
 */
import { defineEffects, defineEvents, event, type NoParams, recentLog, reportable, type System, set } from '#page/core'
import type { StateReport } from '#protocol'
import { sendWebRequest } from './web-request'

declare module '#page/core' {
  interface UiState {
    reportStatus?: 'running' | 'done' | 'error'
    /** The first request without `force` tells only what was done last. */
    crumbsReported?: boolean
  }
  interface Effects {
    stateReport: { reason: StateReport['reason'] }
  }
  interface Events {
    /** Sends what the page knows to those who look after the service, without secrets. */
    'upload-debug-state': { force?: boolean; reason: StateReport['reason'] }
    'debug-state-uploaded': NoParams
    'debug-state-refused': NoParams
  }
}

export const events = defineEvents({
  'upload-debug-state': ({ db, translate }, { force, reason }) => {
    const asked = reason === 'user_debug'
    // Comes before the `crumbsReported` step, so a request turned down here doesn't use up the
    // first one. Only `user_debug` gets an answer; other reasons end silently.
    if (!db.env.clientConfig?.crashReport?.enabled) {
      const text = translate('reports.off', 'This server takes no error reports.')
      return asked ? { dispatch: [event('add-toast', { kind: 'info', text, duration: 4000 })] } : undefined
    }
    // Without `force`, the first request sets the flag and the second goes on to the upload; a
    // forced one skips this and leaves the flag alone.
    if (!force && !db.ui.crumbsReported)
      return { dbUpdates: [set(['ui', 'crumbsReported'], true)], reportError: { kind: 'crumbs', level: 'info' } }
    const text = translate('reports.sending', 'Sending report...')
    return {
      dbUpdates: [set(['ui', 'reportStatus'], 'running')],
      stateReport: { reason },
      dispatch: asked ? [event('add-toast', { kind: 'info', text, duration: 3000 })] : [],
    }
  },
  'debug-state-uploaded': () => ({ dbUpdates: [set(['ui', 'reportStatus'], 'done')] }),
  'debug-state-refused': () => ({ dbUpdates: [set(['ui', 'reportStatus'], 'error')] }),
})

function report({ db, history }: System, reason: StateReport['reason']) {
  return reportable({ reason, state: db, events: history, log: recentLog }) as StateReport
}

export const effects = defineEffects({
  stateReport: (system, { reason }) =>
    void sendWebRequest(system, {
      method: 'POST',
      path: '/debug/state',
      params: report(system, reason),
      onSuccess: event('debug-state-uploaded'),
      onFailure: event('debug-state-refused'),
    }),
})
