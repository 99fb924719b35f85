/*
 * Builds the tabs that fit the open document and marks the one that 'workspace-view' names. Each
 * entry pairs the view it stands for with the event it sends, so the choice itself is made by the
 * event handlers and comes back through the subscription. Denied access turns an entry into false,
 * and the kind of document decides which entries are listed, in which order and under which label.
 */
import { event, view } from '#page/core'
import { UiTabs } from '#page/kit'
import type { WorkspaceView } from './types'

/** What the middle of the screen shows: the text, the board, the treatment. */
export const ViewTabs = view('outline/view-tabs', (_props, context) => {
  const { subscribe, translate } = context
  const prose = subscribe('prose-edition?')
  const bible = subscribe('series-bible?')
  // The series bible is asked first, so its label wins over that of prose.
  const board = !subscribe('beats-access-denied?') && {
    value: 'board' as const,
    id: 'top-bar--show-board-btn',
    label: bible
      ? translate('view.season', 'Season Overview')
      : prose
        ? translate('view.outline', 'Outline')
        : translate('view.beats', 'Beats'),
    event: event('show-view', { view: 'board' }),
  }
  const develop = {
    value: 'research' as const,
    id: 'top-bar--show-research-btn',
    label: translate('view.develop', 'Develop'),
    disabled: subscribe('topic')[0] !== 'drafts',
    event: event('show-view', { view: 'research' }),
  }
  // It has the same value and id as the script entry, so the two must not be listed together: a
  // bible lists this one, other documents the script.
  const titlePage = {
    value: 'script' as const,
    id: 'top-bar--show-script-btn',
    label: translate('view.title-page', 'Title Page'),
    event: event('open-settings', { page: 'title-page' }),
  }
  const script = !subscribe('script-access-denied?') && {
    value: 'script' as const,
    id: 'top-bar--show-script-btn',
    label: prose ? translate('view.write', 'Write') : translate('view.script', 'Script'),
    event: event('show-view', { view: 'script' }),
  }
  // Prose already calls its board "Outline", the label used here, so this entry is left out there.
  const treatment = !prose &&
    !subscribe('beats-access-denied?') && {
      value: 'treatment' as const,
      id: 'top-bar--show-treatment-btn',
      label: translate('view.outline', 'Outline'),
      disabled: subscribe('topic')[0] !== 'drafts',
      event: event('show-view', { view: 'treatment' }),
    }
  return (
    <UiTabs<WorkspaceView>
      aria-label={translate('view.tabs', 'Views of the document')}
      className="tw:h-full"
      value={subscribe('workspace-view')}
      items={bible ? [titlePage, board] : prose ? [develop, board, script] : [script, board, treatment]}
    />
  )
})
