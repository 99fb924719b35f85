import type { Call } from '../call'
import type { Id, StateValues } from '../terms'

/** POST "/debug/state" */
export interface StateReport {
  reason: 'sync' | 'user_debug' | 'reauth'
  state: unknown
  events: unknown[]
}

export interface ServiceCalls {
  'track-event': Call<{ name: string; properties?: object }>
  'provoke-failure': Call
}

export interface ServicePushes {
  'server-message': {
    id: Id
    title: string
    message: string
    buttons: { label: string; event?: object; events?: object[]; primary?: boolean }[]
  }
  'upgrade-required': { minimumVersion: string; later?: true }
  'disconnect-warning': { seconds: number }
  /** By its owner in another window, or by who administers it. */
  'account-deleted': Record<never, never>
  /** Stored like a query's answer. */
  'records-changed': { queryResults: StateValues }
}
