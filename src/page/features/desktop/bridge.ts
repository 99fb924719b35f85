import { type AppEvent, event, paramsOf, type System } from '#page/core'
import { noteChoice } from '#page/kit'
import { decode } from '#protocol'

/** What the desktop program says becomes events, like everything else that happens to the page. */
export function listenToProgram(system: System): void {
  const bridge = window.electronBridge
  if (!bridge) return
  system.dispatch(event('base-server-known', { id: system.components.clientConfig.base.server.id }))
  bridge.receive('app-dispatch', (_channel, text) => {
    for (const event of decode(String(text)) as AppEvent[]) {
      if (paramsOf(event, 'menu-command-chosen')) noteChoice()
      system.dispatch(event)
    }
  })
  bridge.receive('will-quit', () => {
    // Also what is only half composed counts as written.
    system.components.fields?.bringAll()
    system.dispatch(event('quit-request'))
  })
}
