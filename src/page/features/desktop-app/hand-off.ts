import { defineEffects, defineEvents, type System } from '#page/core'
import { encode } from '#protocol'

const scheme = 'velmorapro'
/** In the address of a page that somebody opened to be signed in elsewhere. */
const askedFor = 'open-app'

const base64 = (text: string) => btoa(String.fromCharCode(...new TextEncoder().encode(text)))

/** A signed-in browser lets the installed program in, with a token that serves once. */
export const events = defineEvents({
  'open-in-desktop-app': (_context, handOff) => ({
    backendRequests: [
      {
        request: ['create-login-token', {}],
        requestKey: 'open-in-desktop-app',
        onSuccess: ['login-token-received', handOff],
        onFailure: ['login-token-refused', handOff],
      },
    ],
  }),
  'login-token-received': ({ db, translate }, { response, topic = db.topic, extra, login }) =>
    response && {
      openProgram: {
        path: 'signin',
        params: {
          loginToken: response.loginToken,
          serverId: db.env.clientConfig?.server.id,
          accountId: db.currentAccount?.id,
          topic: login ? ['desk'] : topic,
          extra,
        },
      },
      dispatch: [
        [
          'add-toast',
          {
            kind: 'info',
            duration: 10_000,
            text: translate('app.opening', 'Opening %1…', [db.env.appName]),
            action: {
              label: translate('app.trouble', 'Having trouble?'),
              event: ['explain-desktop-app', { topic, extra, login }],
            },
          },
        ],
      ],
    },
  'login-token-refused': ({ translate }, { topic, extra, login }) => ({
    dispatch: [
      [
        'add-toast',
        {
          kind: 'error',
          text: translate('app.not-prepared', "Couldn't prepare the app launch. Please try again."),
          action: {
            label: translate('app.try-again', 'Try again'),
            event: ['open-in-desktop-app', { topic, extra, login }],
          },
        },
      ],
    ],
  }),
  'explain-desktop-app': ({ db, translate }, handOff) => ({
    dispatch: [
      [
        'open-prompt',
        {
          message: translate('app.not-open', "App didn't open?"),
          info: translate(
            'app.not-open-text',
            'If your browser asks, allow it to open %1. If nothing happens, check for blocked popups, or download and install the app first.',
            [db.env.appName],
          ),
          okLabel: translate('app.try-again', 'Try again'),
          okEvent: ['open-in-desktop-app', handOff],
          cancelLabel: translate('app.download', 'Download'),
          cancelEvent: ['download-app'],
        },
      ],
    ],
  }),
  'configure-installed-app': ({ db }) => ({
    openProgram: { path: 'configure', configUrl: `${db.env.clientConfig?.webUrl ?? ''}/client-config.edn` },
  }),
  'download-app': () => ({ openWindow: { url: '/download' } }),
})

export const effects = defineEffects({
  openProgram: (_system, { path, params, configUrl }) => {
    const query = new URLSearchParams({
      ...(params && { params: base64(encode(params)) }),
      ...(configUrl && { 'config-url': configUrl }),
    })
    window.location.assign(`${scheme}://${path}?${query}`)
  },
})

/** Somebody came from the installed program to sign in here; it gets to know once that is done. */
export function answerProgram({ db, dispatch }: System): void {
  const { pathname, search } = window.location
  if (db.env.native || !new URLSearchParams(search).has(askedFor)) return
  if (!db.currentAccount) {
    dispatch(['continue-after-sign-in', { path: pathname === '/signup' ? `/desk${search}` : pathname + search }])
    return
  }
  const answer = () => {
    dispatch(['set-url-query', { key: askedFor }])
    dispatch(['open-in-desktop-app', { login: true }])
  }
  // Turning to another program breaks off what is still loading.
  if (document.readyState === 'complete') answer()
  else window.addEventListener('load', answer, { once: true })
}

/** The page on which a browser signs the installed program in. */
export const signInPage = (webUrl: string, signUp = false): string =>
  `${webUrl}/${signUp ? 'signup' : 'desk'}?${askedFor}=1`
