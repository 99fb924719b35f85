import { type Topic, view } from '#page/core'
import { cn, type IconId, TopicLink, UiIcon } from '#page/kit'
import { deskPath } from '../routes'
import type { DeskSection } from '../types'
import { AccountMenu } from './account-menu'

const Tab = view<{ section: DeskSection; icon: IconId; label: string }>(
  'desk/tab',
  ({ section, icon, label }, { subscribe }) => {
    const current = subscribe('desk-section') === section
    const target = section === 'dashboard' ? [] : [section]
    return (
      <TopicLink
        topic={['desk', ...target] as Topic}
        href={deskPath(...target)}
        aria-current={current ? 'page' : undefined}
        className={cn(
          'tw:relative tw:flex tw:flex-1 tw:flex-col tw:items-center tw:justify-center tw:gap-1 tw:text-xs tw:font-medium',
          current
            ? 'tw:text-primary-text tw:before:absolute tw:before:inset-x-4 tw:before:-top-px tw:before:h-0.5 tw:before:bg-mark'
            : 'tw:text-muted-foreground',
        )}
      >
        <UiIcon icon={icon} size={20} />
        {label}
      </TopicLink>
    )
  },
)

/** What stands in the sidebar where there is room for one. */
export const BottomBar = view('desk/bottom-bar', (_props, { translate }) => (
  <nav
    aria-label={translate('desk.sections', 'Desk')}
    className="tw:flex tw:h-14 tw:flex-none tw:border-t tw:border-border tw:bg-page"
  >
    <Tab section="dashboard" icon="phosphor/gauge" label={translate('desk.dashboard', 'Dashboard')} />
    <Tab section="documents" icon="phosphor/files" label={translate('desk.scripts', 'Scripts')} />
    <Tab section="starred" icon="phosphor/push-pin" label={translate('desk.pins', 'Pins')} />
    <Tab section="projects" icon="phosphor/folder" label={translate('desk.projects', 'Projects')} />
    <span className="tw:grid tw:flex-1 tw:place-items-center">
      <AccountMenu short />
    </span>
  </nav>
))
