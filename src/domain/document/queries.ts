import type { Id } from '#domain/ids'
import { valueAt } from '#domain/paths'
import {
  type Document,
  type DocumentKind,
  type DocumentState,
  mainOrder,
  type OrderPath,
  type Paragraph,
} from './types'

const noIds: readonly Id[] = []

export const paragraphById = ({ document }: DocumentState, id: Id | undefined): Paragraph | undefined =>
  id === undefined ? undefined : document?.paragraphs[id]

export const orderIds = (state: DocumentState, orderPath: OrderPath = mainOrder): readonly Id[] =>
  (valueAt(state, orderPath) as readonly Id[] | undefined) ?? noIds

export const childOrder = (id: Id, field = 'order'): OrderPath => ['document', 'paragraphs', id, field]

export const documentKind = (document: Document | undefined): DocumentKind => document?.kind ?? 'script'

/** The paragraphs of an order, or those of the given ids; an id that names none is passed over. */
export const paragraphsOfOrder = (
  state: DocumentState,
  orderPath: OrderPath = mainOrder,
  ids = orderIds(state, orderPath),
): Paragraph[] => ids.flatMap((id) => paragraphById(state, id) ?? [])

/** What stands before an id in a list; nothing before the first one. */
export const previousInList = (ids: readonly Id[], id: Id): Id | undefined => ids[ids.indexOf(id) - 1]

export const previousId = (state: DocumentState, orderPath: OrderPath | undefined, id: Id): Id | undefined =>
  previousInList(orderIds(state, orderPath), id)

export function nextId(state: DocumentState, orderPath: OrderPath | undefined, id: Id): Id | undefined {
  const ids = orderIds(state, orderPath)
  const index = ids.indexOf(id)
  return index < 0 ? undefined : ids[index + 1]
}

/** All that is inside a container, however deep; also where a damaged document has them inside each other, or twice. */
export function descendantIds(state: DocumentState, id: Id): Set<Id> {
  const found = new Set<Id>()
  let level: readonly Id[] = orderIds(state, childOrder(id))
  while (level.length) {
    const fresh = new Set(level.filter((child) => !found.has(child)))
    for (const child of fresh) found.add(child)
    level = [...fresh].flatMap((child) => orderIds(state, childOrder(child)))
  }
  return found
}

/** Whether the ids lie on different locked pages. Such paragraphs can't be joined. */
export function spansLockedPages(state: DocumentState, ids: readonly Id[], orderPath: OrderPath = mainOrder): boolean {
  if (!state.document?.pageLock?.lockCount) return false
  const wanted = new Set(ids)
  const pages = new Set<string | undefined>()
  let page: string | undefined
  for (const paragraph of paragraphsOfOrder(state, orderPath)) {
    page = paragraph.lockedPage ?? page
    if (wanted.has(paragraph.id)) pages.add(page)
  }
  return pages.size > 1
}
