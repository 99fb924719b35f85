import { type DesktopEvent, encode, type Topic } from '#protocol'
import type { Bounds, ShellHost, ShellWindow } from './host/types'
import { logger } from './log'
import type { SettingsStore } from './settings-store'

const log = logger('windows')

const firstBounds: Bounds = { width: 1200, height: 800 }
/** A page that hasn't let its window go after so long will hardly do so. */
const patience = 12_000

export interface AppWindow {
  readonly id: number
  readonly shell: ShellWindow
  /** What it shows, as far as it has said. */
  topic?: Topic
  /** The page has started and hears what is sent; until then it waits here. */
  isListening: boolean
  waiting: DesktopEvent[]
  /** Since when its page has been asked to let it go. */
  closingSince?: number
  /** Its last words could not be written. */
  backupFailed?: boolean
  mayCloseWithoutBackup?: boolean
}

export interface WindowPlace {
  topic?: Topic
  /** "?paragraph-id=…": where in the topic. */
  query?: string
}

/** The windows with pages of the application, and how one comes and goes. */
export class Windows {
  readonly #open = new Map<number, AppWindow>()
  /** May go without being asked again. */
  readonly #released = new Set<number>()
  readonly #bounds: Bounds
  /** Another window came to the front. */
  onFocus: () => void = () => undefined
  #focused: number | undefined
  #isQuitting = false

  constructor(
    private readonly host: ShellHost,
    private readonly settings: SettingsStore,
    private readonly texts: { closeAnyway: string; closeWithoutBackup: string; close: string },
  ) {
    this.#bounds = settings.get('winBounds') ?? firstBounds
  }

  get all(): readonly AppWindow[] {
    return [...this.#open.values()]
  }

  get focused(): AppWindow | undefined {
    return this.#open.get(this.#focused ?? -1) ?? this.all.at(-1)
  }

  find = (id: number): AppWindow | undefined => this.#open.get(id)

  async open({ topic, query = '' }: WindowPlace = {}): Promise<AppWindow> {
    log.info(`opening new window ${topic?.[0] ?? ''}`)
    const shell = await this.host.openWindow({
      bounds: this.#bounds,
      isOwn: true,
      onFocus: () => {
        this.#focused = shell.id
        shell.send('focused')
        this.onFocus()
      },
      onBlur: () => shell.send('blured'),
      onClose: () => this.#mayClose(window),
      onClosed: () => this.#forget(shell.id),
    })
    const window: AppWindow = { id: shell.id, shell, isListening: false, waiting: [] }
    this.#open.set(shell.id, window)
    const hash = topic ? `#${encodeURIComponent(encode({ route: topic }))}` : ''
    await shell.load(`/${query}${hash}`)
    log.info(`new window opened ${shell.id}`)
    return window
  }

  send(window: AppWindow, ...events: DesktopEvent[]): void {
    if (window.isListening) window.shell.send('app-dispatch', encode(events))
    else window.waiting.push(...events)
  }

  broadcast(...events: DesktopEvent[]): void {
    for (const window of this.#open.values()) this.send(window, ...events)
  }

  /** A page has started, perhaps anew: it gets what it missed. */
  startedListening(window: AppWindow, ...first: DesktopEvent[]): void {
    window.isListening = true
    window.closingSince = undefined
    this.send(window, ...first, ...window.waiting.splice(0))
  }

  /** The page has saved everything, or there is nothing to save. */
  release(window: AppWindow): void {
    this.#released.add(window.id)
    window.shell.close()
  }

  /** Returns whether nothing is open any more; else each page is asked, and the last window ends the program. */
  readyToQuit(): boolean {
    if (this.#open.size === 0) return true
    this.#isQuitting = true
    for (const { shell } of this.#open.values()) shell.close()
    return false
  }

  #mayClose(window: AppWindow): boolean {
    void window.shell.bounds().then(
      (winBounds) => this.settings.set({ winBounds }),
      () => undefined,
    )
    // A page that never came to work holds nothing.
    if (this.#released.has(window.id) || !window.isListening) return true
    const now = Date.now()
    const isStuck = now - (window.closingSince ?? now) > patience
    if (window.backupFailed || isStuck) void this.#askToGiveUp(window, isStuck)
    else this.#askPage(window)
    return false
  }

  #askPage(window: AppWindow): void {
    window.closingSince ??= Date.now()
    window.shell.send('will-quit')
  }

  async #askToGiveUp(window: AppWindow, isStuck: boolean): Promise<void> {
    const { closeAnyway, closeWithoutBackup, close } = this.texts
    const agreed = await this.host.askWhether(window.shell, isStuck ? closeAnyway : closeWithoutBackup, close)
    if (!agreed) {
      this.#isQuitting = false
      window.closingSince = undefined
    } else if (isStuck) this.release(window)
    else {
      window.mayCloseWithoutBackup = true
      this.#askPage(window)
    }
  }

  #forget(id: number): void {
    this.#open.delete(id)
    this.#released.delete(id)
    if (this.#open.size === 0 && this.#isQuitting) this.host.quit()
  }
}
