import { defineEvents, event } from '#page/core'
import { relativeTimePhrase } from '#page/kit'

const hour = 3_600_000
const day = 24 * hour

/** How long before its end somebody is told, each time once. */
const warnings = [3 * day, hour]

export const events = defineEvents({
  /** A session that ends while somebody writes is renewed before, at a moment that they choose. */
  'watch-session-end': ({ db, now, translate }, { told = Number.POSITIVE_INFINITY }) => {
    const { deskData, sessionState, env } = db
    const endsAt = deskData?.signIn?.expiresAt
    // One that lasts as long as the browser goes on while it is used.
    if (!endsAt || endsAt <= now || env.sessionOnly || sessionState.reauthPending || sessionState.loggingOut)
      return undefined
    const left = endsAt - now
    const warning = warnings.findLast((before) => left <= before)
    const isNews = warning !== undefined && warning < told
    const next = warnings.find((before) => before < left) ?? 0
    const look = event('watch-session-end', { told: warning ?? told })
    return {
      dispatch: [
        ...(next > 0 ? [{ event: look, delayMs: Math.min(left - next, day) }] : []),
        ...(isNews
          ? [
              event('add-toast', {
                kind: 'warn',
                text: `${translate('reauth.why', 'To keep your account secure, you have to re-authenticate from time to time.')} ${translate(
                  'reauth.ends-in',
                  'You will be logged out in %1.',
                  [relativeTimePhrase(endsAt, { translate, now })],
                )}`,
                action: {
                  label: translate('reauth.title', 'Re-authenticate'),
                  event: event('request-reauthentication', {}),
                },
              }),
            ]
          : []),
      ],
    }
  },
})
