import { postReport } from './error-reports'
import { at, set } from './places'
import { defineEffects, defineEvents, defineSubscriptions } from './registries'
import { event } from './types'

interface SupportMessage {
  text: string
  subject?: string
}

declare module './types' {
  interface UiState {
    supportMessage?: 'sending' | 'sent' | 'failed'
  }
  interface Effects {
    supportMessage: SupportMessage
  }
  interface Subscriptions {
    'support-message-state': () => UiState['supportMessage']
  }
  interface Events {
    /** What somebody was doing when the page broke, in their own words, for those who look after the service. */
    'send-support-message': SupportMessage
    'support-message-ended': { arrived: boolean }
  }
}

const state = (value: 'sending' | 'sent' | 'failed') => set(['ui', 'supportMessage'], value)

export const events = defineEvents({
  'send-support-message': (_context, message) => ({ dbUpdates: [state('sending')], supportMessage: message }),
  'support-message-ended': (_context, { arrived }) => ({ dbUpdates: [state(arrived ? 'sent' : 'failed')] }),
})

export const subscriptions = defineSubscriptions({ 'support-message-state': () => at('ui', 'supportMessage') })

export const effects = defineEffects({
  supportMessage: (system, { text, subject }) => {
    // Under a name that no text of a script has: those are left out of reports.
    const data = { message: text, about: subject, shown: system.db.fatalError?.message }
    void postReport(system, { kind: 'support--message', level: 'info', data }).then((arrived) =>
      system.dispatch(event('support-message-ended', { arrived })),
    )
  },
})
