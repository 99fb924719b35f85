/*
 * Swaps the server configuration that the desktop program runs with, or goes back to the standard
 * one when no source is given. A fetched source is first read by the readConfig effect, which has
 * the user asked through a prompt. Accepting it dispatches change-server, which raises
 * ui.changingServer and hands over to the changeServer effect. That ends in restart-app, or on
 * failure in server-not-changed, which lowers the flag again. A fetched source meets the check for
 * obstacles twice, since somebody may sign in while the prompt stands open.
 */
import { defineEffects, defineEvents, type EffectsMap, type EventContext, event, type System, set } from '#page/core'

/**
 * A whole effects map rather than an event, so that a handler can return it as it is or spread it
 * beside its dbUpdates.
 */
const toast = (text: string): EffectsMap => ({ dispatch: [event('add-toast', { kind: 'error', text })] })

/** Why the program can't turn to another server now. */
function obstacle({ db, translate }: EventContext): string | undefined {
  // One guest token is enough to refuse the change, even with no account signed in; a missing
  // guestTokens counts as none.
  if (db.currentAccount || Object.keys(db.env.guestTokens ?? {}).length > 0)
    return translate('server.signed-in', 'Log out before changing the app configuration.')
  if (db.ui.changingServer) return translate('server.busy', 'An app configuration change is already in progress.')
  return undefined
}

/** Whatever fails on the way leaves the program with the server that it has: what it will start with is written last. */
async function change({ components }: System, source: string | undefined): Promise<void> {
  const { clientConfig, storage, localDb } = components
  // Describing comes before anything is touched: a source that makes it throw ends the change with
  // nothing cleared.
  const next = source === undefined ? clientConfig.base : clientConfig.describe(source).config
  // Awaited ahead of the clearing, so that a failure here rejects while sign-in and local data are
  // still in place.
  await clientConfig.preserveBackups(next.server)
  await clientConfig.clearAuth()
  await localDb.run('db/clear', { keepWip: false })
  storage.clearForClientConfig()
  await (source === undefined ? clientConfig.removeOverride() : clientConfig.writeOverride(source))
}

export const events = defineEvents({
  'base-server-known': (_context, { id }) => ({ dbUpdates: [set(['env', 'baseServerId'], id)] }),
  'client-config-fetched': (context, { source }) => {
    const reason = obstacle(context)
    if (reason) return toast(reason)
    return source === undefined ? { dispatch: [event('server-not-changed', {})] } : { readConfig: { source } }
  },
  'ask-to-change-server': ({ translate }, { source, name, host }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('server.apply', 'Apply configuration %1?', [name]),
        info: translate(
          'server.apply-text',
          'The app will connect to %1. This clears guest access, cached data, and pending local data. Local backups will be archived in a separate folder. Presentation preferences will be kept.',
          [host],
        ),
        okLabel: translate('server.accept', 'Accept configuration'),
        okEvent: event('change-server', { source }),
      }),
    ],
  }),
  'use-standard-config': ({ translate }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('server.reset', 'Use standard Velmora?'),
        info: translate(
          'server.reset-text',
          'The app will restart. Local backups will be archived in a separate folder.',
        ),
        okLabel: translate('server.standard', 'Use standard Velmora'),
        okEvent: event('change-server', {}),
      }),
    ],
  }),
  'change-server': (context, { source }) => {
    // The flag is raised in the same result that asks for the effect, so a second acceptance meets
    // the busy text instead of starting another change.
    const reason = obstacle(context)
    return reason
      ? toast(reason)
      : { dbUpdates: [set(['ui', 'changingServer'], true)], changeServer: source === undefined ? {} : { source } }
  },
  'restart-app': () => ({ nativeBridge: [['restart-app', {}]] }),
  'server-not-changed': ({ translate }, { message }) => ({
    dbUpdates: [set(['ui', 'changingServer'], false)],
    ...toast(message ?? translate('server.invalid', 'The app configuration is invalid. Nothing was changed.')),
  }),
})

export const effects = defineEffects({
  readConfig: ({ components, dispatch }, { source }) => {
    // A source that can't be described is reported without a message, which makes
    // server-not-changed fall back on its general text.
    try {
      const { name, host } = components.clientConfig.describe(source)
      dispatch(event('ask-to-change-server', { source, name, host }))
    } catch {
      dispatch(event('server-not-changed', {}))
    }
  },
  changeServer: (system, { source }) => {
    // The second handler gets only what change itself rejects with, not an error thrown while
    // restart-app is dispatched.
    change(system, source).then(
      () => system.dispatch(event('restart-app')),
      (error: Error) => system.dispatch(event('server-not-changed', { message: error.message })),
    )
  },
})
