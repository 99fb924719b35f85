import { type ReactNode, Suspense } from 'react'
import { type AppEvent, event, view } from '#page/core'
import { type IconId, UiIcon, UiKitButton, UiPressable } from '#page/kit'
import { NewsCount } from '../../news'
import { TeamsEntry } from '../../teams'
import { AccountMenu } from './account-menu'
import { NavItem } from './nav-item'
import { NoticeCard } from './notice-card'
import { PinnedProjects } from './pinned-projects'
import { Quicklinks } from './quicklinks'

interface SecondaryProps {
  icon: IconId
  label: string
  event: AppEvent
  children?: ReactNode
}

/** What isn't a page of the desk. */
const Secondary = ({ icon, label, event, children }: SecondaryProps) => (
  <UiPressable
    className="tw:flex tw:h-8 tw:touch:h-11 tw:w-full tw:items-center tw:gap-2.5 tw:rounded-md tw:px-3 tw:font-medium tw:text-muted-foreground tw:hover:bg-light-ui-off tw:hover:text-foreground"
    event={event}
  >
    <UiIcon icon={icon} className="tw:text-icon" />
    {label}
    {children}
  </UiPressable>
)

export const Sidebar = view('desk/sidebar', (_props, { subscribe, translate }) => {
  const pinned = subscribe('desk-script-list', 'starred', true).total
  const { projectId = '' } = subscribe('desk-ui') ?? {}
  return (
    <aside className="tw:flex tw:w-(--desk-sidebar) tw:flex-none tw:flex-col tw:gap-5 tw:overflow-y-auto tw:px-3 tw:py-1">
      <AccountMenu />
      <nav aria-label={translate('desk.sections', 'Desk')}>
        <NavItem section="dashboard" icon="phosphor/gauge" label={translate('desk.dashboard', 'Dashboard')} />
        <NavItem
          section="documents"
          icon="phosphor/files"
          label={translate('desk.scripts', 'Scripts')}
          trailing={
            <UiKitButton
              icon="phosphor/plus"
              variant="quiet"
              size="sm"
              tooltip={translate('desk.new-script', 'New Script')}
              event={event('open-new-script-dialog')}
            />
          }
        />
        <NavItem
          section="projects"
          icon="phosphor/folder"
          label={translate('desk.projects', 'Projects')}
          current={subscribe('desk-section') === 'projects' && !subscribe('pinned-project-ids').has(projectId)}
          trailing={
            <UiKitButton
              icon="phosphor/plus"
              variant="quiet"
              size="sm"
              tooltip={translate('projects.new', 'New Project')}
              event={event('open-new-project')}
            />
          }
        />
        <PinnedProjects />
        <TeamsEntry
          render={(label, current) => (
            <NavItem section="teams" icon="phosphor/users-three" label={label} current={current} />
          )}
        />
        {pinned > 0 && (
          <NavItem
            section="starred"
            icon="phosphor/push-pin"
            label={translate('desk.pinned', 'Pinned')}
            count={pinned}
          />
        )}
      </nav>
      <div>
        <Secondary
          icon="phosphor/question"
          label={translate('desk.support', 'Support')}
          event={event('help/toggle', {})}
        />
        <Secondary
          icon="phosphor/gift"
          label={translate('news.title', "What's new?")}
          event={event('open-release-notes')}
        >
          <Suspense>
            <NewsCount />
          </Suspense>
        </Secondary>
      </div>
      <Quicklinks />
      <NoticeCard />
    </aside>
  )
})
