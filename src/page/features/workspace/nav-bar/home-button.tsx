import { documentTitle } from '#domain/document'
import { type ContextMenuItem, event, useClickActions, type ViewContext, view } from '#page/core'
import { contextMenuHandler, UiKitButton } from '#page/kit'

const mostRecent = 5

/** The scripts that were edited last, but for the open one. */
function recentScripts({ subscribe, translate }: ViewContext): ContextMenuItem[] {
  const open = subscribe('current-script-id')
  return subscribe('desk-scripts')
    .filter(({ id, archived }) => id !== open && !archived)
    .slice(0, mostRecent)
    .map((script) => ({
      label: documentTitle(script, { translate }),
      written: true,
      event: event('switch-topic', { topic: ['drafts', script.mainDraftId] }),
    }))
}

/** Back to the desk; with the right button, straight to another script. */
export const HomeButton = view('workspace/home-button', (_props, context) => {
  const { translate } = context
  const { navigateOnClick } = useClickActions()
  const items = recentScripts(context)
  return (
    <UiKitButton
      id="nav-bar-home-button"
      variant="quiet"
      size="sm"
      icon="phosphor/house"
      tooltip={translate('nav-bar.home', 'Go to Desk')}
      onClick={navigateOnClick(['desk', 'back'])}
      onContextMenu={items.length > 0 ? contextMenuHandler(context, items) : undefined}
    />
  )
})
