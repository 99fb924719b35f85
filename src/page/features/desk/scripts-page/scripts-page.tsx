import { view } from '#page/core'
import { ArchivedBanner } from './archived-banner'
import { ScriptFilter } from './filter'
import { Scripts } from './scripts'
import { FileTabs } from './tabs'

/** All scripts, or the pinned ones, to search and to sort. */
export const ScriptsPage = view('desk/scripts-page', (_props, { subscribe, translate }) => {
  const pinned = subscribe('desk-section') === 'starred'
  const count =
    subscribe('desk-data') &&
    subscribe('desk-scripts').filter(({ archived, assignmentId }) => !archived && !assignmentId).length
  return (
    <>
      <h1 className="tw:text-xl tw:font-semibold tw:tracking-tight">
        {pinned ? translate('desk.pinned-scripts', 'Pinned scripts') : translate('desk.your-scripts', 'Your scripts')}
        {!pinned && count !== undefined && (
          <span className="tw:ml-2 tw:text-lg tw:font-normal tw:tracking-normal tw:text-faint-foreground">{count}</span>
        )}
      </h1>
      <ArchivedBanner />
      <FileTabs />
      <ScriptFilter />
      <Scripts />
    </>
  )
})
