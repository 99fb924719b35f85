import { newId } from '#domain/ids'
import { type VoiceProvider, voiceFields } from '#domain/table-read'
import type { Id, Voice } from '#protocol'
import { id, list, oneOf, optional, position, record, upTo } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { demandExport, onDraft, onTopic, signedIn } from '../access'
import { SpeechFault } from '../adapters/speech'
import { exported, logAction } from '../audit'
import { call } from '../call'
import type { Context } from '../context'
import { logger } from '../log'
import { scriptChanged } from '../news'
import type { Connection } from '../socket/connections'
import { record as recordScript, stopRecording } from '../voices/record'
import { recordingFor } from '../voices/recordings'
import type { Heard } from '../voices/voices'

const log = logger('table reads')

/** Lines that a page asks for at once. */
const mostLines = 20
const longestPause = 5000

const providers = Object.keys(voiceFields) as VoiceProvider[]
const provider = oneOf(...providers)

/** What each window wants to hear now. */
const wanted = new WeakMap<Connection, readonly Id[]>()

/** Makes one clip after the other, and tells of each as soon as it can be heard; until the window asks for others. */
async function speak({ accountId, connection, services }: Context, heard: Heard, ids: readonly Id[]) {
  const { draft, script } = heard
  const topic = ['drafts', draft.id] as const
  const isWanted = () => wanted.get(connection) === ids
  const stop = (paragraphId: Id, message: string, all = false) =>
    connection.push('server-stopped-reading', { topic, message, paragraphId, ...(all && { all }) })
  wanted.set(connection, ids)
  for (const paragraphId of ids) {
    if (!isWanted()) return
    try {
      const [clip] = await services.voices.clipsOf(accountId, services.drafts, heard, [paragraphId])
      const isHeard = clip && (await services.voices.make(accountId, heard.provider, script.id, clip))
      if (isHeard) {
        const audioIds = [{ paragraphId, audioId: clip.audioId }]
        connection.push('load-clips', { topic, paragraphIds: [paragraphId], audioIds })
      } else stop(paragraphId, 'The voices of this server have no sound for this.')
    } catch (error) {
      if (!(error instanceof SpeechFault)) log.error('a line could not be spoken', error)
      const fault =
        error instanceof SpeechFault ? error : new SpeechFault('The server could not speak this line.', false)
      if (fault.concernsAll && isWanted()) return stop(paragraphId, fault.message, true)
      stop(paragraphId, fault.message)
    }
  }
}

export const tableReadCalls = [
  call('audio-request', {
    params: record({ topic, provider, paragraphIds: upTo(mostLines, list(id)) }),
    right: onTopic('readonly'),
    run(context, { provider, paragraphIds }, found) {
      // Asked for here, so that nobody is told that it goes on who has no window to hear it in.
      void context.connection
      context.afterwards(() => void speak(context, { ...found, provider }, paragraphIds))
    },
  }),
  call('voice-library-request', {
    params: record({}),
    right: signedIn,
    /** One provider that doesn't answer leaves the other's voices. */
    prepare: async ({ services }) => {
      const lists = await Promise.all(providers.map((each) => services.voices.of(each).catch((): Voice[] => [])))
      return lists.flat()
    },
    run(context, _params, _account, voices) {
      const { services, accountId } = context
      // Somebody is about to listen: the voices take a moment to be there.
      context.afterwards(() => services.voices.wake(accountId))
      return { voices }
    },
  }),
  call('read-through-request', {
    params: record({ topic, token: optional(id), provider, pause: position, paragraphIds: list(id) }),
    right: onTopic('author'),
    run(context, { provider, token, pause, paragraphIds }, { draft, script }) {
      const { accountId, services, store } = context
      demandExport(store, accountId, script)
      // Somebody else was faster: both follow the same one.
      if (!services.recordings.isUnderWay(draft.id)) {
        // Each line is heard once: one that is named again and again would fill the disk.
        const lineIds = [...new Set(paragraphIds)]
        const recording = { id: newId(), accountId, draft, script, provider, token, paragraphIds: lineIds }
        const lines = { progress: 0, totalLines: lineIds.length, readyLines: 0, reusedLines: 0 }
        services.recordings.begin(recording.id, {
          draft: draft.id,
          script: script.id,
          token,
          state: 'queued',
          ...lines,
        })
        context.afterwards(() => void recordScript(services, { ...recording, pause: Math.min(pause, longestPause) }))
      }
      context.afterwards(() => context.connection.push('export-status', services.recordings.status(draft.id)!))
    },
  }),
  call('stop-export', {
    params: record({ draftId: id }),
    right: onDraft('author'),
    run: (context, { draftId }) => context.afterwards(() => stopRecording(context.services, draftId)),
  }),
  call('fetch-recording', {
    params: record({ exportId: id }),
    right: (context, { exportId }) => recordingFor(context, exportId),
    run(context, _params, { draft, name, path }) {
      logAction(context, draft.id, exported(name))
      return { url: context.services.exports.lend(context, draft.id, name, path) }
    },
  }),
  call('delete-recording', {
    params: record({ exportId: id }),
    right: (context, { exportId }) => recordingFor(context, exportId, 'author'),
    run(context, { exportId }, { script }) {
      context.store.remove('recordings', 'id = ?', exportId)
      context.afterwards(() => context.services.recordings.remove(script.id, exportId))
      scriptChanged(context, script)
    },
  }),
  call('refresh-export-status', {
    params: record({ draftId: id }),
    right: onDraft('readonly'),
    run: ({ services }, { draftId }) => ({ status: services.recordings.status(draftId) }),
  }),
]
