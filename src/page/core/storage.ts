import { decode, encode } from '#protocol'
import { logger } from './log'
import { defineEffects } from './registries'
import type { System } from './system'
import type { AppEvent } from './types'

const log = logger('storage')

type Values = Readonly<Record<string, unknown>>

declare module './types' {
  interface Effects {
    /** Writes to the browser's key-value storage; nothing as value removes the key. */
    storage: { current?: Values; local?: Values; session?: Values }
  }
  interface Environment {
    /** What the current area held when the page started. */
    storedValues?: Values
    /** Draft id → token with which a guest opened it. */
    guestTokens?: Readonly<Record<string, string>>
    /** Somebody signed in until the browser is closed, maybe where others come after them: nothing stays on the machine. */
    sessionOnly?: boolean
  }
}
declare module './system' {
  interface Components {
    storage: ClientStorage
  }
}

const sessionFlag = 'use-session-storage'

function read(area: Storage, key: string): unknown {
  const text = area.getItem(key)
  return text === null ? undefined : decode(text)
}

function write(area: Storage, values: Values): void {
  for (const [key, value] of Object.entries(values)) {
    if (value === undefined) area.removeItem(key)
    else area.setItem(key, encode(value))
  }
}

/**
 * The few values that the page keeps between visits. A tab works on local storage, or on session storage when its
 * writer signed in for this session only.
 */
export class ClientStorage {
  readonly storedValues: Values
  readonly guestTokens: Readonly<Record<string, string>>
  #current: Storage

  constructor(
    private readonly local: Storage = window.localStorage,
    private readonly session: Storage = window.sessionStorage,
  ) {
    this.#current = session.getItem(sessionFlag) ? session : local
    this.storedValues = this.#snapshot()
    this.guestTokens = (this.#tryRead(local, 'guest-tokens') as Record<string, string> | undefined) ?? {}
  }

  get usesSession(): boolean {
    return this.#current === this.session
  }

  /** It has no room for an account, or the browser's settings forbid it. */
  get keepsNothing(): boolean {
    const key = 'room'
    try {
      this.#current.setItem(key, ' '.repeat(10_000))
      this.#current.removeItem(key)
      return false
    } catch {
      return true
    }
  }

  get = (key: string, area: 'current' | 'local' | 'session' = 'current'): unknown =>
    this.#tryRead(area === 'current' ? this.#current : this[area], key)

  set(values: Values, area: 'current' | 'local' | 'session' = 'current'): void {
    write(area === 'current' ? this.#current : this[area], values)
  }

  useSessionStorage(): void {
    this.#current = this.session
    write(this.session, { [sessionFlag]: true })
  }

  /** Forgets everything but that somebody signed in here before, and the guest's tokens. */
  clear(): void {
    const kept = { 'has-logged-in': this.get('has-logged-in'), 'guest-tokens': this.get('guest-tokens') }
    this.#current.clear()
    write(this.#current, this.usesSession ? { 'has-logged-in': kept['has-logged-in'] } : kept)
  }

  /** Before the page turns to another server: nothing that it knows of this one stays, only the interface language. */
  clearForClientConfig(): void {
    for (const area of [this.local, this.session]) {
      const locale = this.#tryRead(area, 'locale')
      area.clear()
      if (locale !== undefined) write(area, { locale })
      if (area.length > (locale === undefined ? 0 : 1)) throw new Error('Client configuration storage is not empty')
    }
  }

  #snapshot(): Values {
    const values: Record<string, unknown> = {}
    for (let index = 0; index < this.#current.length; index++) {
      const key = this.#current.key(index)!
      const value = this.#tryRead(this.#current, key)
      if (value !== undefined) values[key] = value
    }
    return values
  }

  /** A value that can't be read is as good as none: it may be another program's. */
  #tryRead(area: Storage, key: string): unknown {
    try {
      return read(area, key)
    } catch {
      log.info(`the stored value '${key}' can't be read`)
      return undefined
    }
  }
}

/**
 * Whoever keeps a whole list or map by one key writes down those of all windows, so each window has to know what the
 * others have put there since it started. The value is undefined where they removed it.
 */
export function followOtherWindows(
  { components, dispatch }: System,
  storedKey: string,
  changed: (value: unknown) => AppEvent,
): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === storedKey && !components.storage.usesSession)
      dispatch(changed(newValue === null ? undefined : decode(newValue)))
  })
}

export const effects = defineEffects({
  storage: ({ components }, areas) => {
    for (const [area, values] of Object.entries(areas)) {
      try {
        components.storage.set(values, area as 'current')
      } catch (error) {
        // A full storage costs the next start some comfort. It must not cost this page its next step.
        log.warn(`${Object.keys(values).join()} could not be stored`, error)
      }
    }
  },
})
