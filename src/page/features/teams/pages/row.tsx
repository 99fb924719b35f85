import type { ReactNode } from 'react'
import { type AppEvent, type Topic, view } from '#page/core'
import { type IconId, UiIcon, UiPressable } from '#page/kit'
import { PlaceLink } from './place-link'

interface RowProps {
  icon: IconId
  title: string
  /** Where it leads, or what pressing it does. */
  topic?: Topic
  event?: AppEvent
  mark?: ReactNode
  /** Columns between the dotted line and the menu. */
  facts?: ReactNode
  menu?: ReactNode
}

const whole =
  'tw:written tw:truncate tw:text-base tw:outline-none tw:after:absolute tw:after:inset-0 tw:after:rounded-lg tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring'

/** One line of a list on the desk: a dotted line leads from its title to its facts, which a small window has below it. */
export const Row = view<RowProps>('teams/row', ({ icon, title, topic, event, mark, facts, menu }) => (
  <li className="tw:relative tw:-mx-3 tw:flex tw:min-h-10.25 tw:items-center tw:gap-4 tw:rounded-lg tw:px-3 tw:transition-colors tw:hover:bg-light-ui-off">
    <UiIcon icon={icon} className="tw:text-icon" />
    <span className="tw:flex tw:min-w-0 tw:flex-1 tw:items-baseline tw:gap-x-4 tw:max-md:flex-col tw:max-md:items-stretch tw:max-md:py-2">
      <span className="tw:flex tw:min-w-0 tw:flex-1 tw:items-baseline tw:gap-3">
        {topic ? (
          <PlaceLink topic={topic} title={title} className={whole}>
            {title}
          </PlaceLink>
        ) : event ? (
          <UiPressable className={whole} event={event}>
            {title}
          </UiPressable>
        ) : (
          <span className="tw:written tw:truncate tw:text-base">{title}</span>
        )}
        {mark}
        <span className="tw:min-w-4 tw:flex-1 tw:border-b tw:border-dotted tw:border-dark-ui-off tw:max-md:hidden" />
      </span>
      {facts && <span className="tw:flex tw:shrink-0 tw:items-baseline tw:gap-4">{facts}</span>}
    </span>
    {menu && <span className="tw:relative">{menu}</span>}
  </li>
))
