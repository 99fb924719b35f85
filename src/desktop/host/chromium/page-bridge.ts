/** What the host hears of a window's page, and not the program behind it. */
export type BridgeMessage =
  | { kind: 'request'; id: number; channel: string; args: unknown[] }
  | { kind: 'event'; data: unknown }
  | { kind: 'focus' }
  | { kind: 'blur' }
  /** The page goes to another address by itself; its window stays. */
  | { kind: 'leave' }

declare global {
  interface Window {
    /** Takes answers and messages to the page. */
    __vmFromShell?: (message: {
      id?: number
      value?: unknown
      error?: string
      channel?: string
      data?: unknown
    }) => void
  }
}

export const bindingName = '__vmToShell'

/**
 * Runs in each page before its own scripts, as text: it can use nothing from outside of itself. Electron has the same
 * five members in its preload script.
 */
function installBridge(origin: string, binding: string): void {
  const call = (window as unknown as Record<string, (text: string) => void>)[binding]!
  if (window !== window.top || location.origin !== origin) return
  const send = (message: BridgeMessage) => call(JSON.stringify(message))
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>()
  const listeners: Record<string, ((channel: string, data: unknown) => void)[]> = {
    focused: [],
    blured: [],
    'will-quit': [],
    'app-dispatch': [],
  }
  let last = 0
  const ask = (channel: string, ...args: unknown[]) =>
    new Promise((resolve, reject) => {
      waiting.set(++last, { resolve, reject })
      // On the way as text, nothing would become null.
      send({ kind: 'request', id: last, channel, args: args.filter((value) => value !== undefined) })
    })
  window.__vmFromShell = ({ id, value, error, channel = '', data }) => {
    if (id === undefined) {
      for (const listener of listeners[channel] ?? []) listener(channel, data)
      return
    }
    if (error === undefined) waiting.get(id)?.resolve(value)
    else waiting.get(id)?.reject(new Error(error))
    waiting.delete(id)
  }
  const bridge = Object.freeze({
    clientConfig: () => ask('client-config'),
    clientConfigStorage: (operation: string, value?: string) => ask('client-config-storage', operation, value),
    clientConfigBackups: (options: unknown) => ask('preserve-backups', options),
    sendEvent: (data: unknown) => send({ kind: 'event', data }),
    receive: (channel: string, forward: (channel: string, data: unknown) => void) => {
      if (Object.hasOwn(listeners, channel)) listeners[channel]!.push(forward)
    },
  })
  Object.defineProperty(window, 'electronBridge', { value: bridge })
  addEventListener('focus', () => send({ kind: 'focus' }))
  addEventListener('blur', () => send({ kind: 'blur' }))

  // A browser asks before it takes a page away. That holds the window until the program lets it go.
  const { navigation } = window as unknown as { navigation: EventTarget }
  navigation.addEventListener('navigate', (event) => {
    const { destination, hashChange } = event as unknown as {
      destination: { sameDocument: boolean }
      hashChange: boolean
    }
    if (!destination.sameDocument && !hashChange) send({ kind: 'leave' })
  })
  addEventListener('beforeunload', (event) => event.preventDefault())
  addEventListener('keydown', (event) => {
    const isReload = event.key === 'F5' || (event.key.toLowerCase() === 'r' && (event.ctrlKey || event.metaKey))
    if (!isReload || event.defaultPrevented) return
    event.preventDefault()
    location.reload()
  })
}

export const bridgeScript = (origin: string): string =>
  `(${installBridge})(${JSON.stringify(origin)}, ${JSON.stringify(bindingName)})`
