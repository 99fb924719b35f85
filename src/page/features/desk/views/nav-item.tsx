import type { ReactNode } from 'react'
import { type Topic, view } from '#page/core'
import { cn, type IconId, TopicLink, UiIcon } from '#page/kit'
import { deskPath } from '../routes'
import type { DeskSection } from '../types'

interface NavItemProps {
  section: DeskSection
  icon: IconId
  label: string
  count?: number
  /** Unless something below it is marked, it is where somebody is. */
  current?: boolean
  /** A button at the end of the row, beside the link. */
  trailing?: ReactNode
}

/** The way to one page of the desk. */
export const NavItem = view<NavItemProps>('desk/nav-item', (props, { subscribe }) => {
  const { section, icon, label, count, trailing } = props
  const current = props.current ?? subscribe('desk-section') === section
  const target = section === 'dashboard' ? [] : [section]
  return (
    <div className="tw:relative tw:flex tw:items-center">
      <TopicLink
        topic={['desk', ...target] as Topic}
        href={deskPath(...target)}
        aria-current={current ? 'page' : undefined}
        className={cn(
          'tw:flex tw:h-8 tw:touch:h-11 tw:flex-1 tw:items-center tw:gap-2.5 tw:rounded-md tw:px-3 tw:font-medium tw:transition-colors tw:hover:bg-light-ui-off tw:hover:text-foreground',
          current ? 'tw:bg-light-ui-off tw:text-foreground' : 'tw:text-muted-foreground',
        )}
      >
        <UiIcon icon={icon} className={current ? 'tw:text-primary-text' : 'tw:text-icon'} />
        <span className="tw:truncate">{label}</span>
        {count !== undefined && <span className="tw:ml-auto tw:font-normal tw:text-faint-foreground">{count}</span>}
      </TopicLink>
      {trailing && <span className="tw:absolute tw:right-2">{trailing}</span>}
    </div>
  )
})
