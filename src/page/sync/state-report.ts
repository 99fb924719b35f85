import { set } from '#domain/operations'
import { defineEffects, defineEvents, type NoParams, recentLog, type System } from '#page/core'
import { redact, type StateReport } from '#protocol'
import { sendWebRequest } from './web-request'

declare module '#page/core' {
  interface UiState {
    reportStatus?: 'running' | 'done' | 'error'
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

/** What can be written down: views keep elements, functions and handles in the state, too. */
function plain(value: unknown): unknown {
  if (typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)) return value
  if (Array.isArray(value)) return value.map(plain)
  if (value instanceof Set) return new Set([...value].map(plain))
  if (typeof value !== 'object' || value === null || Object.getPrototypeOf(value) !== Object.prototype) return undefined
  if ('$$typeof' in value) return undefined
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, plain(inner)]))
}

export const events = defineEvents({
  'upload-debug-state': ({ db }, { force, reason }) =>
    db.ui.reportStatus === 'running' && !force
      ? undefined
      : { dbUpdates: [set(['ui', 'reportStatus'], 'running')], stateReport: { reason } },
  'debug-state-uploaded': () => ({ dbUpdates: [set(['ui', 'reportStatus'], 'done')] }),
  'debug-state-refused': () => ({ dbUpdates: [set(['ui', 'reportStatus'], 'error')] }),
})

function report({ db, history }: System, reason: StateReport['reason']) {
  return redact(plain({ reason, state: db, events: history, log: recentLog })) as StateReport
}

export const effects = defineEffects({
  stateReport: (system, { reason }) =>
    void sendWebRequest(system, {
      method: 'POST',
      path: '/debug/state',
      params: report(system, reason),
      onSuccess: ['debug-state-uploaded'],
      onFailure: ['debug-state-refused'],
    }),
})
