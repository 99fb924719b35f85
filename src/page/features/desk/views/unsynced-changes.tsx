import { useEffect } from 'react'
import { event, view } from '#page/core'
import { ScriptRows } from '../scripts-page/rows'

/** Scripts with work that lies on this machine alone. */
export const UnsyncedChanges = view('desk/unsynced-changes', (_props, { subscribe, dispatch, translate }) => {
  const draftIds = subscribe('desk-ui')?.unsyncedDraftIds ?? []
  const scripts = subscribe('desk-scripts').filter(
    (script) => !script.archived && script.draftIds.some((id) => draftIds.includes(id)),
  )
  useEffect(() => {
    const look = () => dispatch(event('look-for-unsynced-work'))
    look()
    // Another window may bring it to the server meanwhile. It says so where windows speak of that draft.
    window.addEventListener('focus', look)
    const channels = draftIds.map((id) => new BroadcastChannel(id))
    for (const channel of channels) channel.onmessage = look
    return () => {
      window.removeEventListener('focus', look)
      for (const channel of channels) channel.close()
    }
  }, [dispatch, draftIds.join()])
  if (scripts.length === 0) return null
  return (
    <section aria-labelledby="desk-unsynced" className="tw:pt-6">
      <h2 id="desk-unsynced" className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
        {translate('desk.unsynced', 'Unsynced changes')}
        <span className="tw:ml-3 tw:font-normal tw:text-muted-foreground">
          {translate('desk.unsynced-text', 'Please open documents to sync')}
        </span>
      </h2>
      <ScriptRows scripts={scripts} draftIds={draftIds} />
    </section>
  )
})
