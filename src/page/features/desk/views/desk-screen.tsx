import { Suspense } from 'react'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { BottomBar } from './bottom-bar'
import { DeskError } from './desk-error'
import { Sidebar } from './sidebar'

/** The home screen: what one can go to at the left, the chosen page beside it. */
export const DeskScreen = view('desk/desk-screen', (_props, { subscribe, system }) => {
  const narrow = subscribe('narrow-window?')
  const pages = system.registry('deskPages')
  const Page = pages[subscribe('desk-section')] ?? pages['dashboard']
  const failed = !subscribe('desk-data') && subscribe('fetch-state', 'desk')?.failed
  return (
    <div className="tw:flex tw:h-dvh tw:flex-col tw:pt-(--top-bar)">
      <div className={cn('tw:flex tw:min-h-0 tw:flex-1', !narrow && 'tw:pr-2 tw:pb-2')}>
        {!narrow && <Sidebar />}
        <main
          id="desk-area"
          className={cn(
            'tw:min-w-0 tw:flex-1 tw:overflow-y-auto tw:bg-page tw:pb-6 tw:shadow-page tw:outline-none',
            narrow ? 'tw:px-4 tw:pt-4' : 'tw:rounded-xl tw:px-12 tw:max-lg:px-6 tw:pt-8',
          )}
        >
          {failed ? <DeskError /> : <Suspense>{Page && <Page />}</Suspense>}
        </main>
      </div>
      {narrow && <BottomBar />}
    </div>
  )
})
