import { SmallStorage } from '#page/sync/testing/small-storage'
import { type Clock, whoActs } from './clock'

type Callback = (lock: { name: string } | null) => unknown

interface Wish {
  name: string
  page: object
  callback: Callback
  resolve: (value: unknown) => void
  reject: (reason: unknown) => void
}

interface Channel {
  name: string
  page: object
  onmessage: ((event: { data: unknown }) => void) | null
}

const browsers = new WeakMap<object, Browser>()
const navigator = {
  get locks() {
    return browsers.get(whoActs() ?? {})?.locks
  },
}

/** Each page finds the locks of its own browser, until the answer is called: others take whoever has these for a browser. */
export function lendLocks(): () => void {
  const own = Object.getOwnPropertyDescriptor(globalThis, 'navigator')
  Object.defineProperty(globalThis, 'navigator', { value: navigator, configurable: true })
  return () => {
    Reflect.deleteProperty(globalThis, 'navigator')
    if (own) Object.defineProperty(globalThis, 'navigator', own)
  }
}

const endsWith = (message: string) => new DOMException(message, 'AbortError')

/** What the windows of one browser share beside their disk: a small storage, locks, and channels to each other. */
export class Browser {
  readonly storage = new SmallStorage() as unknown as Storage
  /** Its disk has refused something, or was gone. */
  hadTrouble = false
  readonly #held = new Map<string, Wish>()
  #wishes: Wish[] = []
  #channels: Channel[] = []

  constructor(
    readonly name: string,
    private readonly clock: Clock,
    /** Some browsers have no room for a second copy of what is written. */
    readonly hasStorage: boolean,
  ) {
    if (!hasStorage)
      this.storage.setItem = () => {
        throw new DOMException('No room.', 'QuotaExceededError')
      }
  }

  /** As much of the browser's own locks as pages use. */
  readonly locks = {
    request: (
      name: string,
      { signal, steal, ifAvailable }: { signal?: AbortSignal; steal?: boolean; ifAvailable?: boolean },
      callback: Callback,
    ) =>
      new Promise((resolve, reject) => {
        const wish: Wish = { name, page: this.clock.owner!, callback, resolve, reject }
        const holder = this.#held.get(name)
        if (ifAvailable && holder) {
          resolve(callback(null))
          return
        }
        if (steal) {
          this.#held.delete(name)
          if (holder) this.clock.after(0, () => holder.reject(endsWith('stolen')), holder.page)
          this.#wishes.unshift(wish)
        } else this.#wishes.push(wish)
        signal?.addEventListener('abort', () => {
          if (!this.#wishes.includes(wish)) return
          this.#wishes = this.#wishes.filter((other) => other !== wish)
          reject(endsWith('too late'))
        })
        this.#grant(name)
      }),
    query: async () => ({ held: [...this.#held.keys()].map((name) => ({ name })) }),
  }

  #grant(name: string): void {
    const wish = this.#wishes.find((other) => other.name === name)
    if (!wish || this.#held.has(name)) return
    this.#wishes = this.#wishes.filter((other) => other !== wish)
    this.#held.set(name, wish)
    const letGo = (value: unknown) => {
      wish.resolve(value)
      if (this.#held.get(name) !== wish) return
      this.#held.delete(name)
      this.#grant(name)
    }
    this.clock.after(0, () => void Promise.resolve(wish.callback({ name })).then(letGo), wish.page)
  }

  /** A new window shows this page. */
  show(page: object): void {
    browsers.set(page, this)
  }

  openChannel(page: object, name: string): BroadcastChannel {
    const channel: Channel & { close: () => void; postMessage: (data: unknown) => void } = {
      name,
      page,
      onmessage: null,
      close: () => {
        this.#channels = this.#channels.filter((other) => other !== channel)
      },
      postMessage: (data) => {
        for (const other of this.#channels)
          if (other !== channel && other.name === name)
            this.clock.after(1, () => this.#channels.includes(other) && other.onmessage?.({ data }), other.page)
      },
    }
    this.#channels.push(channel)
    return channel as unknown as BroadcastChannel
  }

  /** A window is gone, and with it all that it held. */
  lose(page: object): void {
    this.#channels = this.#channels.filter((channel) => channel.page !== page)
    this.#wishes = this.#wishes.filter((wish) => wish.page !== page)
    for (const [name, wish] of [...this.#held])
      if (wish.page === page) {
        this.#held.delete(name)
        this.#grant(name)
      }
  }
}
