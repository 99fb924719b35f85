import { view } from '#page/core'
import { cn } from '#page/kit'
import type { ListSettings } from '../types'
import { stepThrough } from './arrow-keys'

/** Whose scripts the list shows; the archive stands apart at the end. */
export const FileTabs = view('editor.components.desk/file-tabs', (_props, { subscribe, dispatch, translate }) => {
  const section = subscribe('desk-section')
  const { tab: current } = subscribe('list-settings', section)
  const tabs: [ListSettings['tab'], string][] = [
    ['all', translate('desk.all-files', 'All Files')],
    ['my', translate('desk.my-files', 'My Files')],
    ['others', translate('desk.shared-files', 'Shared With Me')],
    ['archived', translate('desk.archived-files', 'Archived')],
  ]
  return (
    <div
      role="tablist"
      aria-label={translate('desk.filter-files', 'Filter files')}
      className="tw:-mx-3 tw:mt-3 tw:flex tw:h-10"
      onKeyDown={stepThrough('button', ['ArrowLeft', 'ArrowRight'])}
    >
      {tabs.map(([tab, label]) => (
        <button
          key={tab}
          type="button"
          role="tab"
          aria-selected={tab === current}
          className={cn(
            'tw:relative tw:px-3 tw:font-medium tw:transition-colors tw:hover:text-foreground',
            tab === 'archived' && 'tw:ml-auto',
            tab === current
              ? 'tw:text-foreground tw:after:absolute tw:after:inset-x-3 tw:after:bottom-0 tw:after:h-0.5 tw:after:bg-mark'
              : 'tw:text-muted-foreground',
          )}
          onClick={() => dispatch(['set-desk-tab', { section, tab }])}
        >
          {label}
        </button>
      ))}
    </div>
  )
})
