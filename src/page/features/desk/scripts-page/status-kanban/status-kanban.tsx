import './status-kanban.css'
import { type KeyboardEvent, useRef } from 'react'
import { event, view } from '#page/core'
import { dropArea } from '#page/kit'
import type { Script } from '#protocol'
import { statusesOf } from '../../status/statuses'
import { useKeptPlace } from '../kept-place'
import { StatusKanbanColumn } from './column'
import { byStatus, noStatus } from './columns'

/** The keys to the sides lead to the card beside, past columns without any. */
function stepAcross(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
  if (step === undefined) return
  const columns = [...event.currentTarget.querySelectorAll('ul')].map((list) => [...list.querySelectorAll('a')])
  const column = columns.findIndex((links) => links.includes(event.target as HTMLAnchorElement))
  const beside = column < 0 ? undefined : columns[column + step]
  if (!beside) return
  event.preventDefault()
  const row = columns[column]!.indexOf(event.target as HTMLAnchorElement)
  beside[Math.min(row, beside.length - 1)]?.focus()
}

/** The project's scripts in columns, by how far they are. */
export const StatusKanban = view<{ scripts: readonly Script[] }>('desk/status-kanban', ({ scripts }, context) => {
  const { subscribe, dispatch, translate } = context
  const board = useRef<HTMLDivElement>(null)
  useKeptPlace(board, scripts)
  const projectId = subscribe('desk-ui')?.projectId
  const columns = [
    { key: noStatus, label: translate('desk.no-status', 'No status'), color: 'gray' },
    ...statusesOf(context, projectId),
  ]
  const shown = byStatus(scripts, columns)
  const area = dropArea({
    takes: ['script'],
    sides: (_dragged, { columnId }) => (columnId ? ['inside'] : []),
    drop: ({ ids: [scriptId] }, { columnId: status }) => {
      if (scriptId) dispatch(event('set-script-status', { scriptId, ...(status !== noStatus && { status }) }))
    },
  })
  return (
    <div
      ref={(element) => {
        board.current = element
        return area(element)
      }}
      role="group"
      aria-label={translate('desk.kanban-view', 'Kanban view')}
      className="status-kanban"
      onKeyDown={stepAcross}
    >
      {columns.map((column) => (
        <StatusKanbanColumn
          key={column.key}
          status={column.key}
          label={column.label}
          color={column.color}
          scripts={shown.get(column.key)!}
        />
      ))}
    </div>
  )
})
