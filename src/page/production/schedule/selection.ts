import type { Id } from '#domain/ids'
import { successorOf, viewOnSuccessor, withGroups } from '#domain/schedule'
import { defineEvents, type EventContext, event } from '#page/core'
import { changeState, goTo } from './address'

const record = (ids: readonly Id[]): Record<Id, true> => Object.fromEntries(ids.map((id) => [id, true]))

type Screen = Pick<EventContext, 'read' | 'registry'>

/** All rows that can be chosen, as they stand on the screen. */
function rowsOf({ read, registry }: Screen): readonly Id[] {
  const boardId = read('current-board-id')
  if (boardId === undefined) return []
  const { rows } = registry('scheduleViews')[read('schedule-view')] ?? {}
  return rows?.(read, boardId) ?? [...read('shown-rows', boardId), ...read('inbox-rows', boardId)]
}

/** Those that are chosen, where this row is one of them. What a filter has hidden since isn't meant any more. */
export function chosenWith(screen: Screen, rowId: Id): readonly Id[] | undefined {
  const selection = screen.read('selected-rows') ?? {}
  return selection[rowId] && rowsOf(screen).filter((id) => selection[id])
}

/**
 * From one row to another, both included; a day has its rows with it. From strip to strip the days between aren't meant:
 * dragged along, they would change the date of all that follows.
 */
function rangeTo(context: EventContext, from: Id | undefined, to: Id): Id[] {
  const { read } = context
  const day = read('day-entry', to)
  const start = day && (from === undefined || !read('day-entry', from)) ? to : (from ?? to)
  const inbox = new Set(read('inbox-rows', read('current-board-id') ?? ''))
  // Between a day and what has no day lies nothing that anybody could mean.
  const rows = inbox.has(start) === inbox.has(to) ? rowsOf(context) : [to]
  const ends = [start, to].map((id) => rows.indexOf(id)).sort((a, b) => a - b)
  const between = ends[0]! < 0 ? [to] : rows.slice(ends[0], ends[1]! + 1)
  const range = day || read('day-entry', start) ? between : between.filter((id) => !read('day-entry', id))
  return [...new Set([...range, ...(day?.itemIds ?? [])])]
}

const longestHistory = 50

export const events = defineEvents({
  'hover-strip-group': ({ db }, { groupId }) => changeState(db, { hoveredGroupId: groupId }),
  'open-schedule-board': ({ db, read }, { boardId }) => {
    const { viewIds = {}, viewChanges = {}, boardBefore } = db.ui.production ?? {}
    const boardHere = read('current-board-id')
    const viewHere = (id: Id) => (db.document ? viewOnSuccessor(db.document, boardId, id) : id)
    return goTo(db, {
      boardId,
      boardBefore: boardHere === boardId ? boardBefore : boardHere,
      viewIds: Object.fromEntries(Object.entries(viewIds).map(([kind, id]) => [kind, id && viewHere(id)])),
      viewChanges: Object.fromEntries(Object.entries(viewChanges).map(([view, changes]) => [viewHere(view), changes])),
      focus: undefined,
      selection: {},
      anchorId: undefined,
    })
  },
  'sort-inbox-by-column': ({ db }, { column }) => {
    const { inboxSort = [] } = db.ui.production ?? {}
    const own = inboxSort.find((each) => each.column === column)
    const others = inboxSort.filter((each) => each !== own)
    if (!own) return changeState(db, { inboxSort: [...inboxSort, { column }] })
    return changeState(db, {
      inboxSort: own.descending
        ? others
        : inboxSort.map((each) => (each === own ? { column, descending: true } : each)),
    })
  },
  'focus-schedule-entity': ({ db }, { entityId, column, historyIndex }) => {
    const { history = [], historyIndex: at = -1 } = db.ui.production ?? {}
    const isNew = entityId !== undefined && historyIndex === undefined && history[at] !== entityId
    const kept = isNew ? [...history.slice(0, at + 1), entityId].slice(-longestHistory) : history
    return goTo(db, {
      focus: entityId === undefined ? undefined : { id: entityId, column },
      anchorId: entityId,
      selection: {},
      history: kept,
      historyIndex: historyIndex ?? (isNew ? kept.length - 1 : at),
    })
  },
  'leave-schedule-cell': ({ db }, { id, column }) => {
    const { focus, unread } = db.ui.production ?? {}
    return changeState(db, {
      ...(focus?.id === id && focus.column === column && { focus: { id } }),
      ...(unread?.id === id && unread.column === column && { unread: undefined }),
    })
  },
  'keep-unread-cell': ({ db }, { problem, ...unread }) => ({
    ...changeState(db, { unread }),
    dispatch: [event('add-toast', { kind: 'warn', text: problem, duration: 5000 })],
  }),
  'keep-typed-cell': ({ db }, { id, ...cell }) => {
    const { replacedBoards = [] } = db.ui.production ?? {}
    const successor = db.document && successorOf(db.document, id, replacedBoards)
    return successor === undefined
      ? undefined
      : {
          ...changeState(db, {
            unread: { ...cell, id: successor, goesOn: true },
            focus: { id: successor, column: cell.column },
          }),
          awaitText: 'here',
        }
  },
  'select-all-schedule-rows': (context) => {
    const { db, read } = context
    const inbox = read('inbox-rows', read('current-board-id') ?? '')
    const isInbox = inbox.includes(read('schedule-focus')?.id ?? '')
    const rows = rowsOf(context).filter((id) => !read('day-entry', id) && inbox.includes(id) === isInbox)
    return changeState(db, { selection: record(rows.length > 0 ? rows : inbox), anchorId: undefined })
  },
  'select-schedule-rows': (context, { entityId, shift, toggle }) => {
    const { db, read } = context
    const { focus, anchorId = focus?.id, selection = {} } = db.ui.production ?? {}
    const boardId = read('current-board-id')
    if (!db.document || boardId === undefined) return undefined
    // What is looked at counts as chosen, as soon as something else is.
    const chosen = Object.keys(selection).length > 0 || !focus ? selection : record([focus.id])
    if (toggle && chosen[entityId]) {
      const { [entityId]: _gone, ...others } = chosen
      return changeState(db, { selection: others })
    }
    const added = shift ? rangeTo(context, anchorId, entityId) : [entityId]
    return changeState(db, {
      selection: { ...(toggle ? chosen : {}), ...record(shift ? withGroups(db.document, boardId, added) : added) },
      anchorId: shift ? (anchorId ?? entityId) : entityId,
    })
  },
})
