/*
 * Sends longer requests to the assistant, one at a time for each key, and stops runs. A flag under
 * `ui.aiAsked` covers the time between the sending and the reply; after that, the run's own record
 * shows whether it is still busy. Both outcomes of a request clear the flag.
 */
import { type AiRunKind, isUnderWay } from '#domain/assistant'
import { defineEvents, event, set, setting } from '#page/core'
import { type ChannelMessage, isSynced } from '#page/sync'

/**
 * Stores true or nothing at all, never false.
 */
const asked = (key: string, isAsked: boolean) => set(['ui', 'aiAsked', key], isAsked || undefined)

export const runEvents = defineEvents({
  'ask-assistant': ({ db, now, read }, wanted) => {
    const { key, wish, longest, onSuccess: next } = wanted
    const run = read('ai-run', key as AiRunKind)
    // The flag catches a second click before any run is on record, and the record catches one
    // after the reply.
    const isBusy = read('ai-asked')?.[key] === true || (run !== undefined && isUnderWay(run, now))
    // Only an explicit false refuses; a setting nobody has touched counts as on.
    if (isBusy || read('user-setting', setting('aiTools')) === false) return undefined
    if (!isSynced(db) && read('online?')) return { whenSynced: { event: event('ask-assistant', wanted) } }
    const [name, params] = wish
    // The topic is written after the params, so it wins over one of the same name among them.
    const message = {
      command: [name, { ...params, topic: db.topic }],
      onSuccess: event('assistant-asked', { key, next }),
      onFailure: event('assistant-refused', { key }),
      ...(longest !== undefined && { timeout: longest }),
    } as ChannelMessage
    return { dbUpdates: [asked(key, true)], channelMessages: [message] }
  },
  'assistant-asked': (_context, { key, next }) => ({
    dbUpdates: [asked(key, false)],
    dispatch: next ? [next] : [],
  }),
  'assistant-refused': ({ translate }, { key, error }) => ({
    dbUpdates: [asked(key, false)],
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: error?.message ?? translate('assistant.failed', 'The assistant could not be asked. Please try again.'),
        duration: 8000,
      }),
    ],
  }),
  'stop-ai-run': ({ db }, { kind }) => ({
    channelMessages: [
      { command: ['stop-ai-run', { topic: db.topic, kind }], onFailure: event('assistant-refused', { key: kind }) },
    ],
  }),
})
