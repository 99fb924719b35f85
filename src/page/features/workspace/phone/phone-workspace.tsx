import { Suspense } from 'react'
import { view } from '#page/core'
import { DocumentPage } from '#page/editor'
import { partsOf } from '../parts'
import { PhoneBottomBar } from './bottom-bar'
import { PhoneTopBar } from './top-bar'

/** On a phone the sheet is the ground: it fills the screen between two bars, and panels take its place. */
export const PhoneWorkspace = view('editor.components.narrow/workspace', (_props, { subscribe, system }) => {
  const Panel = system.registry('sidebarTabs')[subscribe('narrow-view')]?.panel
  const Top = partsOf(system, subscribe, 'phone-top')[0]?.[1].view ?? PhoneTopBar
  const Bottom = partsOf(system, subscribe, 'phone-bottom')[0]?.[1].view ?? PhoneBottomBar
  return (
    <div className="tw:flex tw:h-full tw:flex-col tw:bg-page tw:[&_.page]:mt-0! tw:[&_.page]:shadow-none!">
      <Top />
      <div className="tw:relative tw:min-h-0 tw:flex-1">
        <DocumentPage readOnly={!subscribe('can-edit-topic?')} />
        {Panel && (
          <div className="tw:absolute tw:inset-0 tw:overflow-y-auto tw:bg-page tw:pt-3">
            <Suspense>
              <Panel />
            </Suspense>
          </div>
        )}
      </div>
      <Bottom />
    </div>
  )
})
