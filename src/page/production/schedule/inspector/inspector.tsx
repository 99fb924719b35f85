import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import { InNextFrame, type Registries, view } from '#page/core'
import { CommentDrawer } from '../../../features/comments'
import { BoardInspector } from './board'
import { DayInspector } from './day'
import { StripInspector } from './strip'

/** Nothing is written there: what somebody does to a row is shown first. */
const told =
  (Panel: ComponentType<{ id: Id }>): ComponentType<{ id: Id }> =>
  (props) => (
    <InNextFrame>
      <Panel {...props} />
    </InNextFrame>
  )

const strip = told(StripInspector)

export const inspectorPanels: Registries['inspectorPanels'] = {
  'schedule/strip': strip,
  'schedule/sheet': strip,
  'schedule/day': told(DayInspector),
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
  return (
    id !== undefined && (
      <div className="tw:flex tw:h-full tw:flex-col">
        <div className="tw:grid tw:min-h-0 tw:flex-1 tw:grid-cols-[minmax(0,1fr)] tw:content-start tw:gap-4 tw:overflow-y-auto tw:pr-5 tw:pb-8 tw:pl-12">
          <Panel key={id} id={id} />
        </div>
        {isScene && (
          <CommentDrawer
            key={`comments ${id}`}
            about={{ id, content: { text: '' } }}
            formerIds={subscribe('former-selves', id)}
          />
        )}
      </div>
    )
  )
})
