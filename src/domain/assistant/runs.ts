import type { Id, Time } from '#domain/ids'

/**
 * Work that the assistant does piece by piece. It stands in the document, so that everybody who has that open sees how far
 * it is, whenever they come.
 */
export interface AiRun {
  id: Id
  /** Who asked for it. */
  accountId: Id
  since: Time
  /** When something came of it last. */
  latest: Time
  done: number
  total: number
  /** Absent while it is under way. */
  until?: Time
  /** Names of the pieces that the model had no use for. */
  missed?: readonly string[]
  /** Why it ended early. */
  error?: string
}

/** `tagging`: the things that a script's film needs. `translation`: a scene into another language. */
export type AiRunKind = 'tagging' | 'translation'

type FilmRun = `video ${Id}`

/** A film is on its way: of each picture there is one at a time. */
export const filmRun = (pictureId: Id): FilmRun => `video ${pictureId}`

declare module '#domain/document/types' {
  interface Document {
    /** The last one of each kind. */
    aiRuns?: Readonly<Partial<Record<AiRunKind | FilmRun, AiRun>>>
  }
  interface Paragraph {
    /** Of pictures: how they move. */
    filmKey?: string
  }
}

/** No piece takes as long. A run without an end was under way when the server stopped. */
const longestPiece = 10 * 60_000

export const isUnderWay = ({ latest, until }: AiRun, now: Time): boolean =>
  until === undefined && now - latest < longestPiece
