import { view } from '#page/core'
import { LoadingDots } from '../loading'

/** The one long task that the page is busy with, and how far it has come. */
export const UiLoader = view('kit/ui-loader', (_props, { subscribe }) => {
  const task = subscribe('loader-state')
  const message = subscribe('ui-value', 'loader-message') as string | undefined
  return (
    <div className="tw:flex tw:min-w-64 tw:items-start tw:gap-3" role="status">
      <LoadingDots size={20} className="tw:text-mark" />
      {task && (
        <div className="tw:min-w-0 tw:flex-1">
          <p className="tw:font-semibold">{task.title}</p>
          <p className="tw:min-h-4 tw:text-xs tw:text-faint-foreground tw:tabular-nums">{message}</p>
        </div>
      )}
    </div>
  )
})
