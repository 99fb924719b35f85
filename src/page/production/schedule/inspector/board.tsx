import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { entityById } from '#domain/schedule'
import { event, view } from '#page/core'
import { formatDatePlain } from '#page/kit'
import { BoardSettings } from '../board-settings'
import { UpdateMenu } from '../board-updates'
import { boardTitle } from '../boards'
import { Figure, Heading } from './parts'

const LinkedScript = view<{ scriptId: Id; versionId: Id }>(
  'production/linked-script',
  ({ scriptId, versionId }, { subscribe, translate }) => {
    const document = subscribe('document')
    const script = subscribe('script-by-id', scriptId)
    const version = document && entityById(document, 'schedule/script-version', versionId)
    return (
      <li className="tw:written">
        <p className="tw:text-xs tw:text-muted-foreground">
          {script ? documentTitle(script, { translate }) : '\u00a0'}
        </p>
        <p className="tw:font-semibold">{version && (version.description || formatDatePlain(version.publishedAt))}</p>
      </li>
    )
  },
)

const OwnSettings = view<{ id: Id }>('production/own-settings', ({ id }, { subscribe, dispatch }) => {
  const settings = subscribe('schedule-settings', id)
  return (
    settings && (
      <BoardSettings
        settings={settings}
        disabled={!subscribe('can-edit-topic?')}
        onChange={(change) => dispatch(event('set-board-setting', { boardId: id, ...change }))}
      />
    )
  )
})

/** A board: what it was made from, and how it counts days and hours. */
export const BoardInspector = view<{ id: Id }>('production/board-inspector', ({ id }, context) => {
  const { subscribe, translate } = context
  const document = subscribe('document')
  const board = document && entityById(document, 'schedule/board', id)
  if (!board) return null
  const { createdAt, scriptVersions = {} } = board
  return (
    <>
      <Heading title={boardTitle(board, translate)} below={translate('schedule.version', 'Board')} />
      <dl>
        <Figure name={translate('schedule.created', 'Created')}>
          {createdAt !== undefined && formatDatePlain(createdAt)}
        </Figure>
      </dl>
      <section className="tw:grid tw:gap-2">
        <header className="tw:flex tw:flex-wrap tw:items-center tw:justify-between">
          <h3 className="tw:font-medium">{translate('schedule.linked-scripts', 'Linked Scripts')}</h3>
          <UpdateMenu boardId={id} />
        </header>
        <ul className="tw:grid tw:gap-2">
          {Object.entries(scriptVersions).map(([scriptId, versionId]) => (
            <LinkedScript key={scriptId} scriptId={scriptId} versionId={versionId} />
          ))}
        </ul>
      </section>
      {/* Above the board the same is asked already. */}
      {!subscribe('schedule-wizard-open?') && (
        <>
          <h3 className="tw:font-medium">{translate('schedule.board-settings', 'Board Settings')}</h3>
          <OwnSettings id={id} />
        </>
      )}
    </>
  )
})
