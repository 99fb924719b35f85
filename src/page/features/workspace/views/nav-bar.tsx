import { documentTopicKinds, useClickActions, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { SyncStatus } from '../../drafts'

const Crumbs = view('editor.components.nav-bar/crumbs', (_props, { subscribe, dispatch, translate }) => {
  const script = subscribe('current-script')
  if (!script) return null
  return (
    <nav
      className="tw:ml-2 tw:flex tw:min-w-0 tw:items-center tw:gap-2 tw:whitespace-nowrap tw:text-muted-foreground"
      aria-label={translate('nav-bar.breadcrumbs', 'Document breadcrumbs')}
    >
      {script.projectName && (
        <>
          <span className="tw:font-script">{script.projectName}</span>
          <span className="tw:text-faint-foreground">/</span>
        </>
      )}
      <button
        type="button"
        aria-current="page"
        className="tw:truncate tw:font-script tw:text-foreground"
        onClick={() => dispatch(['rename-script', { scriptId: script.id }])}
      >
        {script.title || translate('script.untitled', 'Untitled')}
      </button>
    </nav>
  )
})

/** The strip across the window, on the desk and in a document. */
export const NavBar = view('editor.components.nav-bar/view', (_props, { subscribe, dispatch, translate }) => {
  const { navigateOnClick } = useClickActions()
  const [kind] = subscribe('topic')
  const inDocument = documentTopicKinds.has(kind)
  const signedIn = subscribe('current-account') !== undefined
  if (!signedIn || !inDocument) return null
  return (
    <header className="tw:fixed tw:inset-x-0 tw:top-0 tw:z-10 tw:grid tw:h-(--top-bar) tw:grid-cols-[1fr_auto_1fr] tw:items-center tw:bg-container tw:px-2">
      <div className="tw:flex tw:min-w-0 tw:items-center tw:gap-0.5">
        <UiKitButton
          id="nav-bar-home-button"
          variant="quiet"
          size="sm"
          icon="phosphor/house"
          tooltip={translate('nav-bar.home', 'Go to Desk')}
          onClick={navigateOnClick(['desk', 'scripts'])}
        />
        <span className="tw:ml-2 tw:inline-flex">
          <SyncStatus />
        </span>
        <Crumbs />
      </div>
      <div />
      <div className="tw:flex tw:items-center tw:justify-end tw:gap-0.5">
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          tooltip={translate('nav-bar.collaborators', 'Manage Collaborators...')}
          onClick={() => dispatch(['open-share-dialog', {}])}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/export"
          tooltip={translate('nav-bar.export', 'Export...')}
          onClick={() => dispatch(['open-export-dialog', {}])}
        />
      </div>
    </header>
  )
})
