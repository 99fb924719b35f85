import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { newEntity } from '../entities'
import type { Filtering } from '../filters'
import { isOfBoard, type SavedView, type SavedViewKind, savedViewIds, type ViewSettings, viewList } from '../views'
import { insertAfter, setFields } from './steps'

/** A view with a name, behind those of its kind. */
export const addView = (
  document: Document,
  boardId: Id,
  { id, name, ...view }: Omit<SavedView, 'content'> & { id: Id; name: string },
): ParagraphOp[] => [
  insertAfter(viewList(view.viewKind, boardId), savedViewIds(document, view.viewKind, boardId).at(-1), [
    newEntity('schedule/view', { ...view, content: { text: name } }, id),
  ]),
]

export const saveFilters = (viewId: Id, { matchMode, filters, filterOrder }: Filtering): ParagraphOp[] => [
  setFields(viewId, { matchMode, filters, filterOrder }),
]

export interface ViewPlace {
  kind: SavedViewKind
  boardId: Id
  /** Absent: the one without a name. */
  viewId?: Id
}

/** Says how a view is shown from now on. The path leads into its settings. */
export function setViewSetting(
  { kind, boardId, viewId }: ViewPlace,
  path: readonly [keyof ViewSettings, ...string[]],
  value: unknown,
): ParagraphOp[] {
  if (viewId !== undefined) return [setFields(viewId, { [keyText(path)]: value })]
  if (isOfBoard(kind)) return [setFields(boardId, { [keyText(['viewSettings', kind, ...path])]: value })]
  return [['set-fields', { old: {}, new: { [keyText(['format', 'viewSettings', kind, ...path])]: value } }]]
}
