import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** The palette for the pointer, in the bar across the window. */
export const SearchButton = view('commands/search-button', (_props, { subscribe, translate }) => {
  const onDesk = subscribe('topic')[0].startsWith('desk')
  const label = onDesk ? translate('nav-bar.commands', 'Search commands') : translate('nav-bar.search', 'Search')
  return (
    <UiKitButton
      id="nav-bar-search-button"
      variant="quiet"
      size="sm"
      icon="phosphor/magnifying-glass"
      tooltip={{ label, shortcut: subscribe('command-shortcut', 'palette') }}
      event={subscribe('search-open?') ? event('close-search', {}) : event('open-palette', {})}
    />
  )
})
