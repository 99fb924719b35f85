/*
 * Shows a team's numbers and, below them, the area for deleting the team. `TeamStats` reads the
 * fetched stats together with the state of their request, so it can tell loading, failed and
 * outdated numbers apart. `DangerArea` keeps its button disabled until the account has
 * authenticated again. Nothing is deleted here; the click only dispatches `delete-team` with the
 * team's id.
 */
import { event, view } from '#page/core'
import { cn, LoadingDots, UiIcon, UiKitButton } from '#page/kit'
import type { Team } from '#protocol'
import { useUnlocked } from './unlocked'

const TeamStats = view<{ team: Team }>('teams/stats', ({ team: { id, settings } }, { subscribe, translate }) => {
  const stats = subscribe('team-stats', id)
  // Without a fetch state both are undefined, which counts as neither loading nor failed.
  const { inFlight, failed } = subscribe('fetch-state', 'team-stats', id) ?? {}
  // A classroom changes only the words: its teachers are the `admins` of the stats and its
  // students the `members`. The labels also serve as React keys, so they have to differ from one
  // another.
  const lines: [label: string, count: number | undefined][] = [
    [
      settings.classroom ? translate('teams.stat-teachers', 'Teachers') : translate('teams.stat-admins', 'Admins'),
      stats?.admins,
    ],
    [
      settings.classroom ? translate('teams.stat-students', 'Students') : translate('teams.stat-members', 'Members'),
      stats?.members,
    ],
    [translate('teams.stat-onboarded', 'Onboarded'), stats?.onboarded],
    [translate('teams.stat-recent', 'Active recently'), stats?.recent],
  ]
  // The error replaces the numbers only if there are none. When a later fetch fails, the earlier
  // ones stay. Before the first answer each count is undefined and shown as 0, greyed while the
  // request is under way.
  return (
    <section className="tw:max-w-80">
      <h3 className="tw:flex tw:items-center tw:gap-2 tw:text-base tw:leading-6 tw:font-semibold">
        {translate('teams.stats', 'Stats')}
        {inFlight && <LoadingDots size={16} />}
      </h3>
      {!stats && failed ? (
        <p role="alert">{translate('teams.no-stats', 'Could not load stats')}</p>
      ) : (
        <dl className={cn(inFlight && 'tw:text-faint-foreground')}>
          {lines.map(([label, count = 0]) => (
            <div key={label} className="tw:flex tw:h-8 tw:items-center tw:justify-between">
              <dt className="tw:text-muted-foreground">{label}</dt>
              <dd className="tw:font-medium tw:tabular-nums">{count}</dd>
            </div>
          ))}
        </dl>
      )}
    </section>
  )
})

const DangerArea = view<{ team: Team }>('teams/danger-area', ({ team: { id: teamId } }, context) => {
  const { subscribe, translate } = context
  // While this is false, the button is disabled and a second row offers to unlock. That request
  // names no event to follow, so after unlocking the admin still has to press the delete button.
  const unlocked = useUnlocked(context)
  // The button's loading state follows the request `shut-down-team`, though its click sends the
  // event `delete-team`; the two names must not be mixed up when either changes.
  return (
    <section className="tw:grid tw:max-w-150 tw:grid-cols-[1fr_auto] tw:items-center tw:gap-x-4 tw:gap-y-4 tw:rounded-md tw:p-5 tw:inset-ring tw:inset-ring-destructive">
      <div>
        <p className="tw:text-xs tw:font-medium tw:text-destructive">{translate('teams.danger', 'Danger area')}</p>
        <h3 className="tw:text-base tw:leading-6 tw:font-semibold">{translate('teams.delete', 'Delete team')}</h3>
        <p className="tw:text-muted-foreground">
          {translate('teams.danger-text', 'Deleting this team affects its members and team-owned accounts.')}
        </p>
      </div>
      <UiKitButton
        variant="outline"
        label={translate('teams.delete-button', 'Delete Team')}
        disabled={!unlocked}
        loading={subscribe('request-state', 'shut-down-team')?.loading}
        event={event('delete-team', { teamId })}
      />
      {!unlocked && (
        <>
          <p className="tw:flex tw:items-center tw:gap-2">
            <UiIcon icon="phosphor/lock-simple" />
            {translate('teams.unlock-text', 'Unlock to enable Delete Team.')}
          </p>
          <UiKitButton
            variant="outline"
            fullWidth
            label={translate('teams.unlock', 'Unlock')}
            event={event('request-reauthentication', {})}
          />
        </>
      )}
    </section>
  )
})

/**
 * Scrolls on its own, because the body of the dialog around it hides what overflows.
 */
export const InfoTab = ({ team }: { team: Team }) => (
  <div className="tw:flex tw:flex-col tw:gap-8 tw:overflow-y-auto tw:px-8 tw:py-4 tw:max-md:px-4">
    <TeamStats team={team} />
    <DangerArea team={team} />
  </div>
)
