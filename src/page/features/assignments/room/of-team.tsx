import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import type { AccountTeam } from '#protocol'
import { AssignmentList } from './list'

const OfClassroom = view<{ team: AccountTeam }>('assignments/of-classroom', ({ team }, { subscribe, translate }) => {
  const { teamId, admin } = team
  const entries = subscribe('assignment-entries').filter(({ classroomId, closed }) => classroomId === teamId && !closed)
  if (entries.length === 0 && !admin) return null
  return (
    <section className="tw:pt-6">
      <header className="tw:flex tw:min-h-8 tw:items-center tw:justify-between tw:pb-2">
        <h2 className="tw:text-base tw:font-semibold">{translate('assignments.assignments', 'Assignments')}</h2>
        {admin && (
          <UiKitButton
            variant="outline"
            icon="phosphor/plus"
            label={translate('assignments.create', 'Create assignment')}
            event={event('open-create-assignment', { teamId })}
          />
        )}
      </header>
      <AssignmentList entries={entries} />
    </section>
  )
})

const WithoutClass = view('assignments/without-class', (_props, { subscribe, translate }) => {
  const entries = subscribe('assignments-without-class')
  if (entries.length === 0) return null
  return (
    <section className="tw:pt-4">
      {subscribe('working-teams').length > 0 && (
        <h2 className="tw:pb-2 tw:text-base tw:font-semibold">{translate('assignments.assignments', 'Assignments')}</h2>
      )}
      <AssignmentList entries={entries} ofAll />
    </section>
  )
})

/** The assignments of a class, on its page; without a team those that came from elsewhere. */
export const TeamAssignments = ({ team }: { team?: AccountTeam }) =>
  team ? team.classroom && <OfClassroom team={team} /> : <WithoutClass />
