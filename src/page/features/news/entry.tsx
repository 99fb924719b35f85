/*
 * Draws the menu entry that opens the release notes, with the number of unseen ones beside it. It
 * also opens them by itself under the same count, unless they are hidden or were never looked at.
 */
import { useEffect } from 'react'
import { event, view } from '#page/core'
import { newFeedEntryCount, UiIcon, UiPressable } from '#page/kit'
import { itemsOf, releaseNotes } from './notes'

/** The way to what is new, with how much of it one hasn't seen. Whoever wants it gets it unasked after an update. */
export const NewsEntry = view('news/entry', (_props, { subscribe, dispatch, translate, env, appId }) => {
  const account = subscribe('current-account')
  const lastLook = subscribe('user-setting', ['releaseNotesLastSeen']) as number | undefined
  const entries = releaseNotes.filter((note) => note.isShort || itemsOf(note, appId).length > 0)
  // Without an account the empty value is passed on as it is, not an object with just the last
  // look in it. A missing count becomes 0.
  const count = newFeedEntryCount({ entries, ids: new Set() }, env.platform, account && { ...account, lastLook }) ?? 0
  const isShown = count > 0 && lastLook !== undefined && subscribe('user-setting', ['releaseNotesHidden']) !== true
  // Runs when the flag turns, so further renders with it still true open nothing.
  useEffect(() => {
    if (isShown) dispatch(event('open-release-notes'))
  }, [isShown])
  return (
    <UiPressable
      className="tw:flex tw:h-8 tw:w-full tw:items-center tw:gap-2.5 tw:rounded-md tw:px-3 tw:font-medium tw:text-muted-foreground tw:hover:bg-light-ui-off tw:hover:text-foreground"
      event={event('open-release-notes')}
    >
      <UiIcon icon="phosphor/gift" className="tw:text-icon" />
      <span>{translate('news.title', "What's new?")}</span>
      {count > 0 && <span className="tw:ml-auto tw:font-normal tw:text-new">{count}</span>}
    </UiPressable>
  )
})
