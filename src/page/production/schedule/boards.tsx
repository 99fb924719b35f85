import type { Id } from '#domain/ids'
import { entityById, newBoard } from '#domain/schedule'
import { defineEvents, event, type UiValues, uiValue, view } from '#page/core'
import { UiDropdown } from '#page/kit'

declare module '#page/core' {
  interface UiValues {
    'board-name': string
  }
}

export const events = defineEvents({
  'create-schedule-version': ({ db, newId, now }, { main = false, ...given }) => {
    const id = newId()
    return (
      db.document && {
        docOps: newBoard(db.document, { id, now, withFirstDay: true, ...given, ...(main && { main }) }),
        dispatchAfter: [event('open-schedule-board', { boardId: id })],
      }
    )
  },
  'rename-schedule-version': ({ db, translate }, { boardId }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('schedule.rename-version', 'Rename schedule version'),
        input: {
          valueKey: 'board-name' satisfies keyof UiValues,
          default: db.document && entityById(db.document, 'schedule/board', boardId)?.title.text,
          label: translate('schedule.board-name', 'Name of the board'),
        },
        okLabel: translate('schedule.rename', 'Rename'),
        okEvent: event('save-schedule-version-name', { boardId }),
      }),
    ],
  }),
  'save-schedule-version-name': ({ db }, { boardId }) => {
    const name = uiValue(db, 'board-name')?.trim()
    return name ? { docOps: [['set-fields', { id: boardId, old: {}, new: { title: { text: name } } }]] } : undefined
  },
})

/** Which board is open, and the way to the others. */
export const BoardCrumbs = view('production/board-crumbs', (_props, { subscribe, translate }) => {
  const open = subscribe('current-board-id')
  if (open === undefined) return null
  const nameOf = (boardId: Id) =>
    subscribe('paragraph-text', boardId, 'title')?.text || translate('schedule.untitled-board', 'Untitled board')
  return (
    <UiDropdown
      variant="quiet"
      size="sm"
      caret
      label={<span className="tw:written">{nameOf(open)}</span>}
      items={[
        ...subscribe('board-ids').map((boardId) => ({
          key: boardId,
          label: nameOf(boardId),
          written: true,
          radio: true,
          checked: boardId === open,
          event: event('open-schedule-board', { boardId }),
        })),
        ...(subscribe('can-edit-topic?')
          ? [
              { label: '', separator: true },
              {
                label: translate('schedule.rename-version', 'Rename schedule version'),
                event: event('rename-schedule-version', { boardId: open }),
              },
              {
                label: translate('schedule.new-version', 'New schedule version'),
                event: event('open-new-version-dialog'),
              },
            ]
          : []),
      ]}
    />
  )
})
