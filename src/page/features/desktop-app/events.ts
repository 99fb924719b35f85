import { defineEvents, event } from '#page/core'
import { downloadStarted } from './types'

/** A signed-in browser lets the installed program in, with a token that serves once. */
export const events = defineEvents({
  'open-in-desktop-app': (_context, handOff) => ({
    backendRequests: [
      {
        request: ['create-login-token', {}],
        onSuccess: event('login-token-received', handOff),
        onFailure: event('login-token-refused', handOff),
      },
    ],
  }),
  'login-token-received': ({ db, translate }, { response, topic = db.topic, extra, login, secret }) =>
    response && {
      openProgram: {
        path: 'signin',
        params: {
          loginToken: response.loginToken,
          secret,
          serverId: db.env.clientConfig?.server.id,
          accountId: db.currentAccount?.id,
          topic: login ? ['desk'] : topic,
          extra,
        },
      },
      dispatch: [
        event('add-toast', {
          kind: 'info',
          duration: 10_000,
          text: translate('app.opening', 'Opening %1…', [db.env.appName]),
          action: {
            label: translate('app.trouble', 'Having trouble?'),
            event: event('explain-desktop-app', { topic, extra, login, secret }),
          },
        }),
      ],
    },
  'login-token-refused': ({ translate }, { topic, extra, login, secret }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: translate('app.not-prepared', "Couldn't prepare the app launch. Please try again."),
        action: {
          label: translate('app.try-again', 'Try again'),
          event: event('open-in-desktop-app', { topic, extra, login, secret }),
        },
      }),
    ],
  }),
  'explain-desktop-app': ({ db, translate }, handOff) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('app.not-open', "App didn't open?"),
        info: translate(
          'app.not-open-text',
          'If your browser asks, allow it to open %1. If nothing happens, check for blocked popups, or download and install the app first.',
          [db.env.appName],
        ),
        okLabel: translate('app.try-again', 'Try again'),
        okEvent: event('open-in-desktop-app', handOff),
        cancelLabel: translate('app.download', 'Download'),
        cancelEvent: event('offer-app'),
      }),
    ],
  }),
  'configure-installed-app': ({ db }) => ({
    openProgram: { path: 'configure', configUrl: `${db.env.clientConfig?.webUrl ?? ''}/client-config.edn` },
  }),
  // The program itself has no dialog for it: its browser shows what there is.
  'offer-app': ({ db }) =>
    db.env.desktop
      ? { openWindow: { url: '/download' } }
      : { dispatch: [event('open-modal', { modalKey: 'download' })] },
  'download-app': (_context, { kind }) => ({
    openWindow: { url: `/download/${kind}` },
    dispatch: [event('open-ui-flag', { key: downloadStarted })],
    analytics: [['download-app', { kind }]],
  }),
})
