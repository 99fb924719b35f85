import { type ElementFormat, formatSceneNumber, type SceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  countedPage,
  fitHeaderFooter,
  headerCells,
  type PlacedText,
  papers,
  paperWords,
  showsHeaderFooter,
} from '#domain/layout'
import type { Cells, DraftSettings } from '#protocol'
import { character, type PageGrid } from './page-grid'
import type { Revision } from './request'
import type { FillTemplate } from './template'

const headerRow = -3
/** Says above a page's text that a scene goes on. */
export const continuedRow = -2
/** Says so below it. The line below a full page is kept for (MORE). */
export const continuesRow = ({ lines }: PageGrid): number => lines + 1

/** Where a scene's number stands to the right of the text, clear of a line that is full. */
export const rightNumberColumn = (grid: PageGrid): number => grid.width + 1

/** What printers leave white at the edge of the paper, and the mark itself, in characters. */
const edge = 3

/** Where revision marks stand: behind numbers of up to three digits, but not where no printer prints. */
export const markColumn = (grid: PageGrid): number =>
  Math.min(rightNumberColumn(grid) + 4, Math.floor(papers[grid.paper].width / character) - grid.left - edge)

export interface FrameOptions {
  grid: PageGrid
  settings: DraftSettings['page']
  fill: FillTemplate
  /** Numbers of scenes, where they are printed. */
  sceneNumber: (sceneId: Id | undefined) => string | undefined
  sceneFormat: ElementFormat
  /** Sides have a header on every page, with the name of whom they are for. */
  sidesFor?: string
}

export interface FramedPage {
  /** Counted from 0. */
  page: number
  number: SceneNumber
  revision?: Revision
}

/** What stands around the text of a page. */
export function pageFrame({ grid, settings = {}, fill, sceneNumber, sceneFormat, sidesFor }: FrameOptions) {
  const { footer = {}, introPages = 0, continuedMarks } = settings
  const header = headerCells(settings.header)

  function cells({ left, center, right }: Cells, row: number, page: FramedPage, rightPrefix = ''): PlacedText[] {
    const place = { pageNumber: numberText(page), revision: page.revision }
    const texts = [fill(left?.text, place), fill(center?.text, place), rightPrefix + fill(right?.text, place)] as const
    const fitted = fitHeaderFooter(grid.width, texts)
    const stretch = grid.width / (fitted.reduce((sum, { width }) => sum + width, 0) || 1)
    let column = 0
    return (['left', 'center', 'right'] as const).flatMap((align, index) => {
      const { text, width: own } = fitted[index]!
      const width = own * stretch
      const { bold, italic, underline } = { left, center, right }[align] ?? {}
      const placed = grid.place([{ text, bold, italic, underline }], { column, row, width, align })
      column += width
      return placed
    })
  }

  const numberText = ({ page, number }: FramedPage) =>
    introPages > 0 ? String(countedPage(page, settings) ?? '') : formatSceneNumber(number)
  const isShown = ({ page }: FramedPage) => sidesFor !== undefined || showsHeaderFooter(page, settings)

  return {
    /** `sceneId`: the scene that goes on from the page before. */
    head(page: FramedPage, sceneId?: Id): PlacedText[] {
      const prefix = sidesFor ? `${sidesFor.toUpperCase()} ` : ''
      const texts = isShown(page) ? cells(header, headerRow, page, prefix) : []
      if (!continuedMarks || !sceneId) return texts
      const number = sceneNumber(sceneId) ?? ''
      const row = continuedRow
      return [
        ...texts,
        ...grid.place([{ text: number }], { column: -grid.left, row, width: grid.left, align: 'center' }),
        ...grid.place([{ text: paperWords.sceneGoesOn }], { column: 0, row }),
        ...(sceneFormat.numbersOnRight ? grid.place([{ text: number }], { column: rightNumberColumn(grid), row }) : []),
      ]
    },

    /** `sceneId`: the scene that goes on on the next page. */
    foot(page: FramedPage, sceneId?: Id): PlacedText[] {
      const row = continuesRow(grid)
      const texts = isShown(page) ? cells(footer, row + 1, page) : []
      if (!continuedMarks || !sceneId) return texts
      return [...texts, ...grid.place([{ text: paperWords.sceneEnds }], { column: 0, row, align: 'right' })]
    },
  }
}

export type PageFrame = ReturnType<typeof pageFrame>
