/*
 * Shows how often pages were locked and offers the buttons that change it. Outside the main draft
 * there is only a note. In the main draft the number of locks decides the layout: a plain sentence
 * while there are none, otherwise a heading with one row for locked and one for unlocked pages.
 * The buttons only send events, and the counts come from the 'page-locks' subscription.
 */
import { event, view } from '#page/core'
import { SettingsRow, UiKitButton } from '#page/kit'

/** How many pages keep their numbers, and what can be done about it. */
export const LockedPages = view('locked-pages/locked-pages', (_props, { subscribe, translate }) => {
  const { times, locked, unlocked } = subscribe('page-locks')
  // A current draft that is not known counts as not being the main one, so the note shows then
  // too.
  if (!subscribe('current-draft')?.mainDraft)
    return (
      <p className="tw:text-muted-foreground tw:text-pretty">
        {translate(
          'locks.copy',
          "Page locking is managed in the main draft. Branch copies use the current page locks, but they can't be changed here.",
        )}
      </p>
    )
  // Used in both layouts below. With times 2 and unlocked 0 nothing is left to lock and the button
  // is disabled; with times 0 it stays enabled whatever the unlocked count says.
  const lock = (
    <UiKitButton
      variant="outline"
      size="sm"
      label={translate('locks.lock', 'Lock')}
      event={event('lock-pages', {})}
      disabled={times > 0 && unlocked === 0}
    />
  )
  if (times === 0)
    return (
      <div className="tw:flex tw:items-center tw:justify-between tw:gap-4">
        <p className="tw:text-pretty">
          {translate('locks.unlocked', 'Pages are unlocked.')}
          {(subscribe('draft-settings').page?.introPages ?? 0) > 0 &&
            ` ${translate('locks.intro-ends', 'Intro pages will be disabled when you lock pages.')}`}
        </p>
        {lock}
      </div>
    )
  const pages = (count: number) => <span className="tw:mr-4 tw:tabular-nums">{count}</span>
  return (
    <div className="tw:flex tw:flex-col tw:gap-3">
      <h3 className="tw:font-medium">
        {times === 1 ? translate('locks.once', 'Locked once') : translate('locks.times', 'Locked %1 times', [times])}
      </h3>
      <SettingsRow label={translate('locks.locked-pages', 'Locked Pages')}>
        {pages(locked)}
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('locks.unlock', 'Unlock all pages')}
          event={event('unlock-all-pages')}
        />
      </SettingsRow>
      <SettingsRow label={translate('locks.unlocked-pages', 'Unlocked Pages')}>
        {pages(unlocked)}
        {lock}
      </SettingsRow>
    </div>
  )
})
