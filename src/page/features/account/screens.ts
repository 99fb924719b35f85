import { defineEvents, event, formState, keptInWindow, type System, set, type TopicEffects } from '#page/core'

/** A screen for visitors. What they send next needs a CSRF token, so it is asked for at once. */
const visitorScreen =
  (path: string): TopicEffects =>
  ({ db }, topic) => ({
    navigate: { path, topic },
    dispatch: db.csrfToken === undefined ? [event('check-session', {})] : [],
  })

export const enterTopic: Record<string, TopicEffects> = {
  login: visitorScreen('/login'),
  signup: visitorScreen('/signup'),
  'password-reset': visitorScreen('/password_reset'),
}

/** What a visitor came for, also when the page is loaded anew on the way. */
export const kept = keptInWindow(
  'continue-at',
  (db) =>
    db.continueAt === undefined
      ? undefined
      : { path: db.continueAt, invitationToken: formState(db, 'signup').invitationToken },
  (wanted) => event('continue-after-sign-in', wanted),
)

export const events = defineEvents({
  'keep-wanted': kept.keep,
  'account-deletion-seen': () => ({
    storage: { current: { 'account-deleted': undefined } },
    dispatch: [event('switch-topic', { topic: ['login'] })],
  }),
  'continue-after-sign-in': (_context, { path, invitationToken }) => ({
    dbUpdates: [set(['continueAt'], path), set(['ui', 'forms', 'signup', 'invitationToken'], invitationToken)],
  }),
})

/** A visitor who was sent to sign in by an address that needs an account gets there afterwards. */
export function rememberAddress({ db, dispatch }: System): void {
  const { pathname, search } = window.location
  const sentHere = db.topic[0] === 'login' && !db.currentAccount && !['/', '/login'].includes(pathname)
  if (sentHere) dispatch(event('continue-after-sign-in', { path: pathname + search }))
}
