/*
 * Shows one dialog in which an account manages its organizations and teams. `Administration` picks
 * the current place from the `team-admin` form, `Place` decides whether it is an organization or a
 * team and waits for its data, and `TeamPage` shows the tab chosen in the same form. Since place
 * and tab are kept in that form and not in component state, they can be set from outside these
 * components. `StartInField` moves the focus once a page has replaced the loading view.
 */
import { useLayoutEffect } from 'react'
import { event, type ParamsOf, view } from '#page/core'
import { DialogTitle, LoadingDots, ModalHost, UiDialogContent, UiKitButton, UiRetry, UiTabs, useLayer } from '#page/kit'
import { type Query, remoteQuery, type Team } from '#protocol'
import { teamAdminTitle } from '../titles'
import type { TeamTab } from '../types'
import { InfoTab } from './info'
import { MembersTab } from './members'
import { OrganizationPage } from './organization'
import { PlaceList } from './place-list'
import { TemplatesTab } from './templates'

/**
 * Ties the title inside `Administration` to the `aria-labelledby` of the modal around it; both
 * have to use the same id.
 */
const titleId = 'team-management-title'

const bodies = { members: MembersTab, info: InfoTab, templates: TemplatesTab }

const TeamPage = view<{ team: Team }>('teams/team-page', ({ team }, { subscribe, dispatch, translate }) => {
  const chosen = (subscribe('form-field', 'team-admin', 'tab') as TeamTab | undefined) ?? 'members'
  // Groups have no templates tab, yet the chosen tab is shared by all places. Going from a team on
  // `templates` to a group shows `members`; the stored choice is untouched, so the next ordinary
  // team opens on `templates` again.
  const tab = team.group && chosen === 'templates' ? 'members' : chosen
  const Body = bodies[tab]
  return (
    <>
      <UiTabs<TeamTab>
        aria-label={translate('teams.tabs', 'Team')}
        className="tw:shrink-0 tw:border-b tw:border-border tw:px-5 tw:max-md:px-1"
        value={tab}
        items={[
          { value: 'members', label: translate('teams.tab-members', 'Members') },
          { value: 'info', label: translate('teams.tab-info', 'Info') },
          !team.group && { value: 'templates', label: translate('teams.tab-templates', 'Templates') },
        ]}
        onChange={(value) =>
          dispatch(event('set-form-field', { form: 'team-admin', field: 'tab', value } as ParamsOf<'set-form-field'>))
        }
      />
      <Body team={team} />
    </>
  )
})

/**
 * The same query serves to look up the fetch state and to fetch again, so a retry asks for exactly
 * what failed. `force` is set because this query has been tried before.
 */
const Loading = view<{ query: Query }>('teams/loading', ({ query }, { subscribe, dispatch, translate }) =>
  subscribe('fetch-state', ...query)?.failed ? (
    <div className="tw:p-8">
      <UiRetry
        text={translate('teams.not-loaded', 'The team could not be loaded.')}
        onRetry={() => dispatch(event('remote-query-fetch', { ...remoteQuery(...query), force: true }))}
      />
    </div>
  ) : (
    <div className="tw:grid tw:flex-1 tw:place-items-center">
      <LoadingDots size={16} label={translate('teams.loading', 'Loading')} />
    </div>
  ),
)

/**
 * File inputs are passed over. The search is limited to `main`, which keeps it out of the header
 * and the list of places.
 */
const firstField = 'main :is(input:not([type=file]), textarea)'

/** Whoever has just come begins in the first field. Whoever chose a place in the list goes on from there. */
function StartInField() {
  const dialog = useLayer()
  // A layout effect runs when the page beside this component is already in the DOM, but before the
  // browser paints, so the focus is not seen to jump.
  useLayoutEffect(() => {
    const start = document.activeElement
    // Focus on the dialog itself or in its header means that nothing was picked yet. Focus in the
    // list of places matches neither and is left where it is.
    if (start === dialog || start?.closest('header')) dialog.querySelector<HTMLElement>(firstField)?.focus()
  }, [dialog])
  return null
}

const Place = view<{ id: string }>('teams/place', ({ id }, { subscribe }) => {
  // An id carries no kind, so membership among the administered organizations decides; whatever is
  // not found there is looked up as a team.
  if (subscribe('administered-organizations').some((organization) => organization.id === id)) {
    const organization = subscribe('organization-by-id', id)
    return organization ? (
      <>
        <OrganizationPage organization={organization} />
        <StartInField />
      </>
    ) : (
      <Loading query={['organizations', id]} />
    )
  }
  const team = subscribe('team-by-id', id)
  // The key makes React build a new page for each team, so no component state passes from one team
  // to the next.
  return team ? (
    <>
      <TeamPage key={id} team={team} />
      <StartInField />
    </>
  ) : (
    <Loading query={['teams', id]} />
  )
})

const Administration = view('teams/administration', (_props, { subscribe, translate }) => {
  const teams = subscribe('administered-teams')
  const organizations = subscribe('administered-organizations')
  const places = [...organizations, ...teams]
  const kept = subscribe('form-field', 'team-admin', 'place')
  // A kept id may be missing or no longer administered; then the first place is taken,
  // organizations before teams. With places [o1, t1] and a kept t9, o1 is shown.
  const place = places.find(({ id }) => id === kept) ?? places[0]
  // The list of places is left out when a single team is all there is. With no place at all, the
  // loading view stays until `administration` has a value, and only then is it said that there are
  // no teams.
  return (
    <UiDialogContent
      id="team-management-modal"
      className="tw:h-[95dvh] tw:w-[95vw] tw:max-w-none tw:phone:h-full tw:phone:w-full"
      header={null}
      bodyClassName="tw:flex tw:flex-col tw:overflow-hidden tw:p-0"
    >
      <header className="tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:justify-between tw:border-b tw:border-border tw:pr-3 tw:pl-6">
        <DialogTitle id={titleId}>{teamAdminTitle(translate, teams, organizations)}</DialogTitle>
        <UiKitButton
          variant="quiet"
          icon="phosphor/x"
          iconSize={18}
          tooltip={translate('dialog.close', 'Close')}
          event={event('close-team-admin')}
        />
      </header>
      <div className="tw:flex tw:min-h-0 tw:flex-1 tw:max-md:flex-col">
        {place && (organizations.length > 0 || teams.length > 1) && <PlaceList current={place.id} />}
        <main className="tw:@container tw:flex tw:min-h-0 tw:min-w-0 tw:flex-1 tw:flex-col">
          {place ? (
            <Place id={place.id} />
          ) : subscribe('administration') ? (
            <p className="tw:p-8 tw:text-muted-foreground">{translate('teams.none', 'No teams to manage')}</p>
          ) : (
            <Loading query={['account-teams']} />
          )}
        </main>
      </div>
    </UiDialogContent>
  )
})

/** Everything that an account administers, in one place. */
export const TeamManagementDialog = view('teams/team-management-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', 'team-admin', 'open') === true}
    closeEvent={event('close-team-admin')}
    aria-labelledby={titleId}
  >
    <Administration />
  </ModalHost>
))
