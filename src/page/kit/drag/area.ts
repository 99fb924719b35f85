import type { Id } from '#domain/ids'
import type { Dragged } from './dragged'

export type Side = 'before' | 'inside' | 'after'

/** Where something is let go. */
export interface DropPlace {
  side: Side
  /** The row beside which, or in which. None: the column takes it, or the whole area. */
  rowId?: Id
  /** The column, where the area has some. */
  columnId?: Id
}

/** A list, or a board with columns, that takes what is dragged. */
export interface DropArea {
  /** The kinds that it takes. */
  takes: readonly string[]
  /** The attribute by which rows are known: 'beat' for `data-beat`. Without rows only whole columns take something. */
  rows?: string
  /** What can be done there. Unless said otherwise things go between rows, and into a column without any. */
  sides?: (dragged: Dragged, place: Omit<DropPlace, 'side'>) => readonly Side[]
  /** Its rows stand beside each other. */
  across?: boolean
  /** The class of the line between two rows, where it isn't the usual one. */
  line?: string
  drop: (dragged: Dragged, place: DropPlace) => void
}

/** What takes something, by the elements around all rows and columns. */
export const areas = new Map<Element, readonly DropArea[]>()

/** A `ref` for the element around all rows and columns. Rows of another kind among them have an area of their own. */
export const dropArea =
  (...those: readonly DropArea[]) =>
  (list: HTMLElement | null) => {
    if (!list) return undefined
    areas.set(list, those)
    return () => void areas.delete(list)
  }

/** Whether there is anywhere to go for something of a kind. */
export const isTaken = (kind: string): boolean =>
  [...areas.values()].some((those) => those.some(({ takes }) => takes.includes(kind)))
