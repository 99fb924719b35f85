import { documentTitle } from '#domain/document'
import { type VoiceProvider, voiceFields } from '#domain/table-read'
import { draftFor } from '../access'
import { SpeechFault } from '../adapters/speech'
import { demandExport } from '../export-rule'
import { notFound, Refusal } from '../refusal'
import { signedIn } from '../rights'
import { scriptView } from '../views'
import { file, picture } from './replies'
import type { Route } from './routes'

const sound = (path: string | undefined | false) => {
  if (!path) throw notFound()
  return picture(path, 'audio/mpeg')
}

export const tableReadRoutes: Route[] = [
  {
    method: 'GET',
    path: '/table-reads/scripts/:/:/:',
    handle: ({ context, parts: [scriptId = '', , name = ''] }) =>
      sound(scriptView(context.viewer, scriptId) && context.services.clips.find(scriptId, name.replace(/\.mp3$/, ''))),
  },
  {
    method: 'GET',
    path: '/table-reads/voices/:/:',
    async handle({ context, parts: [provider = '', voiceId = ''] }) {
      signedIn(context)
      if (!(provider in voiceFields)) throw notFound()
      const sample = context.services.voices.sample(context.accountId, provider as VoiceProvider, voiceId)
      return sound(
        await sample.catch((error: unknown) => {
          throw error instanceof SpeechFault ? new Refusal('not-available', error.message) : error
        }),
      )
    },
  },
  {
    method: 'GET',
    path: '/table_reads/:',
    handle({ context, parts: [id = ''] }) {
      const { store, services, accountId } = context
      const recording = store.first('recordings', "id = ? AND state = 'ready'", id)
      if (!recording) throw notFound()
      const { script } = draftFor(store, accountId, recording.draftId, 'readonly')
      demandExport(store, accountId, script)
      const title = documentTitle({ title: script.title, subtitle: script.info.subtitle }).replace(/[/\\]/g, '-')
      return file(services.recordings.path(script.id, id), `${title}.mp3`)
    },
  },
]
