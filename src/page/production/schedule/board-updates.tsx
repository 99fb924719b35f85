/*
 * A newer version of a script gives a schedule a new board in place of the old one, which goes to the archive;
 * `previousBoardId` and `copyOf` say what came from where. Others may decide something on the old board in the same
 * moment, or without a line: their pages do it on the new one, too, by `carryOver`.
 */

import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, withoutUndo } from '#domain/operations'
import {
  carryOver,
  currentVersions,
  entitiesOf,
  entityById,
  inSteps,
  liveBoards,
  mainBoard,
  newBoardVersion,
  setFields,
  successorOf,
} from '#domain/schedule'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  defineSubscriptions,
  event,
  type System,
  stable,
  view,
} from '#page/core'
import { formatLongDateTime, UiDropdown } from '#page/kit'

import { changeState } from './address'

interface ScriptUpdates {
  scriptId: Id
  /** What of this script the board doesn't show, the newest first. */
  versions: readonly { id: Id; description?: string; publishedAt: number }[]
}

declare module '#page/core' {
  interface Events {
    /** They changed an archived board alone; its successor gets them, too. */
    'carry-over-decisions': {
      ops: readonly ParagraphOp[]
      /** Those that were replaced just now. */
      boardIds?: readonly Id[]
      /** Boards that took the same place a moment later: they go to the archive. */
      doubles?: readonly Id[]
    }
    /** Another version of a script; what was decided on the board comes along. */
    'update-board-version': { boardId: Id; scriptId: Id; versionId: Id }
  }
  interface Subscriptions {
    /** Scripts of which something newer was published than a board shows. */
    'board-updates': (boardId: Id) => readonly ScriptUpdates[]
  }
}

const none: readonly never[] = []

export const subscriptions = defineSubscriptions({
  'board-updates': (boardId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const board = document && entityById(document, 'schedule/board', boardId)
      if (!board || board.archived) return none
      const published = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
      return Object.entries(currentVersions(document)).flatMap(([scriptId, latest]): ScriptUpdates[] => {
        const shown = board.scriptVersions?.[scriptId]
        if (shown === latest) return []
        const others = published.filter((version) => version.scriptId === scriptId && version.id !== shown)
        const versions = others
          .toSorted((a, b) => b.publishedAt - a.publishedAt)
          .map(({ id, description, publishedAt }) => ({ id, description, publishedAt }))
        return [{ scriptId, versions }]
      })
    }),
})

const archivedName = (name: string, now: number) => `${name} - ${formatLongDateTime(now)}`

export const events = defineEvents({
  'carry-over-decisions': ({ db, now }, { ops, boardIds = [], doubles = [] }) => {
    const { document } = db
    const replaced = [...(db.ui.production?.replacedBoards ?? []), ...boardIds, ...doubles]
    return (
      document && {
        ...(boardIds.length > 0 && changeState(db, { replacedBoards: replaced })),
        docOps: withoutUndo(
          inSteps(
            document,
            () =>
              entitiesOf(document, 'schedule/board', doubles).map(({ id, title }) =>
                setFields(id, { title: { text: archivedName(title.text, now) }, archived: true, main: undefined }),
              ),
            (next) => carryOver(next, ops, replaced),
          ),
        ),
      }
    )
  },
  'update-board-version': ({ db, now, newId }, { boardId, scriptId, versionId }) => {
    const board = db.document && entityById(db.document, 'schedule/board', boardId)
    if (!board) return undefined
    const id = newId()
    return {
      docOps: newBoardVersion(db.document!, boardId, {
        id,
        now,
        scriptVersions: { ...board.scriptVersions, [scriptId]: versionId },
        archivedName: archivedName(board.title.text, now),
      }),
      dispatchAfter: [event('open-schedule-board', { boardId: id })],
    }
  },
})

interface Replacement {
  id: Id
  previousBoardId: Id
}

/** The boards that take the place of others. */
const replacementsIn = (ops: readonly ParagraphOp[]): Replacement[] =>
  ops.flatMap(([kind, params]) =>
    kind === 'insert-paragraphs-after'
      ? params.paragraphs.flatMap(({ id, previousBoardId }) =>
          previousBoardId === undefined ? [] : [{ id, previousBoardId: previousBoardId as Id }],
        )
      : [],
  )

const following = new WeakMap<System, readonly AppEvent[]>()

const follow = (system: System, next: AppEvent) => following.set(system, [...(following.get(system) ?? []), next])

/** At once: what was pressed in the same moment waits already, and is meant for the newer board. */
export function goOn(system: System): void {
  for (let events = following.get(system); events; events = following.get(system)) {
    following.delete(system)
    for (const next of events) system.process(next)
  }
}

/**
 * When a board is replaced, others may decide something on it in the same moment. Whoever learns of both, because one of
 * them waits for the server, sees to it that the newer board has all of it. So does whoever looks at the newer one and
 * still changes the older one: in a menu that was open already, or by taking back what they did there.
 */
function keepDecisions(system: System, ops: readonly ParagraphOp[], waiting: readonly ParagraphOp[]): void {
  const { db, read } = system
  const dispatch = (next: AppEvent) => follow(system, next)
  const isRemote = ops.every(([, { remote }]) => remote)
  const boardIds = replacementsIn(ops).map(({ previousBoardId }) => previousBoardId)
  if (boardIds.length > 0) {
    const second = isRemote ? replacementsIn(waiting).filter((own) => boardIds.includes(own.previousBoardId)) : []
    const doubles = second.map(({ id }) => id)
    dispatch(event('carry-over-decisions', { boardIds, doubles, ops: isRemote ? waiting : [] }))
    return
  }
  const openId = read('current-board-id')
  const isArchive = openId !== undefined && read('paragraph-by-id', openId)?.['archived'] === true
  if (db.ui.production?.replacedBoards && (isRemote ? replacementsIn(waiting).length > 0 : !isArchive))
    dispatch(event('carry-over-decisions', { ops }))
}

/** Whoever takes back a board that they made is on the one from which they came to it. */
function leaveGoneBoard(system: System, { document }: AppDb): boolean {
  const { boardId, boardBefore } = system.db.ui.production ?? {}
  const boards = system.db.document?.production?.['boards'] ?? []
  const gone = document && entityById(document, 'schedule/board', boardId)
  if (!gone || boards.includes(gone.id)) return false
  const before = [gone.previousBoardId, boardBefore].find((id) => id !== undefined && boards.includes(id))
  if (before !== undefined) follow(system, event('open-schedule-board', { boardId: before }))
  return before !== undefined
}

/** Whoever has a board open goes on with the one that takes its place: nobody plans a day in the archive. */
export function followBoard(system: System, ops: readonly ParagraphOp[], before: AppDb): void {
  const { syncSession, document } = before
  if (system.db.document?.kind !== 'schedule') return
  const waiting = [...(syncSession?.inFlight?.ops ?? []), ...(syncSession?.pending ?? [])].flat()
  keepDecisions(system, ops, waiting)
  if (leaveGoneBoard(system, before)) return
  const open = system.db.ui.production?.boardId ?? (document && mainBoard(liveBoards(document))?.id)
  const place = replacementsIn(waiting).find(({ id }) => id === open)?.previousBoardId ?? open
  const replacements = replacementsIn(ops)
  const successorTo = (boardId: Id | undefined): Id | undefined => {
    const next = replacements.find(({ previousBoardId }) => previousBoardId === boardId)
    return next && (successorTo(next.id) ?? next.id)
  }
  const boardId = successorTo(place)
  if (boardId === undefined) return
  const { focus } = system.db.ui.production ?? {}
  const replaced = replacements.map(({ previousBoardId }) => previousBoardId)
  const row = focus && successorOf(system.db.document, focus.id, replaced)
  follow(system, event('open-schedule-board', { boardId }))
  if (row) follow(system, event('focus-schedule-entity', { entityId: row, column: focus.column }))
}

/** Other versions of the scripts that a board shows. */
export const UpdateMenu = view<{ boardId: Id }>('production/update-menu', ({ boardId }, { subscribe, translate }) => {
  const updates = subscribe('board-updates', boardId)
  const titleOf = (scriptId: Id) => documentTitle(subscribe('script-by-id', scriptId) ?? {}, { translate })
  const disabled = updates.length === 0 || !subscribe('can-edit-topic?')
  return (
    <UiDropdown
      variant="outline"
      size="sm"
      icon="phosphor/arrows-clockwise"
      disabled={disabled}
      label={updates.length === 0 ? translate('schedule.updated', 'Updated') : translate('schedule.update', 'Update')}
      items={updates.map(({ scriptId, versions }) => ({
        key: scriptId,
        label: titleOf(scriptId),
        written: true,
        items: [
          { label: translate('schedule.snapshots', 'Snapshots'), header: true },
          ...versions.map(({ id: versionId, description, publishedAt }) => ({
            key: versionId,
            label: description || formatLongDateTime(publishedAt),
            written: true,
            description: formatLongDateTime(publishedAt),
            event: event('update-board-version', { boardId, scriptId, versionId }),
          })),
        ],
      }))}
    />
  )
})

/** Beside the name of a board, as long as there is something newer than it shows. */
export const BoardUpdates = view('production/board-updates', (_props, { subscribe }) => {
  const boardId = subscribe('current-board-id')
  const isThere = boardId !== undefined && subscribe('board-updates', boardId).length > 0
  return isThere && subscribe('can-edit-topic?') && <UpdateMenu boardId={boardId} />
})
