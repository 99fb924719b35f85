import { view } from '#page/core'
import { cn, UiKitButton } from '#page/kit'
import type { Side } from '../types'

/** A column of panels beside the page; the mark under a tab says which one is here. */
export const Sidebar = view<{ side: Side }>('editor.components.sidebar/view', ({ side }, context) => {
  const { subscribe, dispatch, translate, system } = context
  const { tab: current, unpinned } = subscribe(side === 'left' ? 'left-sidebar' : 'right-sidebar')
  const tabs = Object.entries(system.registry('sidebarTabs'))
    .filter(([, tab]) => tab.side === side)
    .sort(([, a], [, b]) => a.order - b.order)
  const Panel = (tabs.find(([key]) => key === current) ?? tabs[0])?.[1].panel
  if (unpinned || !Panel) return null
  const pin = (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/sidebar-simple"
      tooltip={translate('sidebar.unpin', 'Unpin sidebar')}
      onClick={() =>
        dispatch([side === 'left' ? 'toggle-left-sidebar-pin' : 'toggle-right-sidebar-pin', { close: true }])
      }
    />
  )
  return (
    <aside
      className="tw:flex tw:w-(--sidebar) tw:shrink-0 tw:flex-col"
      aria-label={
        side === 'left' ? translate('sidebar.left', 'Left sidebar') : translate('sidebar.right', 'Right sidebar')
      }
    >
      <div className="tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:px-1.5">
        {side === 'left' && pin}
        <div role="tablist" className="tw:flex tw:h-full tw:flex-1 tw:justify-evenly">
          {tabs.map(([key, { label }]) => (
            <button
              key={key}
              type="button"
              role="tab"
              aria-selected={key === current}
              className={cn(
                'tw:relative tw:px-3 tw:font-medium tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground',
                key === current &&
                  'tw:text-foreground tw:after:absolute tw:after:inset-x-3 tw:after:bottom-0 tw:after:h-0.5 tw:after:bg-mark',
              )}
              onClick={() =>
                dispatch([side === 'left' ? 'show-left-sidebar-tab' : 'show-right-sidebar-tab', { tab: key }])
              }
            >
              {translate(`sidebar.${key}`, label)}
            </button>
          ))}
        </div>
        {side === 'right' && pin}
      </div>
      <div role="tabpanel" className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-3">
        <Panel />
      </div>
    </aside>
  )
})
