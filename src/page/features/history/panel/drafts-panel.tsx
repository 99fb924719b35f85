/*
 * Renders the history sidebar, which has two faces chosen by the fullHistory flag of the
 * 'drafts-panel' state: draft cards under a Current/All switch, or the full history of the open
 * draft under a header with a back button. Neither face keeps state of its own. The back button
 * and the tabs each dispatch 'change-drafts-panel' with just the field they alter, and the
 * subscription then renders the panel anew.
 */
import { event, view } from '#page/core'
import { UiIcon, UiKitButton, UiTabs } from '#page/kit'
import { DraftCard } from './draft-card'
import { FullHistory } from './full-history'

const HistoryHead = view('history/history-head', (_props, { subscribe, translate }) => {
  // Undefined while there is no current draft; the header then shows the branch icon and 'Branch
  // Copy', just as for a draft whose mainDraft is false.
  const isMain = subscribe('current-draft')?.mainDraft
  return (
    <header className="tw:grid tw:grid-cols-[28px_1fr] tw:items-center tw:gap-x-2 tw:pr-4 tw:pb-3 tw:pl-3">
      <UiKitButton
        id="drafts--history-back-btn"
        variant="quiet"
        size="sm"
        keepFocus
        icon="phosphor/arrow-left"
        tooltip={translate('history.back', 'Back')}
        event={event('change-drafts-panel', { fullHistory: false })}
        className="tw:row-span-2"
      />
      <p className="tw:flex tw:items-center tw:gap-1 tw:text-xs tw:font-medium tw:text-muted-foreground">
        <UiIcon icon={isMain ? 'phosphor/file-text' : 'phosphor/git-branch'} size={12} className="tw:text-icon" />
        {isMain ? translate('draft.main', 'Main Draft') : translate('draft.copy-kind', 'Branch Copy')}
      </p>
      <h2 className="tw:text-base tw:leading-6 tw:font-medium">{translate('history.full', 'Full history')}</h2>
    </header>
  )
})

/** All drafts of the script with their versions, or the whole history of the open one. */
export const DraftsPanel = view('history/drafts-panel', (_props, { subscribe, translate, dispatch }) => {
  // Without a stored choice allDrafts is false, so the tabs stand on 'current'.
  const { fullHistory, allDrafts = false } = subscribe('drafts-panel')
  // Returns before the card list, so 'script-draft-ids' is not read while the full history is
  // open.
  if (fullHistory)
    return (
      <div className="tw:pb-3">
        <HistoryHead />
        <FullHistory />
      </div>
    )
  return (
    <div className="tw:pb-3">
      <div className="tw:mb-2 tw:flex tw:h-7 tw:items-center tw:justify-between tw:pr-3 tw:pl-12">
        <h2 className="tw:text-xs tw:font-medium tw:text-muted-foreground">{translate('sidebar.drafts', 'Drafts')}</h2>
        <UiTabs
          aria-label={translate('drafts.which', 'Which drafts')}
          className="tw:h-7 tw:text-xs"
          value={allDrafts ? 'all' : 'current'}
          onChange={(which) => dispatch(event('change-drafts-panel', { allDrafts: which === 'all' }))}
          items={[
            { value: 'current', label: translate('drafts.current', 'Current') },
            { value: 'all', label: translate('drafts.all', 'All') },
          ]}
        />
      </div>
      {subscribe('script-draft-ids').map((draftId) => (
        <DraftCard key={draftId} draftId={draftId} />
      ))}
    </div>
  )
})
