import { type ComponentType, type ReactNode, Suspense } from 'react'
import { event, view } from '#page/core'
import { DocumentPage } from '#page/editor'
import { cn } from '#page/kit'
import { Parts, partsOf } from '../parts'
import { PhoneBottomBar } from './bottom-bar'
import { keyboardFlag } from './screen-keyboard'
import { documentView, lookView } from './state'
import { PhoneTopBar } from './top-bar'

/** A panel on the tabs; above it the script can still be seen, and a tap there leads back to it. */
const Drawer = view<{ panel: ComponentType; above?: ReactNode }>(
  'workspace/drawer',
  ({ panel: Panel, above }, context) => {
    const { subscribe, dispatch, translate } = context
    const close = () => dispatch(event('set-narrow-view', { view: documentView }))
    const isTyping = subscribe('ui-flag-open?', keyboardFlag) === true
    return (
      <div className="tw:absolute tw:inset-0 tw:z-(--z-bar) tw:flex tw:flex-col tw:bg-backdrop">
        <button
          type="button"
          aria-label={translate('narrow.close', 'Back to the text')}
          className={cn('tw:shrink-0', isTyping ? 'tw:h-0' : 'tw:h-1/5')}
          onClick={close}
        />
        <div className="tw:relative tw:min-h-0 tw:flex-1 tw:overflow-x-hidden tw:overflow-y-auto tw:rounded-t-xl tw:bg-page tw:pt-5 tw:shadow-dialog">
          <i className="tw:absolute tw:top-2 tw:left-1/2 tw:h-1 tw:w-9 tw:-translate-x-1/2 tw:rounded-full tw:bg-dark-ui-off" />
          {above}
          <Suspense>
            <Panel />
          </Suspense>
        </div>
      </div>
    )
  },
)

/** An older version can't be written in: what stands above it on a wide window lies under the thumb. */
const VersionBar = () => (
  <div className="tw:shrink-0 tw:border-t tw:border-border tw:has-[>:last-child:empty]:hidden tw:sm:flex">
    <div className="tw:min-w-0 tw:flex-1">
      <Parts place="above-sheet" />
    </div>
    <div className="tw:flex tw:min-h-12 tw:flex-wrap tw:items-center tw:justify-end tw:px-2">
      <Parts place="tool-row-end" />
    </div>
  </div>
)

/** What has the middle without being a text brings its own tools. */
const Instead = view<{ part: ComponentType }>('workspace/phone-instead', ({ part: Part }) => (
  <div className="tw:flex tw:h-full tw:flex-col">
    <div className="tw:no-scrollbar tw:flex tw:shrink-0 tw:items-center tw:gap-1 tw:overflow-x-auto tw:px-2">
      <Parts place="tool-row-start" />
      <div className="tw:flex-1" />
      <Parts place="tool-row-end" />
    </div>
    <main className="tw:min-h-0 tw:flex-1">
      <Suspense>
        <Part />
      </Suspense>
    </main>
  </div>
))

/** On a phone the sheet is the ground: it fills the screen between two bars, and panels lie on it. */
export const PhoneWorkspace = view('workspace/phone-workspace', (_props, { subscribe, system }) => {
  const shown = subscribe('narrow-view')
  const Panel = system.registry('sidebarTabs')[shown]?.panel
  const views = (
    <div className="tw:flex tw:h-11 tw:justify-center">
      <Parts place="view-tabs" />
    </div>
  )
  const Top = partsOf(system, subscribe, 'phone-top')[0]?.[1].view ?? PhoneTopBar
  const Bottom = partsOf(system, subscribe, 'phone-bottom')[0]?.[1].view ?? PhoneBottomBar
  // Most of the other views have no room here.
  const center = partsOf(system, subscribe, 'center').map(([, part]) => part)
  const Denied = subscribe('script-access-denied?') ? center.at(-1)?.view : undefined
  const instead = center.find(({ onPhone }) => onPhone)
  return (
    <div className="tw:flex tw:h-full tw:flex-col tw:bg-page tw:[&_.page]:mt-0! tw:[&_.page]:shadow-none!">
      <div className="tw:relative tw:flex tw:min-h-0 tw:flex-1 tw:flex-col tw:overflow-hidden">
        <Top />
        <div className="tw:relative tw:min-h-0 tw:flex-1">
          {Denied ? (
            <Suspense>
              <Denied />
            </Suspense>
          ) : instead ? (
            <Instead part={instead.view} />
          ) : (
            <DocumentPage readOnly={!subscribe('can-edit-topic?')} />
          )}
        </div>
        {Panel && <Drawer panel={Panel} above={shown === lookView && views} />}
      </div>
      {subscribe('topic')[0] !== 'drafts' && <VersionBar />}
      <Bottom />
    </div>
  )
})
