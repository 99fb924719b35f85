import { useDeferredValue } from 'react'
import { view } from '#page/core'
import { TopicLink, textLink } from '#page/features/account'
import { UiEmptyState } from '#page/kit'
import type { Script } from '#protocol'
import { deskPath } from '../routes'
import type { ListSettings } from '../types'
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

/** As many as a window shows. */
const firstScreen = 30

/**
 * A long list never holds up a key press or the first look: what doesn't fit the window follows when there is time. It
 * begins to exist with its scripts, or its first look would be an empty one.
 */
const Listed = view<{ scripts: readonly Script[]; look: ListSettings['view'] }>('desk/listed', ({ scripts, look }) => {
  const drawn = useDeferredValue(scripts, scripts.slice(0, firstScreen))
  const Look = looks[look]
  return <Look scripts={drawn} />
})

/** A section's scripts, or what there is to do when it has none. */
export const Scripts = view('desk/scripts', (_props, { subscribe, translate }) => {
  const section = subscribe('desk-section')
  const { scripts, total, filteredOut } = subscribe('desk-script-list', section)
  const { view: look } = subscribe('list-settings', section)
  if (!subscribe('desk-data')?.scriptIds) return <ScriptRows scripts={[]} />
  if (total === 0) return section === 'starred' ? <NoPins /> : <NoScripts />
  return (
    <>
      <Listed scripts={scripts} look={look} />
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
