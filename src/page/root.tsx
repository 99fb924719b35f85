import { useLayoutEffect } from 'react'
import { type System, ViewContextProvider, ViewErrorBoundary, view, viewContextOf } from '#page/core'
import { ErrorScreen } from './error-screen'

const Screen = view('editor.root/screen', (_props, { subscribe, system }) => {
  const [kind] = subscribe('topic')
  const View = system.registry('screens')[kind]
  if (!View) throw new Error(`No matching clause: ${kind}`)
  return <View />
})

/** Everything that a window shows. */
const RootView = view('editor.root/view', (_props, { subscribe, system, appId }) => {
  const dark = subscribe('dark-mode?')
  useLayoutEffect(() => {
    document.documentElement.dataset.edition = appId
    document.body.classList.toggle('dark-mode', dark)
    document.body.classList.toggle('tw:dark', dark)
  }, [dark, appId])
  return (
    <>
      {subscribe('fatal-error') ? <ErrorScreen /> : <Screen />}
      {Object.entries(system.registry('overlays')).map(([name, Overlay]) => (
        <Overlay key={name} />
      ))}
    </>
  )
})

export const Root = ({ system }: { system: System }) => (
  <ViewContextProvider value={viewContextOf(system)}>
    <ViewErrorBoundary fallback={() => <ErrorScreen />}>
      <RootView />
    </ViewErrorBoundary>
  </ViewContextProvider>
)
