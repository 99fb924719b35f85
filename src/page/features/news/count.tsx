/*
 * Counts the release notes not yet seen and opens them unasked if the user has looked before and
 * hasn't hidden them.
 */
import { useEffect } from 'react'
import { event, setting, view } from '#page/core'
import { newFeedEntryCount } from '#page/kit'
import { itemsOf, releaseNotes } from './notes'

/** How much is new since one looked last. Whoever wants it gets it unasked after an update. */
export const NewsCount = view('news/count', (_props, { subscribe, dispatch, env, appId }) => {
  const account = subscribe('current-account')
  const lastLook = subscribe('user-setting', setting('releaseNotesLastSeen'))
  // Notes without an item for this app are left out, unless they are short.
  const entries = releaseNotes.filter((note) => note.isShort || itemsOf(note, appId).length > 0)
  const count = newFeedEntryCount({ entries, ids: new Set() }, env.platform, account && { ...account, lastLook }) ?? 0
  const isShown =
    count > 0 && lastLook !== undefined && subscribe('user-setting', setting('releaseNotesHidden')) !== true
  // Tied to the flag, so a changing count alone doesn't open the dialog again.
  useEffect(() => {
    if (isShown) dispatch(event('open-release-notes'))
  }, [isShown])
  return count > 0 && <span className="tw:ml-auto tw:font-normal tw:text-new">{count}</span>
})
