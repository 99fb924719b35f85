import { at, defineSubscriptions, event, type TopicEffects } from '#page/core'
import { remoteQuery } from '#protocol'

/** What another website asks for, as its address says it. */
const addressOf = (query: string) => `/oauth/authorize?${query}`

/** Whoever has to sign in first comes back to the question. */
export const enterConsent: TopicEffects = ({ db }, topic) => {
  const path = addressOf(topic[1] ?? '')
  return db.currentAccount
    ? { navigate: { path, topic } }
    : {
        dispatch: [event('continue-after-sign-in', { path })],
        dispatchAfter: [event('switch-topic', { topic: ['login'] })],
      }
}

export const subscriptions = defineSubscriptions({
  'oauth-client': (id) => remoteQuery('oauth-clients', id),
  'csrf-token': () => at('csrfToken'),
})
