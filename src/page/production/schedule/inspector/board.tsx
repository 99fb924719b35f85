import type { Id } from '#domain/ids'
import { entityById, type ScheduleSettings, settingsOf } from '#domain/schedule'
import { event, view } from '#page/core'
import { formatDateMedium } from '#page/kit'
import { BoardSettings } from '../board-settings'
import { Figure, Heading } from './parts'

/** A board: what it was made from, and how it counts days and hours. */
export const BoardInspector = view<{ id: Id }>('production/board-inspector', ({ id }, context) => {
  const { subscribe, translate, dispatch } = context
  const document = subscribe('document')
  const board = document && entityById(document, 'schedule/board', id)
  if (!board) return null
  const disabled = !subscribe('can-edit-topic?')
  const save = <K extends keyof ScheduleSettings>(setting: K, value: ScheduleSettings[K]) =>
    dispatch(event('set-board-setting', { boardId: id, setting, value }))
  return (
    <>
      <Heading
        title={board.title.text || translate('schedule.untitled-board', 'Untitled board')}
        below={translate('schedule.version', 'Schedule Version')}
      />
      <Figure name={translate('schedule.created', 'Created')}>
        {board.createdAt !== undefined && formatDateMedium(board.createdAt)}
      </Figure>
      <h3 className="tw:font-medium">{translate('schedule.board-settings', 'Board Settings')}</h3>
      <BoardSettings settings={settingsOf(document, board)} disabled={disabled} onChange={save} />
    </>
  )
})
