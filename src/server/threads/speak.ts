import { type Cast, castOf, clipOf, type SpokenLine, spokenLines } from '#domain/table-read'
import type { Id } from '#protocol'
import { builtInSpeech } from '../adapters/built-in-speech'
import { Clips } from '../clips'
import { documentIn, type StoredVersion } from '../sync/stored-version'

export interface ClipJob {
  version: Extract<StoredVersion, { file: string }>
  paragraphId: Id
  narrator: string | undefined
  scriptId: Id
  dataFolder: string
}

interface Reading {
  key: string
  lines: ReadonlyMap<Id, SpokenLine>
  cast: Cast
}

/** Whoever listens asks for one line after the other of the same version. */
let latest: Reading | undefined

function readingOf({ version, narrator }: ClipJob): Reading {
  const key = [version.file, version.draftId, version.version, narrator].join(' ')
  if (latest?.key === key) return latest
  const document = documentIn(version)
  const lines = spokenLines(document)
  const cast = castOf(document, lines, builtInSpeech.voices, narrator)
  latest = { key, lines: new Map(lines.map((line) => [line.id, line])), cast }
  return latest
}

/** The clip of a paragraph, made unless there is one already. Nothing where there is no sound for its letters. */
export async function madeClip(job: ClipJob): Promise<Id | undefined> {
  const { lines, cast } = readingOf(job)
  const line = lines.get(job.paragraphId)
  if (!line) return undefined
  const clips = new Clips(job.dataFolder)
  const { audioId, parts } = clipOf(line, cast)
  if (clips.find(job.scriptId, audioId)) return audioId
  const bytes = await builtInSpeech.speak(parts)
  if (bytes) clips.keep(job.scriptId, audioId, bytes)
  return bytes && audioId
}

/** The first word takes longest. */
export async function wakeVoices(_nothing: object): Promise<void> {
  await builtInSpeech.speak(builtInSpeech.voices.slice(0, 1).map(({ voiceId }) => ({ text: 'Yes.', voiceId })))
}
