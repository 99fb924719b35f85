/*
 * Carries out the shell's wishes with Electron: application life, windows, dialogs, menu, cookies
 * and updates. Pages load from a private scheme, and each request for it is answered by the
 * function given to `serve`. Their messages come in over fixed channels and reach the program
 * together with a sender, made from the window and its current address. The scheme is registered
 * while the module loads, and its handler is added in `ready`, so windows with the application's
 * pages belong after that. Callbacks that return a boolean can hold back a close or a quit.
 */
import { release } from 'node:os'
import { resolve } from 'node:path'
import {
  app,
  BrowserWindow,
  crashReporter,
  dialog,
  ipcMain,
  Menu,
  type MenuItemConstructorOptions,
  nativeTheme,
  protocol,
  session,
  shell,
  type WebContents,
} from 'electron'
import electronUpdater from 'electron-updater'
import type { ClientConfig } from '#protocol/client-config'
import { logger } from '../log'
import { mayOpenOutside } from '../outside-address'
import type {
  FileProposal,
  HostEvents,
  MenuNode,
  PageFile,
  Sender,
  ShellHost,
  ShellWindow,
  UpdateEvents,
  WindowOptions,
} from './types'

const log = logger('electron')

const scheme = 'app'
/**
 * The host "-" is a fixed part of the origin; `ready` answers 404 for any other host under the
 * scheme.
 */
const pageOrigin = `${scheme}://-`

// Before the application is ready, or never.
protocol.registerSchemesAsPrivileged([
  {
    scheme,
    privileges: { standard: true, secure: true, allowServiceWorkers: true, supportFetchAPI: true, corsEnabled: true },
  },
])

class ElectronWindow implements ShellWindow {
  readonly id: number

  constructor(readonly window: BrowserWindow) {
    this.id = window.id
  }

  load = (address: string) => this.window.loadURL(new URL(address, `${pageOrigin}/`).href)
  focus(): void {
    if (this.window.isMinimized()) this.window.restore()
    this.window.focus()
  }
  close = () => this.window.close()
  /**
   * The bounds of the normal state, even while the window is maximized, minimized or in full
   * screen, so they suit a later start.
   */
  bounds = async () => this.window.getNormalBounds()
  send = (channel: string, data?: string) => this.window.webContents.send(channel, data)
  reload = () => this.window.webContents.reloadIgnoringCache()
  toggleDeveloperTools = () => this.window.webContents.toggleDevTools()
}

/**
 * Turns a node and its submenus into Electron's form. `keysAreShown` is taken out and becomes
 * `registerAccelerator: false`, which displays the keys without claiming them, so the page still
 * gets them. Parts that are missing are left out instead of being set to undefined.
 */
const menuItem = ({ keysAreShown, role, submenu, ...node }: MenuNode): MenuItemConstructorOptions => ({
  ...node,
  ...(role && { role: role as NonNullable<MenuItemConstructorOptions['role']> }),
  ...(submenu && { submenu: submenu.map(menuItem) }),
  ...(keysAreShown && { registerAccelerator: false }),
})

/**
 * Reads the address when the message arrives. Contents that belong to no window get the id -1.
 */
const senderOf = (contents: WebContents): Sender => ({
  windowId: BrowserWindow.fromWebContents(contents)?.id ?? -1,
  url: contents.getURL(),
})

/** The machine as Electron knows it, nearly word for word. Whatever decides something stands in the program. */
export class ElectronHost implements ShellHost {
  readonly platform = process.platform
  readonly pageOrigin = pageOrigin
  readonly isStoreBuild = process.mas === true
  readonly folders = { data: app.getPath('userData'), documents: app.getPath('documents') }
  /**
   * Until `serve` is called no file is found, and each request ends in 404.
   */
  #file: (path: string) => PageFile | undefined = () => undefined

  constructor(private readonly preload: string) {}

  on(events: HostEvents): void {
    app.on('second-instance', (_event, args) => events.secondStart(args))
    app.on('open-url', (event, url) => {
      event.preventDefault()
      events.openUrl(url)
    })
    app.on('activate', () => events.activate())
    // Having a listener here at all keeps Electron from quitting by itself after the last window;
    // that choice passes to the program.
    app.on('window-all-closed', () => events.allWindowsClosed())
    app.on('before-quit', (event) => {
      if (!events.beforeQuit()) event.preventDefault()
    })
  }

  /** The store lets nobody start a program twice. */
  isFirst = async () => this.isStoreBuild || app.requestSingleInstanceLock()

  async ready(_server: ClientConfig): Promise<void> {
    await app.whenReady()
    protocol.handle(scheme, ({ url }) => {
      const { host, pathname } = new URL(url)
      const file = host === '-' ? this.#file(pathname) : undefined
      return file
        ? new Response(new Uint8Array(file.content), { headers: file.headers })
        : new Response(undefined, { status: 404 })
    })
  }

  quit = () => app.quit()

  /**
   * `relaunch` only arranges a new start for when this process ends. `exit` ends it without the
   * before-quit event, so `beforeQuit` is not asked and windows can't object.
   */
  restart(): void {
    app.relaunch()
    app.exit()
  }

  systemVersion(): string | undefined {
    try {
      return process.getSystemVersion()
    } catch {
      return undefined
    }
  }

  kernelRelease = release

  handleLinks(linkScheme: string): void {
    // Started as `electron script`, the executable is Electron itself. The registration then has
    // to name the script too, or a link would open Electron without this program.
    const [, script] = process.argv
    const isDevelopment = process.defaultApp && script !== undefined
    const isTaken = isDevelopment
      ? app.setAsDefaultProtocolClient(linkScheme, process.execPath, [resolve(script)])
      : app.setAsDefaultProtocolClient(linkScheme)
    if (!isTaken) log.warn(`links of ${linkScheme} do not open this program`)
  }

  serve(file: (path: string) => PageFile | undefined): void {
    this.#file = file
  }

  /**
   * Opens every window isolated, sandboxed and without Node; `isOwn` adds the preload script and
   * the look of the application. The remaining options stay together in `on` and are looked up
   * when an event comes.
   */
  async openWindow({ bounds, isOwn, ...on }: WindowOptions): Promise<ShellWindow> {
    const window = new BrowserWindow({
      ...bounds,
      show: false,
      ...(isOwn && {
        titleBarStyle: this.platform === 'darwin' ? 'hidden' : 'default',
        trafficLightPosition: { x: 12, y: 14 },
        backgroundColor: '#F9FAFC',
        minWidth: 320,
        minHeight: 200,
      }),
      webPreferences: {
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        ...(isOwn && { preload: this.preload }),
      },
    })
    // Created hidden and shown at its first finished picture, so that no empty window flashes up.
    window.once('ready-to-show', () => window.show())
    window.on('focus', () => on.onFocus?.())
    window.on('blur', () => on.onBlur?.())
    // Without `onClose` the window may close; false keeps it open.
    window.on('close', (event) => {
      if (!(on.onClose?.() ?? true)) event.preventDefault()
    })
    window.on('closed', () => on.onClosed?.())
    const { webContents } = window
    // What a page prevents there would keep its window for ever; the program asks the page itself.
    webContents.on('will-prevent-unload', (event) => event.preventDefault())
    // A page never gets a second window by itself: the address goes to `openOutside`, which
    // decides whether the system may have it.
    webContents.setWindowOpenHandler(({ url }) => {
      this.openOutside(url)
      return { action: 'deny' }
    })
    webContents.on('will-navigate', (event) => {
      if (!isOwn || event.url.startsWith(`${pageOrigin}/`)) return
      event.preventDefault()
      this.openOutside(event.url)
    })
    return new ElectronWindow(window)
  }

  /**
   * `ipcMain.handle` takes one handler for each channel and throws at a second, so this may be
   * called once only. A promise that `request` returns is awaited before the page gets its answer.
   */
  answer(request: (sender: Sender, channel: string, args: readonly unknown[]) => unknown): void {
    for (const channel of ['client-config', 'client-config-storage', 'preserve-backups'])
      ipcMain.handle(channel, ({ sender }, ...args: unknown[]) => request(senderOf(sender), channel, args))
  }

  listen(listener: (sender: Sender, data: unknown) => void): void {
    ipcMain.on('event', ({ sender }, data: unknown) => listener(senderOf(sender), data))
  }

  /**
   * Like the other dialogs, it needs a window that this host opened, because the cast reaches for
   * its `BrowserWindow`. The extension "pdf" gives a filter named "PDF"; an empty one gives no
   * filter.
   */
  async askWhereToSave(asking: ShellWindow, { folder, name, extension }: FileProposal): Promise<string | undefined> {
    const { canceled, filePath } = await dialog.showSaveDialog((asking as ElectronWindow).window, {
      defaultPath: resolve(folder, name),
      filters: extension ? [{ name: extension.toUpperCase(), extensions: [extension] }] : [],
    })
    return canceled ? undefined : filePath
  }

  async askForFolder(asking: ShellWindow, label: string) {
    const { canceled, filePaths, bookmarks } = await dialog.showOpenDialog((asking as ElectronWindow).window, {
      buttonLabel: label,
      properties: ['openDirectory', 'createDirectory'],
      securityScopedBookmarks: true,
    })
    const [path] = filePaths
    // macOS store builds alone supply bookmarks; elsewhere the result holds just the path.
    const [bookmark] = bookmarks ?? []
    return canceled || path === undefined ? undefined : { path, ...(bookmark && { bookmark }) }
  }

  /**
   * The buttons count from 0, so 1 is `yes`. Escape and Enter both fall on Cancel, and consent
   * takes a deliberate choice.
   */
  async askWhether(asking: ShellWindow, question: string, yes: string): Promise<boolean> {
    const { response } = await dialog.showMessageBox((asking as ElectronWindow).window, {
      type: 'question',
      message: question,
      buttons: ['Cancel', yes],
      cancelId: 0,
      defaultId: 0,
    })
    return response === 1
  }

  /**
   * The caller has to call the returned function when it is done, as the system's access lasts
   * until then.
   */
  openBookmark(bookmark: string): () => void {
    const close = app.startAccessingSecurityScopedResource(bookmark)
    return () => void close()
  }

  async removeCookie(urls: readonly string[], name: string): Promise<readonly string[]> {
    const { cookies } = session.defaultSession
    await Promise.all(urls.map((url) => cookies.remove(url, name)))
    // Asked only after all removals have finished; an address is returned when the cookie is still
    // found there.
    const left = await Promise.all(urls.map((url) => cookies.get({ url, name })))
    return urls.filter((_, index) => left[index]!.length > 0)
  }

  setMenu(menu: readonly MenuNode[]): void {
    Menu.setApplicationMenu(Menu.buildFromTemplate(menu.map(menuItem)))
  }

  setTheme(preference: 'system' | 'day' | 'night'): void {
    nativeTheme.themeSource = ({ system: 'system', day: 'light', night: 'dark' } as const)[preference]
  }

  openOutside(url: string): void {
    if (mayOpenOutside(url)) void shell.openExternal(url)
    else log.warn('an address that may not be opened was refused')
  }

  reportCrashesTo(submitURL: string): void {
    crashReporter.start({ submitURL, companyName: 'Velmora' })
  }

  /**
   * `start` sets the feed and the listeners, so it has to come before `check`. It adds listeners
   * at each call and is meant for one. A rejected check is dropped here because the updater also
   * reports failures by its "error" event.
   */
  readonly updater = {
    start(feed: string, events: UpdateEvents): void {
      const { autoUpdater } = electronUpdater
      autoUpdater.setFeedURL({ provider: 'generic', url: feed, channel: 'latest' })
      autoUpdater.on('download-progress', ({ percent }) => events.progress(percent))
      autoUpdater.on('update-available', () => events.available())
      autoUpdater.on('update-not-available', () => events.notAvailable())
      autoUpdater.on('update-downloaded', () => events.downloaded())
      autoUpdater.on('error', (error) => events.error(error))
    },
    check: () => void electronUpdater.autoUpdater.checkForUpdates().catch(() => undefined),
    install: () => electronUpdater.autoUpdater.quitAndInstall(),
  }
}
