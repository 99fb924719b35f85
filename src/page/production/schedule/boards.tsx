/*
 * Names the boards of a schedule and handles creating, duplicating and renaming them. The handlers
 * write nothing themselves: they return operations on the document and events to dispatch, and a
 * new board is opened by an event that follows its operations. Renaming takes two steps, a prompt
 * and then the event its OK button sends. The breadcrumb lists the boards and offers the commands
 * to those who may edit.
 */
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { boardNameAmong, duplicateBoard, entityById, type NamedBoard, newBoard } from '#domain/schedule'
import { answeredName, defineEvents, event, type Translate, type UiValues, type ViewContext } from '#page/core'
import type { BreadcrumbItem } from '#page/kit'

/**
 * Adds the key to the page's own type, so that the prompt below can store its answer under it and
 * the saving handler can read it with its type checked.
 */
declare module '#page/core' {
  interface UiValues {
    'board-name': string
  }
}

/** What a board is called on the screen. */
export const boardTitle = (board: NamedBoard | undefined, translate: Translate): string =>
  boardNameAmong(
    {
      main: translate('schedule.main-board', 'Main Schedule'),
      untitled: translate('schedule.untitled-board', 'Untitled board'),
      // Only the wordings are given here; boardNameAmong picks the one that fits the board.
      numbered: (number) => translate('schedule.numbered-board', 'Board %1', [number]),
    },
    board,
  )

/**
 * Undefined when there is no document or it has no such board.
 */
const writtenTitle = (document: Document | undefined, boardId: Id, translate: Translate): string | undefined => {
  const board = document && entityById(document, 'schedule/board', boardId)
  return board && boardTitle(board, translate)
}

export const events = defineEvents({
  'create-schedule-version': ({ db, newId, now }, { main = false, ...given }) => {
    // Made up front because the same id goes into the operations and into the event that opens the
    // board afterwards. What the caller gives is spread last, so it can override `withFirstDay`;
    // `main` is added only when it is true.
    const id = newId()
    return (
      db.document && {
        docOps: newBoard(db.document, { id, now, withFirstDay: true, ...given, ...(main && { main }) }),
        dispatchAfter: [event('open-schedule-board', { boardId: id })],
      }
    )
  },
  'duplicate-schedule-version': ({ db, newId, now, read, translate }, { boardId = read('current-board-id') }) => {
    // Without a given id the open board is copied. If it can't be found, nothing happens.
    const board = db.document && entityById(db.document, 'schedule/board', boardId)
    if (!board) return undefined
    const id = newId()
    // Built from the title as shown on the screen: a board shown as "Board 2" is copied as "Board
    // 2 (copy)", in the language of the page.
    const name = translate('schedule.copy-of-version', '%1 (copy)', [boardTitle(board, translate)])
    return {
      docOps: duplicateBoard(db.document!, board.id, { id, now, name }),
      dispatchAfter: [event('open-schedule-board', { boardId: id })],
    }
  },
  'rename-schedule-version': ({ db, translate }, { boardId }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('schedule.rename-version', 'Rename board'),
        input: {
          valueKey: 'board-name' satisfies keyof UiValues,
          default: writtenTitle(db.document, boardId, translate),
          label: translate('schedule.board-name', 'Name of the board'),
        },
        okLabel: translate('schedule.rename', 'Rename'),
        okEvent: event('save-schedule-version-name', { boardId }),
      }),
    ],
  }),
  'save-schedule-version-name': ({ db, translate }, { boardId }) => {
    // Worked out again instead of being carried along from the prompt, so it is the title at the
    // moment of saving. Without a usable answer no operation is returned and the title stays.
    const now = writtenTitle(db.document, boardId, translate)
    const name = answeredName(db, 'board-name', now)
    return name ? { docOps: [['set-fields', { id: boardId, old: {}, new: { title: { text: name } } }]] } : undefined
  },
})

/** Which board is open, and the way to the others. */
export function boardCrumb({ subscribe, translate }: ViewContext): BreadcrumbItem | undefined {
  // No open board, no crumb; the page then has nothing to name.
  const open = subscribe('current-board-id')
  if (open === undefined) return undefined
  const nameOf = (boardId: Id) => boardTitle(subscribe('paragraph-by-id', boardId), translate)
  // Those who can't edit still get the list of boards to switch between; the separator and the
  // commands then become false instead of items.
  const canEdit = subscribe('can-edit-topic?')
  return {
    label: nameOf(open),
    className: 'tw:written tw:whitespace-nowrap',
    current: true,
    menu: [
      ...subscribe('board-ids').map((boardId) => ({
        key: boardId,
        label: nameOf(boardId),
        written: true,
        radio: true,
        checked: boardId === open,
        event: event('open-schedule-board', { boardId }),
      })),
      canEdit && { label: '', separator: true },
      canEdit && {
        label: translate('schedule.new-version', 'New board'),
        icon: 'phosphor/plus',
        event: event('open-new-version-dialog'),
      },
      canEdit && {
        label: translate('schedule.duplicate-version', 'Duplicate this board'),
        icon: 'phosphor/copy',
        event: event('duplicate-schedule-version', { boardId: open }),
      },
    ],
  }
}
