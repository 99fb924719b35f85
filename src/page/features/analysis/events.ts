/*
 * Connects the analysis worker with the page's state: events send it questions through effects,
 * and its answers come back as events that store the result for the subscriptions. Layout answers
 * carry the topic they were made for and are dropped when another one is open by then. Errors are
 * reported in any case, but the writer is told according to whether the worker is gone or merely
 * stumbled.
 */
import { at, defineEffects, defineEvents, defineSubscriptions, event, set } from '#page/core'
import { sameTopic } from '#page/sync'
import type { WorkerError } from '#protocol'
import { isNetworkError } from './worker-client'

/**
 * A blank message is tested first. "Failed to fetch" gives 'network-error', while "x is not
 * defined" gives 'error'.
 */
const errorKind = ({ message }: WorkerError) =>
  message.trim() === '' ? 'empty-message' : isNetworkError(message) ? 'network-error' : 'error'

/** The worker's error as if it had been thrown here. */
function errorOf({ message, name = 'Error', stack, file, line, column }: WorkerError): Error {
  const place = file ? `${name}: ${message}\n    at ${file}:${line}:${column}` : undefined
  return Object.assign(new Error(message), { name, stack: stack ?? place })
}

export const events = defineEvents({
  'worker-started': (_context, { worker }) => ({
    dbUpdates: [set(['env', 'worker'], worker), set(['env', 'workerGone'], false)],
  }),
  /** The page lays out and saves by itself, so the writer can go on whatever becomes of the worker. */
  'worker-error': ({ db, translate }, error) => {
    const { message, file, line, column, afterRestart } = error
    const kind = errorKind(error)
    // After a failed restart the worker is gone whatever the message says; otherwise a blank or
    // network message means the same.
    const isGone = afterRestart || kind !== 'error'
    const reportError = { kind: `analyzer--${kind}`, error: errorOf(error), data: { message, file, line, column } }
    const dbUpdates = isGone ? [set(['env', 'workerGone'], true)] : []
    // Without a network the page can't be loaded again, and the writer knows already that it is away.
    if (isGone && (!db.env.connected || db.env.workerGone)) return { reportError, dbUpdates }
    // A worker that is gone gets a toast with a button to reload, any other error a passing one of
    // five seconds.
    return {
      reportError,
      dbUpdates,
      dispatch: [
        event(
          'add-toast',
          isGone
            ? {
                kind: 'warn',
                heading: translate('analyzer.gone', 'Connection error'),
                text: translate('analyzer.gone-text', 'Could not load the app. Please reload to continue.'),
                action: { label: translate('analyzer.reload', 'Reload'), event: event('reload-app') },
              }
            : { kind: 'warn', text: `analyzer: ${message}`, duration: 5000 },
        ),
      ],
    }
  },
  'reset-analyzer': () => ({ resetAnalyzer: true }),
  'push-layout': (_context, { whole }) => ({
    ...(whole && { resetAnalyzer: true }),
    workerMessages: [['analyzer.layout/run', {}]],
  }),
  'layout-finished': ({ db }, { topic, ...layout }) =>
    sameTopic(topic, db.topic) ? { dbUpdates: [set(['ui', 'workerLayout'], layout)] } : undefined,
  'find-layout-tweaks': (_context, { targetPages }) => ({
    dbUpdates: [set(['ui', 'layoutSuggestions'], undefined)],
    workerMessages: [['analyzer.layout/tweaks', { targetPages }]],
  }),
  'layout-tweaks-found': ({ db }, { topic, ...found }) =>
    sameTopic(topic, db.topic) ? { dbUpdates: [set(['ui', 'layoutSuggestions'], found)] } : undefined,
})

export const subscriptions = defineSubscriptions({
  'worker-layout': () => at('ui', 'workerLayout'),
  'layout-suggestions': () => at('ui', 'layoutSuggestions'),
})

export const effects = defineEffects({
  // This only queues the document; the next question sends what is queued before itself.
  resetAnalyzer: ({ components }) => components.analyzer.feed.tellAll(),
  // Asked one by one, in the order given.
  workerMessages: ({ components }, messages) => {
    for (const message of messages) components.analyzer.ask(message)
  },
})
