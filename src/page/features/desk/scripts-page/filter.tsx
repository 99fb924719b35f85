/*
 * Offers search, order and view for the list of the current desk section. The values shown are
 * read from that section's list settings, and each control answers with an event that names the
 * section, so documents and projects keep their choices apart. Which orders and views are on offer
 * depends on the section, the app, the open project and the width of the window.
 */
import { event, view } from '#page/core'
import { type IconId, UiKitButton, UiSearchField, UiSelect } from '#page/kit'
import type { ListSettings } from '../types'

/**
 * The fields besides value are spread onto the button, so each one must be a prop it takes.
 */
interface ViewButton {
  value: ListSettings['view']
  icon: IconId
  tooltip: string
  className?: string
}

/** Search, order and look of the list. */
export const ScriptFilter = view('desk/script-filter', (_props, context) => {
  const { subscribe, dispatch, translate, appId } = context
  const section = subscribe('desk-section')
  // A search that was never typed or was emptied is undefined in the settings; the field needs a
  // string. Emptying it below sends undefined again.
  const { search = '', sort, view: current } = subscribe('list-settings', section)
  const narrow = subscribe('narrow-window?')
  const showsFolders = subscribe('folder-panel-open?')
  const inProject = section === 'projects' && appId !== 'quorvel'
  const { projectId } = subscribe('desk-ui') ?? {}
  // Without an open project there is no record to ask for, and series is false.
  const series = projectId !== undefined && subscribe('project-record', projectId)?.kind === 'bible'
  // Only the label changes. Both stand for the sort 'episode', which goes by the episode number
  // and falls back on the subtitle.
  const episodes = series ? translate('desk.by-episode', 'episode order') : translate('desk.by-subtitle', 'subtitle')
  const orders: { value: ListSettings['sort']; label: string }[] = [
    ...(inProject ? [{ value: 'episode' as const, label: episodes }] : []),
    { value: 'last-updated', label: translate('desk.by-edit', 'last edited') },
    { value: 'title', label: translate('desk.by-title', 'title') },
  ]
  // A false entry is a view that isn't offered here. Cards need a window that isn't narrow, and
  // kanban belongs to projects, where it borrows the list icon turned by 90 degrees.
  const views: (false | ViewButton)[] = [
    { value: 'list', icon: 'phosphor/list', tooltip: translate('desk.list-view', 'List view') },
    !narrow && { value: 'card', icon: 'phosphor/squares-four', tooltip: translate('desk.card-view', 'Card view') },
    section === 'projects' && {
      value: 'kanban',
      icon: 'phosphor/list',
      tooltip: translate('desk.kanban-view', 'Kanban view'),
      className: 'tw:[&_svg]:rotate-90',
    },
  ]
  // A narrow window leaves one view in documents, and the group below is hidden, as there is
  // nothing to choose. In projects it leaves two, list and kanban.
  const offered = views.filter((each) => each !== false)
  // The folder button appears only in projects with one of them open. The sort's onChange passes
  // over an empty value, so the order can't be unset from here.
  return (
    <div className="tw:mt-4 tw:mb-3 tw:flex tw:items-center tw:gap-1 tw:phone:flex-wrap">
      {projectId !== undefined && section === 'projects' && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/tree-structure"
          tooltip={translate('folders.folders', 'Folders')}
          pressed={showsFolders}
          aria-expanded={showsFolders}
          aria-controls="project-folder-panel"
          event={event('toggle-project-folder-panel')}
        />
      )}
      <UiSearchField
        id="desk-script-filter-input"
        className="tw:w-70 tw:max-md:w-full tw:phone:grow tw:phone:basis-40"
        placeholder={translate('desk.search', 'Search scripts...')}
        value={search}
        onChange={(text) => dispatch(event('set-desk-search', { section, text: String(text) || undefined }))}
      />
      {!narrow && (
        <span className="tw:ml-auto tw:text-faint-foreground tw:whitespace-nowrap">
          {translate('desk.sort', 'Sort by')}
        </span>
      )}
      <UiSelect
        id={`desk-script-sort-${section}`}
        aria-label={translate('desk.sort', 'Sort by')}
        look="bare"
        size="sm"
        value={sort}
        options={orders}
        onChange={(order) => order && dispatch(event('set-desk-sort', { section, sort: order }))}
      />
      {offered.length > 1 && (
        <span role="group" aria-label={translate('desk.view', 'Script view')} className="tw:flex tw:phone:ml-auto">
          {offered.map(({ value, ...button }) => (
            <UiKitButton
              key={value}
              variant="quiet"
              size="sm"
              {...button}
              pressed={value === current}
              event={event('set-desk-view', { section, view: value })}
            />
          ))}
        </span>
      )}
    </div>
  )
})
