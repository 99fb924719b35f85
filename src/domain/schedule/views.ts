import type { Document, Links, OrderPath, RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { valueAt } from '#domain/paths'
import type { Filtering } from './filters'

/** What a schedule can be looked at as. */
export const viewKinds = ['board', 'unscheduled', 'sheet', 'resource', 'dood', 'calendar'] as const
export type ViewKind = (typeof viewKinds)[number]
/** Strips without a day are shown as the board is. */
export type SavedViewKind = Exclude<ViewKind, 'unscheduled'>
export const savedKind = (kind: ViewKind): SavedViewKind => (kind === 'unscheduled' ? 'board' : kind)

/** How a view is shown, to everybody. What it doesn't say is as usual. */
export interface ViewSettings {
  columnOrder?: readonly string[]
  shownColumns?: Readonly<Record<string, boolean>>
  pinnedColumns?: Links
  /** Without the rows for setting up and travelling. */
  hidePauses?: boolean
  showSetLocation?: boolean
  hideColors?: boolean
  resourceSort?: 'number' | 'name' | 'script' | 'strip'
}

/** A way to look at the schedule that has a name. */
export interface SavedView extends ViewSettings, Filtering {
  content: RichText
  viewKind: SavedViewKind
}

/** Those that each board has for itself; the others belong to the whole schedule. */
const listsOfBoards: Partial<Record<SavedViewKind, string>> = {
  board: 'boardViews',
  dood: 'doodViews',
  calendar: 'calendarViews',
}

export const isOfBoard = (kind: SavedViewKind): boolean => listsOfBoards[kind] !== undefined

/** Where the saved views of a kind stand. */
export const viewList = (kind: SavedViewKind, boardId: Id): OrderPath => {
  const ofBoard = listsOfBoards[kind]
  return ofBoard ? ['document', 'paragraphs', boardId, ofBoard] : ['document', 'production', `${kind}Views`]
}

export const savedViewIds = (document: Document, kind: SavedViewKind, boardId: Id): readonly Id[] =>
  (valueAt({ document }, viewList(kind, boardId)) as readonly Id[] | undefined) ?? []

/** Which view of a board is the same as one on the board whose place it took. */
export function viewOnSuccessor(document: Document, boardId: Id, viewId: Id): Id {
  const before = document.paragraphs[boardId]?.['previousBoardId'] as Id | undefined
  const { viewKind } = (document.paragraphs[viewId] ?? {}) as Partial<SavedView>
  if (before === undefined || viewKind === undefined || !isOfBoard(viewKind)) return viewId
  const place = savedViewIds(document, viewKind, before).indexOf(viewId)
  return savedViewIds(document, viewKind, boardId)[place] ?? viewId
}

/** Of all columns, in their usual order, those that a view shows. One that is new among them stands where it usually does. */
export function columnsInOrder(usual: readonly string[], { columnOrder = [] }: ViewSettings): string[] {
  const ordered = columnOrder.filter((column) => usual.includes(column))
  for (const [place, column] of usual.entries()) {
    if (ordered.includes(column)) continue
    const before = usual.slice(0, place).findLast((each) => ordered.includes(each))
    ordered.splice(before === undefined ? 0 : ordered.indexOf(before) + 1, 0, column)
  }
  return ordered
}

/** The columns that a view shows; the optional ones only where somebody asked for them. */
export const columnsShown = (
  columns: Readonly<Record<string, { optional?: true }>>,
  settings: ViewSettings,
): string[] =>
  columnsInOrder(Object.keys(columns), settings).filter(
    (column) => settings.shownColumns?.[column] ?? !columns[column]!.optional,
  )
