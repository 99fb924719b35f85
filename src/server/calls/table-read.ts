import type { Id } from '#protocol'
import { id, list, oneOf, record, upTo } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { builtInVoices } from '../adapters/built-in-voices'
import { call } from '../call'
import type { Context } from '../context'
import { logger } from '../log'
import { onTopic, signedIn } from '../rights'
import type { Connection } from '../socket/connections'
import type { DraftRow, ScriptRow } from '../store/rows'

const log = logger('table reads')

/** Lines that a page asks for at once. */
const mostLines = 20

/** What each window wants to hear now. */
const wanted = new WeakMap<Connection, readonly Id[]>()

/** Makes one clip after the other, and tells of each as soon as it can be heard; until the window asks for others. */
async function speak(context: Context, { draft, script }: { draft: DraftRow; script: ScriptRow }, ids: readonly Id[]) {
  const { accountId, connection, services } = context
  const topic = ['drafts', draft.id] as const
  const { tableRead } = script.info.settings
  wanted.set(connection, ids)
  for (const paragraphId of ids) {
    if (wanted.get(connection) !== ids) return
    const stop = (message: string) => connection.push('server-stopped-reading', { topic, message, paragraphId })
    try {
      const audioId = await services.threads.run(accountId, 'make-clip', {
        version: services.drafts.stored(draft.id),
        paragraphId,
        narrator: tableRead?.narratorVoiceElevenLabs,
        scriptId: script.id,
        dataFolder: services.clips.dataFolder,
      })
      if (audioId)
        connection.push('load-clips', { topic, paragraphIds: [paragraphId], audioIds: [{ paragraphId, audioId }] })
      else stop('The voices of this server speak English, and could not say this.')
    } catch (error) {
      log.error('a line could not be spoken', error)
      stop('The server could not speak this line.')
    }
  }
}

export const tableReadCalls = [
  call('audio-request', {
    params: record({ topic, provider: oneOf('murf', 'eleven-labs'), paragraphIds: upTo(mostLines, list(id)) }),
    right: onTopic('readonly'),
    run(context, { paragraphIds }, found) {
      // Asked for here, so that nobody is told that it goes on who has no window to hear it in.
      void context.connection
      context.afterwards(() => void speak(context, found, paragraphIds))
    },
  }),
  call('voice-library-request', {
    params: record({}),
    right: signedIn,
    run(context) {
      const { services, accountId } = context
      // Somebody is about to listen: the voices take a moment to be there.
      context.afterwards(() => void services.threads.run(accountId, 'wake-voices', {}).catch(() => undefined))
      return { voices: [...builtInVoices], defaultVoices: [{ voiceId: builtInVoices[0]!.voiceId }], voiceExtras: {} }
    },
  }),
]
