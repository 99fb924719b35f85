/*
 * Draws the current view of the current board, taken from the scheduleViews registry, with the
 * inbox below it where the entry asks for one. When there is no board it shows a note instead,
 * with a button to add one for those who can edit.
 */
import { entityById, formerBoards } from '#domain/schedule'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { Inbox } from '../board/strip-board'

/** The working surface of a schedule, as somebody looks at it now. */
export const ScheduleMain = view('production/schedule-main', (_props, { subscribe, translate, system }) => {
  // Everything below this check can count on a board id.
  const boardId = subscribe('current-board-id')
  if (boardId === undefined)
    return (
      <div className="tw:mx-auto tw:grid tw:w-full tw:max-w-100 tw:justify-items-start tw:gap-2 tw:p-8">
        <p className="tw:text-muted-foreground">{translate('schedule.no-boards', 'No boards yet')}</p>
        {subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="outline"
            size="sm"
            icon="phosphor/plus"
            label={translate('schedule.add-board', 'Add board')}
            event={event('create-schedule-version', { main: true })}
          />
        )}
      </div>
    )
  const document = subscribe('document')
  // The board is needed for its former boards: the last of them gives the key of the view, so
  // React keeps the mounted view when one board replaces another.
  const board = document && entityById(document, 'schedule/board', boardId)
  // What takes a board's place is looked at from where one was.
  const firstId = (board && formerBoards(document, board).at(-1)) ?? boardId
  const views = system.registry('scheduleViews')
  // A kind without a registry entry falls back to the board view.
  const { view: View, withInbox } = (views[subscribe('schedule-view')] ?? views.board)!
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <div className="tw:min-h-0 tw:flex-1">
        <View key={firstId} boardId={boardId} />
      </div>
      {withInbox && <Inbox boardId={boardId} />}
    </div>
  )
})
