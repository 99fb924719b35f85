import type { Id } from '#domain/ids'
import { orderIds } from './queries'
import type { DocumentState, Paragraph } from './types'

/** The beats in acts: one that carries an act's name begins the next. */
export function groupIntoActs<Beat extends Pick<Paragraph, 'act'>>(beats: readonly Beat[]): Beat[][] {
  const acts: Beat[][] = []
  for (const beat of beats)
    if (beat.act || !acts.length) acts.push([beat])
    else acts.at(-1)!.push(beat)
  return acts
}

/** What the script has of a beat: from the heading that is linked to it up to the next one that is linked to a beat. */
export function beatSection(state: DocumentState, beatId: Id): { ids: readonly Id[]; firstId?: Id } {
  const ids = orderIds(state)
  const beatOf = (id: Id) => state.document?.paragraphs[id]?.beatId
  const start = ids.findIndex((id) => beatOf(id) === beatId)
  if (start < 0) return { ids: [] }
  const end = ids.findIndex((id, index) => index > start && beatOf(id) !== undefined)
  const section = ids.slice(start, end < 0 ? undefined : end)
  return { ids: section, firstId: section[0]! }
}
