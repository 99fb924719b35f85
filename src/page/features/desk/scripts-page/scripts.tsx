import { view } from '#page/core'
import { InTime, TopicLink, textLink, UiEmptyState } from '#page/kit'
import { deskPath } from '../routes'
import { ScriptCards } from './cards'
import { NoScripts } from './no-scripts'
import { ScriptRows } from './rows'
import { StatusKanban } from './status-kanban/status-kanban'

const NoPins = view('desk/no-pins', (_props, { translate }) => (
  <UiEmptyState
    className="tw:pt-24"
    title={translate('desk.no-pins', 'You currently have no scripts pinned. Pin them through the "..." menu.')}
    content={
      <TopicLink topic={['desk', 'documents']} href={deskPath('documents')} className={textLink}>
        {translate('desk.all-scripts', 'Show all scripts')}
      </TopicLink>
    }
  />
))

const looks = { list: ScriptRows, card: ScriptCards, kanban: StatusKanban }

/** A section's scripts, or what there is to do when it has none. */
export const Scripts = view('desk/scripts', (_props, { subscribe, translate }) => {
  const section = subscribe('desk-section')
  const { scripts, total, filteredOut } = subscribe('desk-script-list', section)
  const { view: look } = subscribe('list-settings', section)
  const Look = looks[look]
  if (!subscribe('desk-data')?.scriptIds) return <ScriptRows scripts={[]} />
  if (total === 0) return section === 'starred' ? <NoPins /> : <NoScripts />
  return (
    <>
      <InTime items={scripts}>{(drawn) => <Look scripts={drawn} />}</InTime>
      {filteredOut > 0 && (
        <p role="status" className="tw:py-3 tw:text-faint-foreground">
          {filteredOut === 1
            ? translate('desk.one-filtered-out', '1 script has been filtered out.')
            : translate('desk.filtered-out', '%1 scripts have been filtered out.', [filteredOut])}
        </p>
      )}
    </>
  )
})
