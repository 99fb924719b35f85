import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { BoardInspector } from './board'
import { DayInspector } from './day'
import { StripInspector } from './strip'

const panels: Readonly<Record<string, ComponentType<{ id: Id }>>> = {
  'schedule/strip': StripInspector,
  'schedule/sheet': StripInspector,
  'schedule/day': DayInspector,
  'schedule/board': BoardInspector,
}

/** What is known about the row that somebody is at; without one, about the board. */
export const Inspector = view('production/inspector', (_props, { subscribe }) => {
  const focusId = subscribe('schedule-focus')?.id
  const boardId = subscribe('current-board-id')
  const kind = (focusId !== undefined && subscribe('paragraph-kind', focusId)) || ''
  const id = panels[kind] ? focusId : boardId
  const Panel = panels[kind] ?? BoardInspector
  return (
    id !== undefined && (
      <div className="tw:grid tw:content-start tw:gap-4 tw:pr-5 tw:pb-8 tw:pl-12">
        <Panel key={id} id={id} />
      </div>
    )
  )
})
