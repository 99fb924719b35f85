/*
 * Plays the desktop shell for tests: windows, dialogs, menu and quitting live in memory, and much
 * of what the program does to them is recorded in fields that a test can read. The code under test
 * registers its handlers through `on`, `listen`, `answer` and `serve`; a test then drives them
 * with `says`, `close`, `focus` or the stored handlers. Fields such as `agrees`, `savesTo` and
 * `first` decide the host's answers and are read at each call, so a test can change them midway.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type DesktopEvent, type DesktopRequest, decode, encode } from '#protocol'
import type { HostEvents, MenuNode, PageFile, Sender, ShellHost, ShellWindow, WindowOptions } from '../host/types'

/** A window whose page is played by the test. */
export class FakeWindow implements ShellWindow {
  address = ''
  isOpen = true
  focused = 0
  /** Channels on which the page was called, without events. */
  readonly calls: string[] = []
  readonly events: DesktopEvent[] = []

  constructor(
    private readonly host: FakeHost,
    readonly id: number,
    readonly options: WindowOptions,
  ) {}

  load = async (address: string) => {
    this.address = address
  }
  focus = () => {
    this.focused++
    this.options.onFocus?.()
  }
  /**
   * A missing `onClose` counts as consent; when it returns false the window stays open and nothing
   * more is called. `isOpen` is cleared before `onClosed` runs, so closing again from there does
   * nothing, and `allWindowsClosed` comes after the last window's own `onClosed`.
   */
  close = () => {
    if (!this.isOpen || !(this.options.onClose?.() ?? true)) return
    this.isOpen = false
    this.options.onClosed?.()
    if (this.host.windows.every(({ isOpen }) => !isOpen)) this.host.events.allWindowsClosed()
  }
  bounds = async () => ({ x: 5, y: 6, width: 700, height: 500 })
  send = (channel: string, data?: string) => {
    // Events arrive encoded as one list and are kept singly; of other channels just the name is
    // kept and the data dropped.
    if (channel === 'app-dispatch') this.events.push(...(decode(data!) as DesktopEvent[]))
    else this.calls.push(channel)
  }
  reload = () => undefined
  toggleDeveloperTools = () => undefined

  /** What the page sends, by default from its own address. */
  says(request: DesktopRequest | readonly unknown[], url = 'app://-/desk'): void {
    this.host.heard({ windowId: this.id, url }, encode(request))
  }

  eventNames = () => this.events.map(([name]) => name)
}

/** A machine in memory, but for its folder. */
export class FakeHost implements ShellHost {
  readonly pageOrigin = 'app://-'
  readonly isStoreBuild = false
  readonly windows: FakeWindow[] = []
  readonly outside: string[] = []
  readonly questions: string[] = []
  readonly folders: ShellHost['folders']
  /**
   * Unset until `on` is called: quitting or closing the last window before that would throw.
   */
  events!: HostEvents
  menu: readonly MenuNode[] = []
  hasQuit = false
  first = true
  agrees = true
  savesTo: string | undefined
  file: (path: string) => PageFile | undefined = () => undefined
  heard: (sender: Sender, data: unknown) => void = () => undefined
  asked: (sender: Sender, channel: string, args: readonly unknown[]) => unknown = () => undefined

  constructor(
    readonly platform: NodeJS.Platform = 'linux',
    folder = mkdtempSync(join(tmpdir(), 'velmora-shell-')),
  ) {
    this.folders = { data: join(folder, 'data'), documents: folder }
  }

  on = (events: HostEvents) => {
    this.events = events
  }
  ready = async () => undefined
  isFirst = async () => this.first
  quit = () => {
    if (this.events.beforeQuit()) this.hasQuit = true
  }
  restart = () => undefined
  systemVersion = () => undefined
  kernelRelease = () => '6.1.0'
  handleLinks = () => undefined
  serve = (file: (path: string) => PageFile | undefined) => {
    this.file = file
  }
  openWindow = async (options: WindowOptions) => {
    // Closed windows stay in `windows`, so ids count up from 1 and aren't given twice.
    const window = new FakeWindow(this, this.windows.length + 1, options)
    this.windows.push(window)
    return window
  }
  answer = (asked: typeof this.asked) => {
    this.asked = asked
  }
  listen = (heard: typeof this.heard) => {
    this.heard = heard
  }
  /**
   * `savesTo` left undefined plays a cancelled dialog, here and in `askForFolder`.
   */
  askWhereToSave = async () => this.savesTo
  askForFolder = async () => (this.savesTo === undefined ? undefined : { path: this.savesTo })
  askWhether = async (_window: ShellWindow, question: string) => {
    this.questions.push(question)
    return this.agrees
  }
  openBookmark = () => () => undefined
  removeCookie = async () => []
  setMenu = (menu: readonly MenuNode[]) => {
    this.menu = menu
  }
  setTheme = () => undefined
  openOutside = (url: string) => void this.outside.push(url)
  reportCrashesTo = () => undefined
}
