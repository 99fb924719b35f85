import { useId } from 'react'
import { view } from '#page/core'
import { ColorSwatch, cn, colorClasses, stepThrough } from '#page/kit'
import type { Script } from '#protocol'
import { KanbanCard } from './card'
import { noStatus } from './columns'

interface ColumnProps {
  status: string
  label: string
  color: string
  scripts: readonly Script[]
}

/** The scripts that have come as far as each other. */
export const StatusKanbanColumn = view<ColumnProps>('desk/status-kanban-column', (props, context) => {
  const { status, label, color, scripts } = props
  const { translate } = context
  const heading = useId()
  const none = status === noStatus
  return (
    <section
      aria-labelledby={heading}
      className={cn(
        'tw:group/column tw:flex tw:flex-col tw:rounded-lg tw:border tw:bg-app tw:transition-colors',
        'tw:not-data-drop-here:border-transparent',
        colorClasses(color).border,
      )}
      data-column={status}
    >
      <h2 id={heading} className="tw:flex tw:items-baseline tw:px-3 tw:pt-2.5 tw:pb-1.5 tw:font-medium">
        <ColorSwatch color={none ? undefined : color} className={cn('tw:mr-2', none && 'tw:border tw:border-input')} />
        <span className="tw:truncate">{label}</span>
        <span className="tw:ml-auto tw:pl-2 tw:font-normal tw:text-faint-foreground">{scripts.length}</span>
      </h2>
      <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:px-2 tw:pt-1 tw:pb-2">
        <p
          className={cn(
            'tw:mb-2 tw:hidden tw:rounded-sheet tw:border tw:border-dashed tw:px-3 tw:py-4 tw:text-center tw:text-muted-foreground tw:group-data-drop-here/column:block',
            colorClasses(color).border,
          )}
        >
          {none ? translate('desk.remove-status', 'Remove status') : translate('desk.move-to', 'Move to %1', [label])}
        </p>
        {scripts.length > 0 && (
          <ul className="tw:flex tw:flex-col tw:gap-2" onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
            {scripts.map((script) => (
              <KanbanCard key={script.id} script={script} />
            ))}
          </ul>
        )}
        {scripts.length === 0 && (
          <div className="tw:group-data-drop-here/column:hidden tw:px-1 tw:py-4 tw:text-center tw:text-xs tw:text-balance tw:text-faint-foreground">
            <p className="tw:mb-1 tw:font-medium">{translate('desk.column-empty', 'No scripts yet')}</p>
            <p>
              {none
                ? translate('desk.drag-to-remove-status', 'Drag a script here to remove its status')
                : translate('desk.drag-to-set-status', 'Drag a script here to set its status to %1', [label])}
            </p>
          </div>
        )}
      </div>
    </section>
  )
})
