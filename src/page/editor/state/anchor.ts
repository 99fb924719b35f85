import type { AppDb } from '#page/core'
import { indexAtLine, type PagePositions } from './positions'

/** What the writer looks at: the caret's paragraph if it is in the window, else the first one there. */
function anchorIndex({ ui, env }: AppDb, positions: PagePositions, pitch: number): number {
  const top = (ui.viewportState?.scrollTop ?? 0) / pitch - positions.head
  const bottom = top + (env.window?.size[1] ?? 900) / pitch
  const focused = positions.ids.indexOf(ui.focusState?.paragraphId ?? '')
  const line = positions.textTops[focused]
  return line !== undefined && line >= top && line < bottom ? focused : indexAtLine(positions, top)
}

const lineOf = ({ head, textTops }: PagePositions, index: number) => head + textTops[index]!

/** How many lines the writer's place has moved because of what was written above it, by whomever. */
export function movedLines(db: AppDb, before: PagePositions, after: PagePositions, pitch: number): number {
  const places = before.ids === after.ids ? undefined : new Map(after.ids.map((id, place) => [id, place]))
  for (let index = anchorIndex(db, before, pitch); index >= 0; index--) {
    const place = places ? places.get(before.ids[index]!) : index
    if (place !== undefined) return lineOf(after, place) - lineOf(before, index)
  }
  return 0
}

/** The line, from the top of the sheet, that keeps its place in the window while all lines become higher or lower. */
export const anchorLine = (db: AppDb, positions: PagePositions, pitch: number): number =>
  lineOf(positions, anchorIndex(db, positions, pitch))
