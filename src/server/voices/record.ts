import { existsSync } from 'node:fs'
import { documentTitle } from '#domain/document'
import { idMadeOf } from '#domain/ids'
import { type Clip, recordingPath } from '#domain/table-read'
import type { ExportStatus, Id } from '#protocol'
import { SpeechFault } from '../adapters/speech'
import type { Services } from '../context'
import { keepWritten } from '../kept-files'
import { logger } from '../log'
import { inMail } from '../mail/invitations'
import { wordsOf } from '../mail/words'
import { Refusal } from '../refusal'
import { Turns } from '../turns'
import type { Heard } from './voices'

const log = logger('recordings')

export interface Recording extends Heard {
  id: Id
  /** Who wants it, and gets the email. */
  accountId: Id
  /** By which the page knows its own. */
  token?: string
  /** Milliseconds between two lines. */
  pause: number
  paragraphIds: readonly Id[]
}

/** More at once would take each other's time. */
const turns = new Turns(2)
/** Milliseconds between two messages about lines that are ready. */
const oftenEnough = 300

const tell = ({ connections, topics }: Services, status: ExportStatus) =>
  connections.push(topics.listeners(['drafts', status.draft]), 'export-status', status)

/** Somebody stopped it, or the server ends. */
class Stopped extends Error {}

function demandWish({ store, recordings }: Services, { draft, id }: Recording): void {
  if (store.isClosed || !recordings.isUnderWay(draft.id, id)) throw new Stopped()
}

/** One line after the other. Those that are there already are there at once. */
async function makeClips(services: Services, recording: Recording, clips: readonly Clip[]): Promise<string[]> {
  const { recordings, voices, clips: kept } = services
  const { draft, script, provider, id } = recording
  const go = (changes: Partial<ExportStatus>) => tell(services, recordings.goOn(draft.id, changes))
  const reusedLines = clips.filter(({ audioId }) => kept.find(script.id, audioId)).length
  const totalLines = clips.length
  go({ state: 'generating', totalLines, reusedLines })
  const paths: string[] = []
  let told = 0
  for (const [index, clip] of clips.entries()) {
    const isHeard = await voices.make(`recording ${id}`, provider, script.id, clip).catch((error: unknown) => {
      // A single line that nobody will say is left out.
      if (error instanceof SpeechFault && !error.concernsAll) return false
      throw error
    })
    demandWish(services, recording)
    const path = isHeard && kept.find(script.id, clip.audioId)
    if (path) paths.push(path)
    if (Date.now() - told < oftenEnough) continue
    told = Date.now()
    const readyLines = index + 1
    go({ readyLines, progress: Math.floor((100 * readyLines) / totalLines) })
  }
  go({ state: 'creating-mp3', readyLines: totalLines, progress: 100 })
  return paths
}

function sendMail({ store, mailer, linkUrl }: Services, { accountId, draft, script, id }: Recording): void {
  const account = store.find('accounts', accountId)
  if (!account) return
  const { say } = wordsOf(account)
  const title = inMail(documentTitle({ title: script.title, subtitle: script.info.subtitle }))
  const links = [`${linkUrl}${recordingPath(id)}`, `${linkUrl}/drafts/${draft.id}`]
  const text = say('The table read of "%1" is recorded:\n\n%2\n\nThe script:\n\n%3', title, ...links)
  mailer.send({ to: account.email, subject: say('The table read of "%1"', title), text })
}

/** Answers by which id it is kept: whoever records the same once more gets the one that is there. */
async function make(services: Services, recording: Recording): Promise<Id> {
  const { drafts, recordings, workers, uploadRoom, voices } = services
  const { id, draft, script, pause, paragraphIds } = recording
  const asker = `recording ${id}`
  demandWish(services, recording)
  const clips = await voices.clipsOf(asker, drafts, recording, paragraphIds)
  demandWish(services, recording)
  const paths = await makeClips(services, recording, clips)
  if (paths.length === 0) throw new SpeechFault('The voices of this server have no sound for any of these lines.')
  const exportId = idMadeOf(draft.id, String(pause), ...paths)
  const whole = recordings.path(script.id, exportId)
  if (!existsSync(whole))
    await keepWritten(whole, async (path) => {
      const size = await workers.run(asker, 'join', { paths, pause, path })
      demandWish(services, recording)
      await uploadRoom.take(script.ownerId, size)
    })
  return exportId
}

function reasonOf(error: unknown): string | undefined {
  if (error instanceof SpeechFault || error instanceof Refusal) return error.message
  log.error('a table read could not be recorded', error)
  return undefined
}

/** Records a script beside all else, and tells who has it open how far it is. */
export async function record(services: Services, recording: Recording): Promise<void> {
  const { recordings, store } = services
  const { id, draft } = recording
  try {
    const exportId = await turns.take(() => make(services, recording))
    store.atomically(() => {
      tell(services, recordings.end(draft.id, { state: 'ready', exportId }))
      sendMail(services, { ...recording, id: exportId })
    })
  } catch (error) {
    if (error instanceof Stopped || store.isClosed || !recordings.isUnderWay(draft.id, id)) return
    tell(services, recordings.end(draft.id, { state: 'failed', reason: 'fault', message: reasonOf(error) }))
  }
}

/** Nothing more is made of it. The lines that are ready stay for the next one. */
export function stopRecording(services: Services, draftId: Id): void {
  const { recordings } = services
  if (recordings.isUnderWay(draftId)) tell(services, recordings.end(draftId, { state: 'failed', reason: 'stopped' }))
}
