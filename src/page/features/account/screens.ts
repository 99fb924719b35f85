import { set } from '#domain/operations'
import { defineEvents, type System, type TopicEffects } from '#page/core'

const at =
  (path: string): TopicEffects =>
  (_context, topic) => ({ navigate: { path: [path, ...topic.slice(1)].join('/'), topic } })

/** Where the screens for visitors stand in the address bar. */
export const enterTopic: Record<string, TopicEffects> = {
  login: (_context, topic) => ({ navigate: { path: '/login', topic } }),
  signup: at('/signup'),
  'password-reset': at('/password_reset'),
  welcome: (_context, topic) => ({
    navigate: { path: '/welcome', topic },
    dispatch: topic[1] === undefined ? [] : [['confirm-email', { token: topic[1] }]],
  }),
}

export const events = defineEvents({
  'account-deletion-seen': () => ({
    storage: { current: { 'account-deleted': undefined } },
    dispatch: [['switch-topic', { topic: ['login'] }]],
  }),
  'continue-after-sign-in': (_context, { path }) => ({ dbUpdates: [set(['continueAt'], path)] }),
})

/** A visitor who was sent to sign in by an address that needs an account gets there afterwards. */
export function rememberAddress({ db, dispatch }: System): void {
  const { pathname, search } = window.location
  const sentHere = db.topic[0] === 'login' && !db.currentAccount && !['/', '/login'].includes(pathname)
  if (sentHere) dispatch(['continue-after-sign-in', { path: pathname + search }])
}
