import { formerSelves } from '#domain/schedule'
import { type Registries, view } from '#page/core'
import { CommentDrawer } from '../../../features/comments'
import { BoardInspector } from './board'
import { DayInspector } from './day'
import { StripInspector } from './strip'

export const inspectorPanels: Registries['inspectorPanels'] = {
  'schedule/strip': StripInspector,
  'schedule/sheet': StripInspector,
  'schedule/day': DayInspector,
  'schedule/board': BoardInspector,
}

/** What is known about the row that somebody is at; without one, about the board. */
export const Inspector = view('production/inspector', (_props, { subscribe, system }) => {
  const panels = system.registry('inspectorPanels')
  const focusId = subscribe('schedule-focus')?.id
  const boardId = subscribe('current-board-id')
  const kind = (focusId !== undefined && subscribe('paragraph-kind', focusId)) || ''
  const id = panels[kind] ? focusId : boardId
  const Panel = panels[kind] ?? BoardInspector
  const isScene = kind === 'schedule/strip' || kind === 'schedule/sheet'
  const document = subscribe('document')
  return (
    id !== undefined && (
      <div className="tw:flex tw:h-full tw:flex-col">
        <div className="tw:grid tw:min-h-0 tw:flex-1 tw:grid-cols-[minmax(0,1fr)] tw:content-start tw:gap-4 tw:overflow-y-auto tw:pr-5 tw:pb-8 tw:pl-12">
          <Panel key={id} id={id} />
        </div>
        {isScene && document && (
          <CommentDrawer
            key={`comments ${id}`}
            about={{ id, content: { text: '' } }}
            formerIds={formerSelves(document, id)}
          />
        )}
      </div>
    )
  )
})
