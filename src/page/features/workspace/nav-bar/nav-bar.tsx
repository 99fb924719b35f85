import { type MouseEvent, Suspense } from 'react'
import { documentTopicKinds, event, view } from '#page/core'
import { cn, lazyPart, UiKitButton } from '#page/kit'
import { SyncStatus } from '../../drafts'
import { menuItems } from '../menu-items'
import { Parts, partsOf } from '../parts'
import { Breadcrumbs } from './breadcrumbs'
import { Collaborators } from './collaborators'
import { DocumentMenu } from './document-menu'
import { HomeButton } from './home-button'

const DeskTools = lazyPart(async () => (await import('./desk-tools')).DeskTools)

/** What features open from here, each by a picture. */
const Tools = view('workspace/tools', (_props, context) =>
  menuItems(context, 'navBarTools').map(
    (item) =>
      item && (
        <UiKitButton
          key={item.icon}
          variant="quiet"
          size="sm"
          icon={item.icon}
          tooltip={String(item.label)}
          pressed={item.checked}
          event={item.event}
        />
      ),
  ),
)

const DocumentBar = view('workspace/document-bar', (_props, { subscribe, translate, system }) => {
  const canEdit = subscribe('can-edit-topic?')
  // Only a script's record says which views it has.
  const isKnown = subscribe('current-script') !== undefined
  return (
    <>
      <div className="tw:flex tw:min-w-0 tw:items-center tw:gap-0.5 tw:pr-3">
        <HomeButton />
        <Parts place="nav-bar-start" />
        <span className="tw:ml-2 tw:inline-flex tw:shrink-0">
          <SyncStatus />
        </span>
        <Breadcrumbs />
      </div>
      <div className={cn('tw:flex tw:h-full', !isKnown && 'tw:invisible')}>
        <Parts place="view-tabs" />
      </div>
      <div className="tw:flex tw:items-center tw:justify-end tw:gap-0.5">
        <Parts place="nav-bar-end" />
        {canEdit && <Collaborators />}
        {canEdit && <DocumentMenu />}
        <Tools />
        {'open-settings' in system.registry('events') && (
          <UiKitButton
            id="nav-bar-settings-button"
            variant="quiet"
            size="sm"
            icon="phosphor/gear-six"
            tooltip={translate('nav-bar.settings', 'Settings')}
            event={event('open-settings', {})}
          />
        )}
      </div>
    </>
  )
})

/** Whoever presses something here goes on writing afterwards: the text keeps the keyboard. */
const keepKeyboard = (event: MouseEvent) => {
  if (!(event.target as Element).closest('input, textarea')) event.preventDefault()
}

/** Tabs stand in the middle as long as the names beside them have room; a schedule has none. */
const inTheMiddle = 'tw:grid-cols-[minmax(0,1fr)_auto_minmax(0,1fr)]'
const besideTools = 'tw:grid-cols-[minmax(0,1fr)_auto_auto]'

/** The strip across the window, on the desk and in a document. */
export const NavBar = view('workspace/nav-bar', (_props, { subscribe, system }) => {
  const [kind] = subscribe('topic')
  const onDesk = kind === 'desk' || kind === 'desk/project-folder'
  const inDocument = documentTopicKinds.has(kind)
  const [instead] = partsOf(system, subscribe, 'nav-bar')
  const Bar = instead?.[1].view ?? DocumentBar
  if (!instead && !(subscribe('current-account') && (onDesk || inDocument))) return null
  if (inDocument && !instead && subscribe('narrow-screen?')) return null
  const inFocus = inDocument && !instead && subscribe('focus-mode?')
  // Whoever loses the line has to see it.
  const waits = inFocus && subscribe('online?') && subscribe('keeps-work?')
  const hasMiddle = !inDocument || instead !== undefined || subscribe('document-kind') !== 'schedule'
  return (
    <header
      data-area
      {...(inDocument && { onMouseDown: keepKeyboard })}
      className={cn(
        'tw:fixed tw:inset-x-0 tw:top-0 tw:z-(--z-bar) tw:grid tw:h-(--top-bar) tw:items-center tw:bg-container tw:px-2',
        hasMiddle ? inTheMiddle : besideTools,
        inDocument && !instead && 'tw:max-[72rem]:grid-cols-[minmax(0,1fr)_auto_auto]',
        onDesk && 'tw:max-md:bg-page',
        instead && 'tw:bg-(--nav-bar-read-only)',
        inFocus && 'tw:shadow-tool',
        // Its lower edge lies along the upper one of the window, where the pointer finds it.
        waits && 'comes-when-needed tw:[--hides-by:calc(8px-100%)]',
      )}
    >
      {inDocument ? (
        <Bar />
      ) : (
        <>
          <div className="tw:flex tw:items-center tw:gap-0.5 tw:pl-8 tw:max-md:pl-0">
            <Parts place="nav-bar-start" />
          </div>
          <div />
          <div className="tw:flex tw:items-center tw:justify-end">
            <Suspense>
              <DeskTools />
            </Suspense>
          </div>
        </>
      )}
    </header>
  )
})
