/*
 * Draws the navigation between the organizations and teams that the user administers. Teams are
 * sorted once and then divided among the organizations, with the remainder listed at the end.
 * Choosing an entry dispatches 'show-administered', and the new choice comes back as the current
 * prop, which marks the entry and scrolls it into view.
 */
import { useEffect, useRef } from 'react'
import { event, view } from '#page/core'
import { cn, type IconId, stepThrough, UiIcon, UiPressable } from '#page/kit'
import type { AdministeredTeam } from '#protocol'
import { inOrder } from '../titles'

interface PlaceProps {
  /**
   * May belong to an organization or a team; both go into the same event.
   */
  id: string
  name: string
  icon: IconId
  current: boolean
  organization?: boolean
}

/**
 * When the entry isn't current, aria-current has to be undefined and not false: React writes false
 * out as the text "false", and the selector that PlaceList scrolls by would then match the first
 * entry instead of the current one.
 */
const Place = ({ id, name, icon, current, organization }: PlaceProps) => (
  <UiPressable
    title={name}
    aria-current={current || undefined}
    event={event('show-administered', { id })}
    className={cn(
      'tw:relative tw:flex tw:h-7 tw:w-full tw:shrink-0 tw:items-center tw:gap-3 tw:pr-4 tw:pl-6 tw:text-left tw:text-muted-foreground tw:hover:text-foreground tw:max-md:w-auto tw:max-md:px-3',
      'tw:aria-current:text-foreground tw:aria-current:after:absolute tw:aria-current:after:inset-y-0.5 tw:aria-current:after:right-0 tw:aria-current:after:w-0.75 tw:aria-current:after:bg-mark tw:max-md:aria-current:after:inset-x-3 tw:max-md:aria-current:after:top-auto tw:max-md:aria-current:after:h-0.5 tw:max-md:aria-current:after:w-auto',
      organization && 'tw:font-medium tw:text-foreground',
    )}
  >
    <UiIcon icon={icon} className="tw:text-icon" />
    <span className={cn('tw:truncate', !organization && 'tw:written tw:text-sm')}>{name}</span>
  </UiPressable>
)

/**
 * A group is recognized first, so a team with both flags gets the group icon.
 */
const iconOf = ({ group, classroom }: AdministeredTeam): IconId =>
  group ? 'phosphor/users-three' : classroom ? 'phosphor/chalkboard-teacher' : 'phosphor/users'

/** Organizations with their teams, then the teams that stand alone. */
export const PlaceList = view<{ current: string }>('teams/place-list', ({ current }, { subscribe, translate }) => {
  const organizations = subscribe('administered-organizations')
  // Sorting before the division is enough, since filtering keeps the order within each section.
  const teams = inOrder(subscribe('administered-teams'))
  const known = new Set(organizations.map(({ id }) => id))
  const rows = (shown: readonly AdministeredTeam[]) =>
    shown.map((team) => (
      <Place key={team.id} id={team.id} name={team.name} icon={iconOf(team)} current={team.id === current} />
    ))
  const list = useRef<HTMLElement>(null)
  // In a small window they stand in one row, of which only the first are seen. The dialog has to be open for it.
  useEffect(() => {
    // The entry is found by its aria-current attribute, so no ref per row is needed. With
    // 'nearest' the list doesn't move vertically if the entry is already visible.
    const frame = requestAnimationFrame(() =>
      list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'center' }),
    )
    // If the place changes again or the list goes away before the frame comes, the outdated scroll
    // is dropped.
    return () => cancelAnimationFrame(frame)
  }, [current])
  // A team counts as standalone if it has no organization, but also if its organization isn't
  // among those listed. With only 'o1' listed, a team of 'o2' lands here instead of vanishing from
  // the navigation.
  const standalone = teams.filter(({ organizationId }) => !known.has(organizationId ?? ''))
  return (
    <nav
      ref={list}
      aria-label={translate('teams.list', 'Teams')}
      onKeyDown={stepThrough('button', ['ArrowUp', 'ArrowDown'])}
      className="tw:flex tw:shrink-0 tw:flex-col tw:bg-light-ui-off/50 tw:py-3 tw:max-md:flex-row tw:max-md:overflow-x-auto tw:max-md:border-b tw:max-md:border-border tw:max-md:py-1 tw:md:w-60 tw:md:overflow-y-auto"
    >
      {organizations.map(({ id, name }) => (
        <section key={id} className="tw:max-md:flex tw:md:mb-3">
          <Place id={id} name={name} icon="phosphor/buildings" current={id === current} organization />
          {rows(teams.filter(({ organizationId }) => organizationId === id))}
        </section>
      ))}
      {organizations.length > 0 && standalone.length > 0 && (
        <h3 className="tw:h-7 tw:pl-13 tw:text-xs tw:leading-7 tw:font-medium tw:text-faint-foreground tw:max-md:hidden">
          {translate('teams.standalone', 'Standalone')}
        </h3>
      )}
      {rows(standalone)}
    </nav>
  )
})
