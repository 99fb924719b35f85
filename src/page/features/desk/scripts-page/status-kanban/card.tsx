import { documentTitle } from '#domain/document'
import { roleAtLeast } from '#domain/roles'
import { view } from '#page/core'
import { cn, dragSource, isDragged, timeAgo } from '#page/kit'
import type { Script } from '#protocol'
import { Assigned } from '../../status/assigned'
import { DueDate } from '../../status/due-date'
import { ScriptMenu } from '../menu'
import { OpenScript } from '../open-script'
import { CardMarks, CommentCount, ScriptPlace } from '../script-facts'

/** A script on the status board, to be dragged by whoever may change its status. Its menu does the same. */
export const KanbanCard = view<{ script: Script }>('desk/kanban-card', ({ script }, context) => {
  const { subscribe, translate } = context
  const { schedule, seriesBible } = script.settings
  const { dueDate, assignedIds = [] } = script.workflow ?? {}
  const movable = !schedule && !seriesBible && roleAtLeast(subscribe('script-role', script.id), 'author')
  const name = documentTitle(script, { withSubtitle: false, translate })
  return (
    <li
      className={cn(
        'tw:relative tw:flex tw:flex-col tw:gap-1 tw:rounded-sheet tw:bg-popover tw:p-3 tw:shadow-page tw:hover:tint',
        isDragged(script.id) && 'tw:opacity-50',
      )}
      {...dragSource(context, movable && { kind: 'script', id: script.id, name })}
    >
      <span className="tw:flex tw:items-start tw:gap-1">
        <OpenScript
          script={script}
          className="tw:line-clamp-3 tw:min-w-0 tw:flex-1 tw:wrap-anywhere tw:after:rounded-sheet"
        >
          {name}
        </OpenScript>
        <span className="tw:relative tw:z-1 tw:-mt-1 tw:-mr-2">
          <ScriptMenu script={script} />
        </span>
      </span>
      <ScriptPlace script={script} />
      <span className="tw:flex tw:items-center tw:gap-2 tw:text-xs tw:text-faint-foreground">
        <span className="tw:mr-auto tw:truncate">{timeAgo(script.lastUpdated, { translate })}</span>
        <CardMarks script={script} />
        <CommentCount script={script} />
      </span>
      {(dueDate !== undefined || assignedIds.length > 0) && (
        <span className="tw:flex tw:items-center tw:justify-between tw:gap-2 tw:text-xs">
          <DueDate script={script} />
          <Assigned script={script} />
        </span>
      )}
    </li>
  )
})
