/*
 * Answers requests for the sound of table reads: clips of a script, samples of a provider's
 * voices, and recordings. The first two find a path and leave the rest to `sound`, while a
 * recording goes out as a file with a name of its own.
 */
import { type VoiceProvider, voiceFields } from '#domain/table-read'
import { signedIn } from '../access'
import { SpeechFault } from '../adapters/speech'
import type { Context } from '../context'
import { notFound, Refusal } from '../refusal'
import { scriptView } from '../views'
import { recordingFor } from '../voices/recordings'
import { file, picture } from './replies'
import type { Route } from './routes'

/**
 * `path` can be `false` or missing because callers chain a check and a lookup with `&&`; both end
 * in the same `notFound`.
 */
const sound = (context: Context, path: string | undefined | false) => {
  if (!path) throw notFound()
  return picture(context, path, 'audio/mpeg')
}

export const tableReadRoutes: Route[] = [
  {
    method: 'GET',
    path: '/table-reads/scripts/:/:/:',
    // The middle part of the path is ignored, and `line.mp3` is looked up as `line`.
    handle: ({ context, parts: [scriptId = '', , name = ''] }) =>
      sound(
        context,
        scriptView(context.viewer, scriptId) && context.services.clips.find(scriptId, name.replace(/\.mp3$/, '')),
      ),
  },
  {
    method: 'GET',
    path: '/table-reads/voices/:/:',
    async handle({ context, parts: [provider = '', voiceId = ''] }) {
      signedIn(context)
      // The cast below relies on this check. `in` would also accept inherited names such as
      // `toString`.
      if (!Object.hasOwn(voiceFields, provider)) throw notFound()
      const sample = context.services.voices.sample(context.accountId, provider as VoiceProvider, voiceId)
      return sound(
        context,
        await sample.catch((error: unknown) => {
          // Only a `SpeechFault` becomes a refusal that carries its message; other errors pass
          // through unchanged.
          throw error instanceof SpeechFault ? new Refusal('not-available', error.message) : error
        }),
      )
    },
  },
  {
    method: 'GET',
    path: '/table_reads/:',
    handle({ context, parts: [id = ''] }) {
      const { path, name } = recordingFor(context, id)
      return file(path, name)
    },
  },
]
