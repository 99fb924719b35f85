/*
 * Turns what the writer does with voices into state updates, requests, document operations, sound
 * and further events, which the handlers return rather than carry out. The voice library is kept
 * in `ui` state, and opening the dialog or the picker asks for it through `load-voices`. A
 * character's voice is written into the document, the narrator's into the script settings, and
 * `assign-voice` has `voices-changed` follow in both cases. A sample is marked as loading by
 * `preview-voice`, then updated or cleared by `voice-sample-heard`.
 */
import { applyOps } from '#domain/operations'
import { castOf, giveVoiceOps, samplePath, voiceFields } from '#domain/table-read'
import { defineEvents, event, saveSetting, set, setting } from '#page/core'
import { linesOf } from '../lines'

/**
 * A library that is already there is not asked for again without `again`; `next` then follows
 * directly. Otherwise `next` travels with both the success and the failure event, so whatever
 * waits for the voices goes on even if they can't be had.
 */
export const events = defineEvents({
  'load-voices': ({ db }, { again, next }) =>
    db.ui.voiceLibrary && !again
      ? { dispatchAfter: next && [next] }
      : {
          dbUpdates: [set(['ui', 'voiceLibraryFailed'], false)],
          backendRequests: [
            {
              request: ['voice-library-request', {}],
              onSuccess: event('voice-library-loaded', next ? { next } : {}),
              onFailure: event('voice-library-failed', next ? { next } : {}),
            },
          ],
        },
  'voice-library-loaded': (_context, { response, next }) => ({
    dbUpdates: [set(['ui', 'voiceLibrary'], response?.voices)],
    dispatchAfter: next && [next],
  }),
  'voice-library-failed': (_context, { next }) => ({
    dbUpdates: [set(['ui', 'voiceLibraryFailed'], true)],
    dispatchAfter: next && [next],
  }),
  'open-voice-dialog': (_context, { next }) => ({
    dbUpdates: [set(['ui', 'voiceDialog'], { next })],
    dispatchAfter: [event('load-voices', {})],
  }),
  'close-voice-dialog': ({ db }, { goesOn = false }) => {
    const { next } = db.ui.voiceDialog ?? {}
    const [name, params] = next ?? []
    // Leaving an export is an event of its own. With `next` as `['submit-export', params]`,
    // closing without `goesOn` sends `leave-export` with the same params, while `goesOn` sends
    // `submit-export` itself. Any other `next` is simply dropped when the writer doesn't go on.
    const left = name === 'submit-export' && !goesOn
    return {
      dbUpdates: [set(['ui', 'voiceDialog'], undefined), set(['ui', 'voiceSample'], undefined)],
      ...(db.ui.voiceSample && { audioPlayer: ['stop'] }),
      dispatchAfter: next && goesOn ? [next] : left ? [event('leave-export', params as never)] : [],
    }
  },
  'choose-voice-target': (_context, { name }) => ({
    dbUpdates: [set(['ui', 'voiceTarget'], { name })],
    dispatchAfter: [event('load-voices', {})],
  }),
  'close-voice-picker': () => ({ dbUpdates: [set(['ui', 'voiceTarget'], undefined)] }),
  'assign-voice': ({ db, read }, { voiceId, name }) => {
    const provider = read('voice-provider')
    if (name) return { docOps: giveVoiceOps(db, provider, name, voiceId), dispatchAfter: [event('voices-changed')] }
    const scriptId = read('current-script-id')
    // The field depends on the provider, so a choice for one provider doesn't overwrite the
    // narrator of the other.
    const changes = [[['tableRead', voiceFields[provider].narrator], voiceId]] as const
    // The reading goes on once the server has the narrator's new voice.
    const next = event('voices-changed')
    return scriptId ? { dispatchAfter: [event('update-script-settings', { scriptId, changes, next })] } : undefined
  },
  'auto-assign-voices': ({ db, read }) => {
    const casting = read('voice-casting')
    // A part of a script has nobody's description but what the whole one gives it.
    if (!db.document || !casting || !read('can-edit-topic?') || db.ui.draft?.branchScope) return undefined
    const { characters } = castOf(db.document, linesOf(db.document), casting)
    // Roles whose voice is lost have no `voiceId` either, so they get a new one here too.
    const missing = read('voice-roles').filter(({ voiceId }) => !voiceId)
    // Each role's operations are built on a document that already has the earlier ones applied,
    // because they are returned as one list to be run in sequence. Building them all from
    // `db.document` would ignore what the earlier ones changed.
    let state = { document: db.document }
    const docOps = missing.flatMap(({ name, cues }) => {
      // A role can go by several cues; the first one that the cast knows decides the voice.
      const voiceId = characters.get(cues.find((cue) => characters.has(cue)) ?? '')
      const ops = voiceId ? giveVoiceOps(state, casting.provider, name, voiceId) : []
      state = applyOps(state, ops) as typeof state
      return ops
    })
    return { docOps }
  },
  'preview-voice': ({ db, read }, { voiceId }) => {
    // A second press on the same voice stops it, also while it is still loading.
    if (db.ui.voiceSample?.voiceId === voiceId)
      return { audioPlayer: ['stop'], dbUpdates: [set(['ui', 'voiceSample'], undefined)] }
    const url = `${db.env.clientConfig?.filesUrl ?? ''}${samplePath(read('voice-provider'), voiceId)}`
    return {
      dispatchBefore: [event('stop-table-read', {})],
      audioPlayer: ['sample', { voiceId, url }],
      dbUpdates: [set(['ui', 'voiceSample'], { voiceId, loading: true })],
    }
  },
  'voice-sample-heard': ({ db, translate }, { voiceId, state }) => {
    // Reports can come late. If voice A was replaced by B, an `ended` for A must not clear the
    // state that now belongs to B.
    if (db.ui.voiceSample?.voiceId !== voiceId) return undefined
    // `playing` keeps the voice but drops `loading`; `ended` and `failed` both clear the sample,
    // and `failed` also tells the writer.
    return {
      dbUpdates: [set(['ui', 'voiceSample'], state === 'playing' ? { voiceId } : undefined)],
      dispatch:
        state === 'failed'
          ? [
              event('add-toast', {
                kind: 'error',
                text: translate('table-read.no-sample', 'This voice can’t be heard at the moment.'),
                duration: 3000,
              }),
            ]
          : [],
    }
  },
  'switch-provider': ({ read }, { provider }) => {
    const scriptId = read('current-script-id')
    if (!scriptId) return undefined
    return {
      dispatchAfter: [
        saveSetting(setting('scripts', scriptId, 'tableRead', 'provider'), provider),
        event('close-modal'),
        event('voices-changed'),
      ],
    }
  },
})
