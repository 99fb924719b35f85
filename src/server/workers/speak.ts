/*
 * Turns paragraph ids into the clips to be heard, by way of a reading: the spoken lines of a
 * version and the cast that speaks them. The last reading is kept at module level, so asking line
 * after line of one version with one casting builds it only once.
 */
import { type Cast, type Casting, type Clip, castOf, clipOf, type SpokenLine, spokenLines } from '#domain/table-read'
import type { Id } from '#protocol'
import { documentIn, type StoredVersion } from '../sync/stored-version'

export interface ClipsJob {
  version: StoredVersion
  paragraphIds: readonly Id[]
  casting: Casting
}

interface Reading {
  key: string
  lines: ReadonlyMap<Id, SpokenLine>
  cast: Cast
}

/** Whoever listens asks for one line after the other of the same version. */
let latest: Reading | undefined

/**
 * A version without `file` has nothing to name it by, so its reading is built anew each time.
 */
function readingOf({ version, casting }: ClipsJob): Reading {
  const { provider, voices, narrator } = casting
  const place = 'file' in version ? [version.file, version.draftId, version.version] : []
  const key = [...place, provider, narrator, ...voices.map(({ voiceId }) => voiceId)].join(' ')
  if (place.length > 0 && latest?.key === key) return latest
  const document = documentIn(version)
  const lines = spokenLines(document)
  const cast = castOf(document, lines, casting)
  latest = { key, lines: new Map(lines.map((line) => [line.id, line])), cast }
  return latest
}

/** What is to be heard of these paragraphs, and in which voices. */
export function clipsIn(job: ClipsJob): Clip[] {
  const { lines, cast } = readingOf(job)
  return job.paragraphIds.flatMap((id) => {
    const line = lines.get(id)
    // Ids without a spoken line are left out.
    return line ? [clipOf(line, cast)] : []
  })
}
