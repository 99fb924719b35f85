import { view } from '#page/core'
import { TopicLink } from '#page/kit'
import { deskPath } from '../routes'
import { NoScripts } from '../scripts-page/no-scripts'
import { ScriptRows } from '../scripts-page/rows'
import { DashboardCards } from './dashboard-cards'
import { UnsyncedChanges } from './unsynced-changes'

const mostScripts = 3

/** The desk's first page: what waits for the writer, and where the work was left. */
export const Dashboard = view('desk/dashboard', (_props, { subscribe, translate, system }) => {
  const { scripts, total } = subscribe('desk-script-list', 'dashboard', true)
  return (
    <>
      <h1 className="tw:text-xl tw:font-semibold tw:tracking-tight">{translate('desk.dashboard', 'Dashboard')}</h1>
      {Object.entries(system.registry('dashboardSections')).map(([name, { view: Section }]) => (
        <Section key={name} />
      ))}
      <UnsyncedChanges />
      {subscribe('desk-data')?.scriptIds && total === 0 ? (
        <NoScripts />
      ) : (
        <section className="tw:pt-6">
          <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
            {translate('desk.recent', 'Recently edited')}
          </h2>
          <ScriptRows scripts={scripts.slice(0, mostScripts)} />
          {total > mostScripts && (
            <TopicLink
              topic={['desk', 'documents']}
              href={deskPath('documents')}
              className="tw:leading-10 tw:text-faint-foreground tw:hover:text-foreground"
            >
              {translate('desk.show-all', 'Show all scripts (%1)', [total])}
            </TopicLink>
          )}
        </section>
      )}
      <DashboardCards />
    </>
  )
})
