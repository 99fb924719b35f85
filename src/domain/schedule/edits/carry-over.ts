import type { Document, OrderPath, Paragraph } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import type { OpOf, ParagraphOp } from '#domain/operations'
import { type Entity, entitiesOf, entityById } from '../entities'
import { formerSelves } from '../versions'
import { moveRows } from './moving'
import { boardList, inSteps, insertAfter, positionOf, type RowList, setFields } from './steps'

type Successors = Map<Id, Id>

/** The boards whose place one took, the last one first. */
export function formerBoards(document: Document, { previousBoardId }: Entity<'schedule/board'>): Id[] {
  const found: Id[] = []
  for (let next = previousBoardId; next !== undefined && !found.includes(next); ) {
    found.push(next)
    next = entityById(document, 'schedule/board', next)?.previousBoardId
  }
  return found
}

/** A day, and what it was on the boards whose place its own took. */
export function sameDays(document: Document, dayId: Id): Id[] {
  const board = positionOf(document, dayId)?.board
  return [dayId, ...(board ? formerSelves(document, dayId).slice(0, formerBoards(document, board).length) : [])]
}

/** Replaced boards and their rows → what took their place on the board that is worked on now. */
function successorsIn(document: Document, replaced: readonly Id[]): Successors {
  const successors: Successors = new Map()
  for (const board of entitiesOf(document, 'schedule/board', document.production?.['boards'])) {
    const former = board.archived ? [] : formerBoards(document, board)
    const wanted = former.map((id) => replaced.includes(id))
    for (const id of former.filter((_id, age) => wanted[age])) successors.set(id, board.id)
    for (const row of wanted.includes(true) ? [...board.days, ...board.inbox] : [])
      for (const id of formerSelves(document, row).filter((_id, age) => wanted[age])) successors.set(id, row)
  }
  // Where two people replaced a board at once, the second one's went to the archive beside it.
  for (const double of entitiesOf(document, 'schedule/board', replaced)) {
    const successor = successors.get(double.previousBoardId ?? '')
    if (!successor || successors.has(double.id)) continue
    successors.set(double.id, successor)
    for (const row of [...double.days, ...double.inbox]) {
      const twin = successors.get(formerSelves(document, row)[0] ?? '')
      if (twin) successors.set(row, twin)
    }
  }
  return successors
}

/** What took the place of a row, when its board was replaced. */
export const successorOf = (document: Document, rowId: Id, replaced: readonly Id[]): Id | undefined =>
  successorsIn(document, replaced).get(rowId)

/** What only says which of the boards is the old one. */
const ofArchive: ReadonlySet<string> = new Set(['title', 'archived', 'main'])

const listOf = (path: OrderPath | undefined) => {
  const [, branch, boardId, list] = path ?? []
  return branch === 'paragraphs' && (list === 'days' || list === 'inbox') ? { boardId: boardId!, list } : undefined
}

class Carrier {
  constructor(private readonly successors: Successors) {}

  private after = (id: Id | undefined) => id && (this.successors.get(id) ?? id)

  private fields(id: Id, fields: Readonly<Record<string, unknown>>): ParagraphOp[] {
    const own = Object.entries(fields).filter(([field]) => !ofArchive.has(field))
    const mapped = own.map(([field, value]) => [field, field === 'splitOf' ? this.after(value as Id) : value])
    return mapped.length > 0 ? [setFields(id, Object.fromEntries(mapped))] : []
  }

  private insert(
    document: Document,
    { orderPath, after, paragraphs }: OpOf<'insert-paragraphs-after'>[1],
  ): ParagraphOp[] {
    const place = listOf(orderPath)
    const boardId = place && this.successors.get(place.boardId)
    if (!boardId) return []
    // Those that came with a board have their twins.
    const boardSince = entityById(document, 'schedule/board', place.boardId)?.createdAt
    const isNew = ({ id, createdAt }: Paragraph) =>
      !this.successors.has(id) && (createdAt === undefined || createdAt !== boardSince)
    const copies = paragraphs.filter(isNew).map((row): Paragraph => {
      const copy = { ...row, id: newId(), copyOf: row.id, splitOf: this.after(row['splitOf'] as Id | undefined) }
      this.successors.set(row.id, copy.id)
      return copy
    })
    return copies.length > 0 ? [insertAfter(boardList(boardId, place.list as RowList), this.after(after), copies)] : []
  }

  private remove(document: Document, rows: readonly Paragraph[]): ParagraphOp[] {
    return rows.flatMap(({ id }): ParagraphOp[] => {
      const successor = this.successors.get(id)
      const position = successor && positionOf(document, successor)
      const row = successor && document.paragraphs[successor]
      return position && row
        ? [['remove-paragraphs-after', { orderPath: boardList(position.board.id, position.list), paragraphs: [row] }]]
        : []
    })
  }

  carry(document: Document, [kind, params]: ParagraphOp): ParagraphOp[] {
    if (kind === 'set-fields') {
      const id = this.successors.get(params.id ?? '')
      return id ? this.fields(id, params.new) : []
    }
    if (kind === 'change-content') {
      const { id, field = 'content' } = params
      const successor = this.successors.get(id)
      return successor ? [setFields(successor, { [field]: document.paragraphs[id]?.[field] })] : []
    }
    if (kind === 'insert-paragraphs-after') return this.insert(document, params)
    if (kind === 'remove-paragraphs-after')
      return listOf(params.orderPath) ? this.remove(document, params.paragraphs) : []
    const place = kind === 'paragraphs/move' ? listOf(params.toPath) : undefined
    const boardId = place && this.successors.get(place.boardId)
    if (kind !== 'paragraphs/move' || !boardId) return []
    const ids = params.ids.flatMap((id) => this.successors.get(id) ?? [])
    return moveRows(document, ids, { boardId, list: place.list as RowList, after: this.after(params.toAfter) })
  }
}

/**
 * What somebody decided on a board while a newer version took its place, or takes back after that, holds on the newer
 * one, too. `ops` are in the document already, where they only changed the archived board.
 */
export function carryOver(document: Document, ops: readonly ParagraphOp[], replaced: readonly Id[]): ParagraphOp[] {
  const successors = ops.length > 0 ? successorsIn(document, replaced) : new Map()
  if (successors.size === 0) return []
  const carrier = new Carrier(successors)
  return inSteps(document, ...ops.map((op) => (current: Document) => carrier.carry(current, op)))
}
