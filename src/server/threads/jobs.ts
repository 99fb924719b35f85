import { resetOps } from '#domain/compare'
import type { Document, Edition } from '#domain/document'
import { type MergeDecision, type MergeResolution, type MergeVersions, threeWayMergeOps } from '#domain/merge'
import { type Batches, type ParagraphOp, transformBatches } from '#domain/operations'
import { decode } from '#protocol'
import { type Imported, readImport } from '../imports'
import { firstVersion } from '../snapshots'
import { finalDraftFile, printed, writtenBook, writtenText } from './export'

/** Operations as the log has them: one text for each change. */
export type StoredOps = readonly string[]

interface MergeJob extends Pick<MergeVersions, 'mainChanges' | 'copyChanges'> {
  base: string
  main: string
  copy: string
  decisions: MergeDecision[]
  resolution: MergeResolution
}

/** All that runs beside the main thread: pure functions of what can be sent to a thread. */
export const jobs = {
  'read-import': ({ bytes, name, edition }: { bytes: Uint8Array; name: string; edition: Edition }): Promise<Imported> =>
    readImport(new File([new Uint8Array(bytes)], name), edition),
  'first-version': firstVersion,
  print: printed,
  'write-text': writtenText,
  'write-final-draft': finalDraftFile,
  'write-book': writtenBook,
  /** Two lists that were made on the same document, each rewritten to follow the other one. */
  follow: ({ since, ops }: { since: StoredOps; ops: Batches }): [others: Batches, own: Batches] =>
    transformBatches(
      since.flatMap((text) => decode(text) as Batches),
      ops,
    ),
  /** The operations that bring an older version of a draft back. */
  reset: ({ older, current }: { older: string; current: string }): ParagraphOp[] =>
    resetOps(decode(older) as Document, decode(current) as Document),
  /** The operations that bring a copy home into its main draft. */
  merge: ({ base, main, copy, mainChanges, copyChanges, decisions, resolution }: MergeJob): ParagraphOp[] => {
    const documentIn = (stored: string) => decode(stored) as Document
    const documents = { base: documentIn(base), main: documentIn(main), copy: documentIn(copy) }
    return threeWayMergeOps({ ...documents, mainChanges, copyChanges }, decisions, resolution)
  },
}

export type Jobs = typeof jobs
