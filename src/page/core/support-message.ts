import { set } from '#domain/operations'
import { postReport } from './error-reports'
import { defineEffects, defineEvents, defineSubscriptions } from './registries'
import { event } from './types'

declare module './types' {
  interface UiState {
    supportMessage?: 'sending' | 'sent' | 'failed'
  }
  interface Effects {
    supportMessage: { text: string }
  }
  interface Subscriptions {
    'support-message-state': () => UiState['supportMessage']
  }
  interface Events {
    /** What somebody was doing when the page broke, in their own words, for those who look after the service. */
    'send-support-message': { text: string }
    'support-message-ended': { arrived: boolean }
  }
}

const state = (value: 'sending' | 'sent' | 'failed') => set(['ui', 'supportMessage'], value)

export const events = defineEvents({
  'send-support-message': (_context, { text }) => ({ dbUpdates: [state('sending')], supportMessage: { text } }),
  'support-message-ended': (_context, { arrived }) => ({ dbUpdates: [state(arrived ? 'sent' : 'failed')] }),
})

export const subscriptions = defineSubscriptions({ 'support-message-state': () => ['ui', 'supportMessage'] })

export const effects = defineEffects({
  supportMessage: (system, { text }) => {
    // Under a name that no text of a script has: those are left out of reports.
    const data = { message: text, shown: system.db.fatalError?.message }
    void postReport(system, { kind: 'support--message', level: 'info', data }).then((arrived) =>
      system.dispatch(event('support-message-ended', { arrived })),
    )
  },
})
