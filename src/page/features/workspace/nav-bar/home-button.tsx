import { event, useClickActions, view } from '#page/core'
import { lazyPart, UiDropdown, UiKitButton } from '#page/kit'

const RecentDrafts = lazyPart(async () => (await import('./recent-drafts')).RecentDrafts)

const menuOpen = 'nav-bar-home-menu'

/** Back to the desk, or by the arrow beside it straight to another script. */
export const HomeButton = view('workspace/home-button', (_props, { dispatch, translate }) => {
  const { navigateOnClick } = useClickActions()
  return (
    <span className="tw:flex tw:items-center">
      <UiKitButton
        id="nav-bar-home-button"
        variant="quiet"
        size="sm"
        icon="phosphor/house"
        tooltip={translate('nav-bar.home', 'Go to Desk')}
        onClick={navigateOnClick(['desk', 'back'])}
        onContextMenu={(mouseEvent) => {
          mouseEvent.preventDefault()
          dispatch(event('open-ui-flag', { key: menuOpen }))
        }}
      />
      <UiDropdown
        flagKey={menuOpen}
        icon="phosphor/caret-down"
        iconSize={12}
        tooltip={translate('nav-bar.recent', 'Recently edited')}
        className="tw:w-4 tw:min-w-0 tw:px-0"
        contentClassName="tw:w-64"
        finalFocus={false}
        closeEvent={event('return-to-text')}
        content={<RecentDrafts />}
      />
    </span>
  )
})
