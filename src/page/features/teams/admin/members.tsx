/*
 * Shows the members of one team beside the controls for adding people and for seeing how many
 * seats are used. MembersTab puts the members in order, narrows them by the search text and hands
 * what is left to a windowed list that draws one MemberRow per person. The search text lives in
 * the shared 'team-admin' form state, so typing dispatches an event and the new value returns
 * through the subscription. Adding and re-inviting are events as well, and their controls are
 * disabled while the team's request is loading.
 */
import { type KeyboardEvent, useMemo } from 'react'
import { event, type ParamsOf, view } from '#page/core'
import { cn, oneTabStop, UiKitButton, UiSearchField, WindowedList } from '#page/kit'
import type { Team } from '#protocol'
import { EmailArea } from './email-area'
import { MemberRow } from './member-row'

type Member = Team['members'][number]

/** A list that one sees at a glance needs no search. */
const fewMembers = 20

/**
 * Only a missing name gives way to the email; an empty string would be kept as it is.
 */
const labelOf = ({ name, email }: Member) => name ?? email

/** Those who administer the team first, each by name. */
const inOrder = (members: readonly Member[]): Member[] => {
  // One collator serves the whole sort. Without a locale argument it follows the default of the
  // runtime, so accented names may fall differently for different users.
  const { compare } = new Intl.Collator()
  // With a plain member as a and an admin as b the difference is 1 - 0 = 1, so b moves ahead; two
  // of the same kind give 0 and the name decides. The sort works on a copy, which leaves the
  // readonly array from the state untouched.
  return members.toSorted((a, b) => Number(b.admin) - Number(a.admin) || compare(labelOf(a), labelOf(b)))
}

const Seats = view<{ team: Team }>('teams/seats', ({ team: { members, settings } }, { translate }) => {
  const { classroom, seatLimit } = settings
  // The test is for undefined and not for a falsy value, so a limit of 0 is still shown.
  if (seatLimit === undefined) return null
  // Admins don't count: 12 members with 2 admins among them use 10 seats.
  const used = members.filter(({ admin }) => !admin).length
  // The full case has to be tested first, because a full team passes the 90 percent test too. With
  // a limit of 20, the warning colour starts at 18 and the destructive one at 20.
  const color =
    used >= seatLimit ? 'tw:text-destructive' : used >= 0.9 * seatLimit ? 'tw:text-warn' : 'tw:text-foreground'
  const seats = `${used}/${seatLimit}`
  return (
    <b className={cn('tw:font-medium tw:tabular-nums', color)}>
      {classroom
        ? translate('teams.students', 'Students: %1', [seats])
        : translate('teams.seats', 'Seats: %1', [seats])}
    </b>
  )
})

const AddMembers = view<{ team: Team }>('teams/add-members', ({ team }, { subscribe, translate }) => {
  const { id: teamId, members, settings } = team
  // One flag covers re-inviting and both ways of adding, so none of them can be started here while
  // a request under this team's key is loading.
  const busy = subscribe('team-busy?', teamId)
  return (
    <div className="tw:flex tw:shrink-0 tw:flex-col tw:gap-3 tw:@3xl:w-81">
      <div className="tw:flex tw:min-h-7 tw:items-center tw:justify-between tw:gap-2">
        <Seats team={team} />
        {members.some(({ onboarded }) => !onboarded) && (
          <UiKitButton
            variant="outline"
            size="sm"
            className="tw:ml-auto"
            label={translate('teams.reinvite', 'Re-invite everyone')}
            disabled={busy}
            event={event('reinvite-team', { teamId })}
          />
        )}
      </div>
      <EmailArea
        id={teamId}
        elementId="team-member-email"
        disabled={busy}
        submit={{
          label: settings.classroom
            ? translate('teams.add-students', 'Add students')
            : translate('teams.add-members', 'Add members'),
          event: event('add-members', { teamId }),
        }}
        other={
          settings.classroom && {
            label: translate('teams.add-teachers', 'Add teachers'),
            event: event('add-members', { teamId, teachers: true }),
          }
        }
      />
    </div>
  )
})

/** Up and down lead from row to row; Enter opens what can be done there. */
const rowKeys = {
  onFocus: oneTabStop.onFocus,
  // Before the buttons hear it: they would open their menus.
  onKeyDownCapture: (press: KeyboardEvent<HTMLElement>) => {
    // React passes events up through the component tree, even from a portal that sits elsewhere in
    // the DOM. A key pressed in such a place, an open menu for instance, is left alone here.
    if (!press.currentTarget.contains(press.target as Node)) return
    oneTabStop.onKeyDown(press)
    // A prevented default shows that the row navigation has taken the key. Stopping it in the
    // capture phase keeps it from the focused button, while other keys go through as usual.
    if (press.defaultPrevented) press.stopPropagation()
  },
}

export const MembersTab = view<{ team: Team }>('teams/members-tab', ({ team }, { subscribe, dispatch, translate }) => {
  // 'show-administered' sets this field to undefined, so a search doesn't follow the user to the
  // next team.
  const search = (subscribe('form-field', 'team-admin', 'search') as string | undefined) ?? ''
  // Sorting depends on the identity of the array, so typing a search doesn't sort again.
  const sorted = useMemo(() => inOrder(team.members), [team.members])
  const wanted = search.trim().toLowerCase()
  // The search is trimmed and lowercased before it is compared: ' ANN ' becomes 'ann' and finds
  // Joanna. The default for name keeps the word "undefined" out of the searched text, and
  // filtering preserves the order.
  const shown = wanted
    ? sorted.filter(({ name = '', email }) => `${name} ${email}`.toLowerCase().includes(wanted))
    : sorted
  // Nobody gives assignments to a class then, not even whoever made it.
  const isWithoutTeacher = team.settings.classroom === true && !wanted && !team.members.some(({ admin }) => admin)
  // The search field also stays for a short list as long as it holds text; otherwise a search
  // could no longer be cleared once the team shrank to 20 members or fewer. In a class without a
  // teacher the hint replaces the message about an empty list.
  return (
    <div className="tw:flex tw:min-h-0 tw:flex-1 tw:flex-col tw:gap-4 tw:px-8 tw:py-4 tw:max-md:px-4 tw:@3xl:flex-row-reverse tw:@3xl:gap-8">
      <AddMembers team={team} />
      <div className="tw:flex tw:min-h-60 tw:min-w-0 tw:flex-1 tw:flex-col tw:gap-2">
        {(sorted.length > fewMembers || search) && (
          <UiSearchField
            id="team-member-search"
            className="tw:max-w-80"
            placeholder={translate('teams.search', 'Search members...')}
            value={search}
            onChange={(text) =>
              dispatch(
                event('set-form-field', {
                  form: 'team-admin',
                  field: 'search',
                  value: String(text),
                } as ParamsOf<'set-form-field'>),
              )
            }
          />
        )}
        {isWithoutTeacher && (
          <p className="tw:py-2">
            {translate(
              'teams.no-teacher',
              'Nobody teaches here yet. Enter the address of a teacher, your own if it is you, and choose “Add teachers”.',
            )}
          </p>
        )}
        {shown.length === 0 && !isWithoutTeacher ? (
          <p className="tw:py-2 tw:text-muted-foreground">
            {search
              ? translate('teams.none-found', 'Nobody is called that here')
              : translate('teams.no-members', 'No members added yet')}
          </p>
        ) : (
          <div className="tw:-mx-2 tw:min-h-0 tw:flex-1" {...rowKeys}>
            <WindowedList
              items={shown}
              itemKey={(_index, { email }) => email}
              renderItem={(_index, member) => <MemberRow team={team} member={member} />}
            />
          </div>
        )}
      </div>
    </div>
  )
})
