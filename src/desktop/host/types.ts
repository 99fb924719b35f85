/*
 * All that the desktop program asks of the machine. Pages talk to the program by `window.electronBridge`: their requests
 * are checked in `requests.ts` and carried out in `page-requests.ts`, its news are events of `page/features/desktop`.
 * Browsers never load that feature; what they have to do with the installed program stands in `features/desktop-app`. A
 * window closes only when its page lets it go: it is told "will-quit", stores what is unsent, and hands its document over
 * as a backup.
 */

import type { ClientConfig } from '#protocol/client-config'

export interface Bounds {
  x?: number
  y?: number
  width: number
  height: number
}

/** Who sends a message: a window and the address that it shows at that moment. */
export interface Sender {
  windowId: number
  url: string
}

export interface WindowOptions {
  bounds: Bounds
  /** Has the page bridge; a window without it shows a page of others. */
  isOwn: boolean
  onFocus?: () => void
  onBlur?: () => void
  /** Somebody wants it closed. It goes only when this says so. */
  onClose?: () => boolean
  onClosed?: () => void
}

export interface ShellWindow {
  readonly id: number
  /** A path of the application with its hash, or a whole address elsewhere. */
  load: (address: string) => Promise<void>
  focus: () => void
  /** Asks `onClose` like anybody who closes it. */
  close: () => void
  bounds: () => Promise<Bounds>
  /** On one of the four channels on which a page listens. */
  send: (channel: string, data?: string) => void
  reload: () => void
  toggleDeveloperTools: () => void
}

export interface MenuNode {
  label?: string
  type?: 'separator'
  role?: string
  accelerator?: string
  /** The page listens to the keys itself; the menu only names them. */
  keysAreShown?: boolean
  enabled?: boolean
  click?: () => void
  submenu?: readonly MenuNode[]
}

export interface FileProposal {
  folder: string
  name: string
  extension: string
}

export interface UpdateEvents {
  progress: (percent: number) => void
  available: () => void
  notAvailable: () => void
  downloaded: () => void
  error: (error: Error) => void
}

export interface PageFile {
  content: Buffer
  headers: Readonly<Record<string, string>>
}

/** What the program hears of the machine; the program sets these before it opens a window. */
export interface HostEvents {
  /** Another start of the program, with what stood on its command line. */
  secondStart: (args: readonly string[]) => void
  openUrl: (url: string) => void
  activate: () => void
  allWindowsClosed: () => void
  /** Returns whether the program may end now. */
  beforeQuit: () => boolean
}

/**
 * All that the desktop program asks of the machine. Electron answers it on people's computers; an installed Chromium
 * does where Electron's own can't be had.
 */
export interface ShellHost {
  readonly platform: NodeJS.Platform
  /** Where pages of the application come from once it is ready, such as "app://-". Only these reach the bridge. */
  readonly pageOrigin: string
  readonly isStoreBuild: boolean
  readonly folders: { data: string; documents: string }
  on: (events: HostEvents) => void
  /** `server`: the one that pages will work with. */
  ready: (server: ClientConfig) => Promise<void>
  /** Whether this is the only one that runs; if not, the other one hears of this start. */
  isFirst: () => Promise<boolean>
  quit: () => void
  restart: () => void
  systemVersion: () => string | undefined
  kernelRelease: () => string
  handleLinks: (scheme: string) => void
  /** Answers requests for the application's own files; nothing means that there is none. */
  serve: (file: (path: string) => PageFile | undefined) => void

  openWindow: (options: WindowOptions) => Promise<ShellWindow>
  /** A page's requests; what is thrown reaches the page. */
  answer: (request: (sender: Sender, channel: string, args: readonly unknown[]) => unknown) => void
  /** A page's messages, which nobody waits for. */
  listen: (listener: (sender: Sender, data: unknown) => void) => void

  /** Nothing when the writer changes her mind. */
  askWhereToSave: (window: ShellWindow, proposal: FileProposal) => Promise<string | undefined>
  askForFolder: (window: ShellWindow, label: string) => Promise<{ path: string; bookmark?: string } | undefined>
  askWhether: (window: ShellWindow, question: string, yes: string) => Promise<boolean>
  /** Folders outside of a store build's own are open only while they are in use. Returns how to close one. */
  openBookmark: (bookmark: string) => () => void

  /** Addresses among these at which the cookie is still there. */
  removeCookie: (urls: readonly string[], name: string) => Promise<readonly string[]>
  setMenu: (menu: readonly MenuNode[]) => void
  setTheme: (preference: 'system' | 'day' | 'night') => void
  openOutside: (url: string) => void
  reportCrashesTo: (url: string) => void
  /** Nothing where programs are updated in another way. */
  updater?: {
    start: (feed: string, events: UpdateEvents) => void
    check: () => void
    install: () => void
  }
}
