import { type Subscribe, view } from '#page/core'
import { ScriptFilter } from '../scripts-page/filter'
import { NoScripts } from '../scripts-page/no-scripts'
import { ScriptRows } from '../scripts-page/rows'
import { Scripts } from '../scripts-page/scripts'
import { FileTabs } from '../scripts-page/tabs'
import { DashboardCards } from './dashboard-cards'
import { UnsyncedChanges } from './unsynced-changes'

const mostRecent = 3

const isAwaited = (subscribe: Subscribe): boolean => {
  const { invitationIds = [], reviewIds = [] } = subscribe('desk-data') ?? {}
  return invitationIds.length + reviewIds.length + subscribe('waiting-assignments').length > 0
}

/** The desk's first page: what waits for the writer, where the work was left, and all that there is. */
export const Dashboard = view('desk/dashboard', (_props, { subscribe, translate, system }) => {
  const recent = subscribe('desk-script-list', 'dashboard', true).scripts.slice(0, mostRecent)
  const { total } = subscribe('desk-script-list', 'dashboard')
  const isSearched = Boolean(subscribe('list-settings', 'dashboard').search?.trim())
  return (
    <>
      <h1 className="tw:text-xl tw:font-semibold tw:tracking-tight">{translate('desk.dashboard', 'Dashboard')}</h1>
      {Object.entries(system.registry('dashboardSections')).map(([name, { view: Section }]) => (
        <Section key={name} />
      ))}
      {!isSearched && (
        <>
          <UnsyncedChanges />
          {subscribe('desk-data')?.scriptIds && recent.length === 0 ? (
            <NoScripts quiet={isAwaited(subscribe)} />
          ) : (
            <section className="tw:pt-6">
              <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
                {translate('desk.recent', 'Recently edited')}
              </h2>
              <ScriptRows scripts={recent} />
            </section>
          )}
          <DashboardCards />
        </>
      )}
      {/* Whoever has no others than those sees each of them once. */}
      {(isSearched || total > recent.length) && (
        <section aria-label={translate('desk.your-scripts', 'Your scripts')} className="tw:pt-6">
          <FileTabs />
          <ScriptFilter />
          <Scripts />
        </section>
      )}
    </>
  )
})
