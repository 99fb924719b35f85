import type { Id } from '#domain/ids'
import type { Sheet } from '#domain/layout'
import { keepOld } from '#domain/layout/keep-old'
import { type BoxPlace, layOutPages } from '../pages'
import { drawSheet, type Filling, type Writable } from './draw-sheet'
import { type Layout, rootId } from './layout'

/** Where a page ends on paper, seen on the page of the designer. */
export interface PageBreak {
  sheet: number
  y: number
  /** The page that begins there, from 1. */
  page: number
}

export interface ComposedPages {
  /** One for each page of the layout, as long as it takes. */
  sheets: readonly Sheet[]
  places: readonly BoxPlace[]
  writables: ReadonlyMap<string, Writable>
}

/** The pages as they come out of the printer. */
export function printedPages(layout: Layout, filling: Filling): ComposedPages {
  const { sections, writables } = drawSheet(layout, filling)
  return { ...layOutPages(sections), writables }
}

const keptSheet = (old: Sheet | undefined, next: Sheet): Sheet => {
  if (!old) return next
  const texts = next.texts.map((text, index) => keepOld(old.texts[index], text))
  return keepOld(old, { ...next, texts, boxes: keepOld(old.boxes, next.boxes) })
}

/** After an edit, with all that still looks the same as the same objects: only what changed is drawn again. */
export const keptPages = (old: ComposedPages | undefined, next: ComposedPages): ComposedPages => ({
  ...next,
  sheets: next.sheets.map((sheet, index) => keptSheet(old?.sheets[index], sheet)),
})

/** Longer than anybody composes. */
const endless = 1e6

/** Things on a sheet that the paper begins a new page with, and where the designer shows them. */
export function pageBreaks(layout: Layout, filling: Filling, designed: readonly BoxPlace[]): PageBreak[] {
  const { sheets, places } = layOutPages(drawSheet(layout, filling).sections)
  const firstOf = (all: readonly BoxPlace[]) => {
    const found = new Map<Id, BoxPlace>()
    for (const place of all) if (!found.has(place.id)) found.set(place.id, place)
    return found
  }
  const pages = new Set(layout[rootId]!.nodes)
  const begun = firstOf(places)
  const beginnings = new Set([...begun.values()].flatMap(({ id, sheet }) => (pages.has(id) ? [sheet] : [])))
  const shown = firstOf(designed)
  return sheets.flatMap((_sheet, sheet) => {
    if (beginnings.has(sheet)) return []
    const [top] = [...begun.values()]
      .filter((place) => place.sheet === sheet && shown.has(place.id))
      .sort((a, b) => a.y - b.y)
    const place = top && shown.get(top.id)!
    return place ? [{ sheet: place.sheet, y: place.y, page: sheet + 1 }] : []
  })
}

/** The pages as their designer sees them: with more than paper shows, and with the places of everything. */
export function composePages(layout: Layout, filling: Filling): ComposedPages {
  const { sections, writables } = drawSheet(layout, filling, true)
  const { sheets, places } = layOutPages(sections.map((section) => ({ ...section, height: endless })))
  const usual = sections.map(({ height }) => height)
  const bottoms = sheets.map(() => 0)
  for (const { sheet, y, height } of places) bottoms[sheet] = Math.max(bottoms[sheet]!, y + height)
  return {
    sheets: sheets.map((sheet, index) => ({
      ...sheet,
      height: Math.max(usual[index]!, bottoms[index]! + (sections[index]?.margins.bottom ?? 0)),
    })),
    places,
    writables,
  }
}
