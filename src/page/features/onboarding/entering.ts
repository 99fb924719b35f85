import { type AppEvent, event, set, type TopicEffects } from '#page/core'
import type { Account } from '#protocol'
import type { WelcomeStep } from './types'

export const toDesk: AppEvent = event('switch-topic', { topic: ['desk'], force: true })

/** What a new account has to do next; whoever comes by a link in a mail confirms with it. */
function firstStep(account: Account | undefined, token: string | undefined): WelcomeStep {
  if (token || !account?.confirmed) return 'confirm'
  return account.complete ? 'question' : 'name'
}

/** By question. */
export const answersOf = (account: Account | undefined): Readonly<Record<string, unknown>> =>
  (account?.userSettings.welcome?.answers ?? {}) as Record<string, unknown>

export const enterWelcome: TopicEffects = ({ db }, topic) => {
  const [, token] = topic
  const account = db.currentAccount
  if (token === 'test')
    return {
      navigate: { path: '/test/welcome', topic },
      dbUpdates: [set(['ui', 'welcome'], { step: 'question', tried: {} })],
    }
  if (!token && account?.confirmed && account.userSettings.welcome?.setupDone) return { dispatch: [toDesk] }
  return {
    // A visitor may be asked whose the link is, and finds the question again.
    navigate: { path: token && !account ? `/welcome/${token}` : '/welcome', topic },
    dbUpdates: [set(['ui', 'welcome'], { step: firstStep(account, token) })],
    dispatch: token ? [event('confirm-email', { token })] : [],
  }
}
