import { type Paragraph, richTextOf } from '#domain/document'
import { contentDiffOps } from '#domain/operations'
import { event, view } from '#page/core'
import { KeptField, UiKitButton } from '#page/kit'

const Board = view<{ board: Paragraph }>('production/board', ({ board }, { subscribe, dispatch, translate }) => {
  const label = richTextOf(board, 'label') ?? { text: '' }
  return (
    <KeptField
      value={label.text}
      whenLeft
      disabled={!subscribe('can-edit-topic?')}
      aria-label={translate('schedule.board-name', 'Name of the board')}
      onSave={(text = '') =>
        dispatch(
          event('change-content', {
            id: board.id,
            field: 'label',
            textOps: contentDiffOps(label, { text: String(text) }),
          }),
        )
      }
    />
  )
})

/** The boards that a schedule has. */
export const Boards = view('production/boards', (_props, { subscribe, translate }) => {
  const boards = subscribe('schedule-boards')
  return (
    <div className="tw:mx-auto tw:grid tw:w-full tw:max-w-100 tw:justify-items-start tw:gap-2 tw:p-8">
      {boards.length === 0 && (
        <p className="tw:text-muted-foreground">{translate('schedule.no-boards', 'No boards yet')}</p>
      )}
      {boards.map((board) => (
        <Board key={board.id} board={board} />
      ))}
      {subscribe('can-edit-topic?') && (
        <UiKitButton
          variant="outline"
          size="sm"
          icon="phosphor/plus"
          label={translate('schedule.add-board', 'Add board')}
          event={event('create-schedule-version', {
            name: boards.length === 0 ? 'Main Schedule' : `Board ${boards.length + 1}`,
          })}
        />
      )}
    </div>
  )
})
