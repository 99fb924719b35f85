/*
 * Draws the tabs that filter the script list of the current desk section. The chosen tab is read
 * from that section's list settings, and a click dispatches it back with the section, so the tabs
 * keep no state of their own.
 */
import { event, view } from '#page/core'
import { UiTabs } from '#page/kit'

/** Whose scripts the list shows; the archive stands apart at the end. */
export const FileTabs = view('desk/file-tabs', (_props, { subscribe, dispatch, translate }) => {
  const section = subscribe('desk-section')
  // The archive tab depends on both values: a kanban view or the starred section leaves `false` in
  // its place among the items.
  const { tab: current, view: look } = subscribe('list-settings', section)
  return (
    <UiTabs
      aria-label={translate('desk.filter-files', 'Filter files')}
      className="tw:-mx-3 tw:mt-3"
      value={current}
      items={[
        { value: 'all', label: translate('desk.all-files', 'All Files') },
        { value: 'my', label: translate('desk.my-files', 'My Files') },
        { value: 'others', label: translate('desk.shared-files', 'Shared With Me') },
        look !== 'kanban' &&
          section !== 'starred' && {
            value: 'archived',
            label: translate('desk.archived-files', 'Archived'),
            className: 'tw:ml-auto',
          },
      ]}
      onChange={(tab) => dispatch(event('set-desk-tab', { section, tab }))}
    />
  )
})
