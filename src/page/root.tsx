import { type ComponentType, type RefObject, Suspense, useEffect, useLayoutEffect, useRef, useState } from 'react'
import {
  event,
  type System,
  screenComes,
  screenStands,
  ViewContextProvider,
  ViewErrorBoundary,
  view,
  viewContextOf,
} from '#page/core'
import { ErrorScreen } from './error-screen'
import { UpgradeScreen } from './upgrade-screen'

const Screen = view('page/screen', (_props, { subscribe, system }) => {
  const [kind] = subscribe('topic')
  const View = system.registry('screens')[kind]
  const isThere = ['done', undefined].includes(subscribe('document-loading'))
  useEffect(() => {
    if (isThere) screenStands()
    else screenComes()
  }, [isThere])
  // An address may lead to a wing, which is on its way.
  if (!View) return null
  return (
    <Suspense>
      <View />
    </Suspense>
  )
})

const mostFailures = 2
const pause = 1000

interface RecoveryProps {
  name: string
  failures: RefObject<number>
  retry: () => void
}

/** Takes away what an overlay may have failed at, says so, and lets it begin again; but not for ever. */
const Recovery = view<RecoveryProps>('page/recovery', ({ name, failures, retry }, { dispatch, translate, system }) => {
  const [isHopeless] = useState(failures.current >= mostFailures)
  useEffect(() => {
    if (isHopeless) return
    const failure = ++failures.current
    const toasts = name === 'toasts' ? Object.keys(system.db.ui.toasts ?? {}) : []
    for (const id of toasts) dispatch(event('dismiss-toast', { id }))
    dispatch(event('close-modal'))
    const text = translate('error.overlay', 'Something could not be shown. Your work is not affected.')
    if (failure === 1) dispatch(event('add-toast', { kind: 'error', text, duration: 5000 }))
    setTimeout(retry, pause)
    // Whatever stands for a while has recovered.
    setTimeout(() => {
      if (failures.current === failure) failures.current = 0
    }, 5 * pause)
  }, [])
  return isHopeless ? <ErrorScreen retry={retry} /> : null
})

/** What lies over the screen may fail without taking the screen with it. */
function Overlay({ name, view: View }: { name: string; view: ComponentType }) {
  const failures = useRef(0)
  return (
    <ViewErrorBoundary fallback={(retry) => <Recovery name={name} failures={failures} retry={retry} />}>
      <Suspense>
        <View />
      </Suspense>
    </ViewErrorBoundary>
  )
}

/** Everything that a window shows. */
const RootView = view('page/root-view', (_props, { subscribe, dispatch, system, appId }) => {
  const dark = subscribe('dark-mode?')
  useLayoutEffect(() => {
    document.documentElement.dataset.edition = appId
    document.body.classList.toggle('dark-mode', dark)
    document.body.classList.toggle('tw:dark', dark)
    dispatch(event('theme-shown', { theme: dark ? 'night' : 'day' }))
  }, [dark, appId])
  const overlays = (table: 'bars' | 'overlays') =>
    Object.entries(system.registry(table)).map(([name, overlay]) => <Overlay key={name} name={name} view={overlay} />)
  return (
    <>
      {overlays('bars')}
      <ViewErrorBoundary fallback={(retry) => <ErrorScreen retry={retry} />}>
        {subscribe('fatal-error') ? <ErrorScreen /> : <Screen />}
        <UpgradeScreen />
      </ViewErrorBoundary>
      {overlays('overlays')}
    </>
  )
})

export const Root = ({ system }: { system: System }) => (
  <ViewContextProvider value={viewContextOf(system)}>
    <ViewErrorBoundary fallback={(retry) => <ErrorScreen retry={retry} />}>
      <RootView />
    </ViewErrorBoundary>
  </ViewContextProvider>
)
