/*
 * Runs the program's windows in one Chromium process and turns the browser's messages into what
 * the shell expects. isFirst and ready come before openWindow, whose first call starts the browser
 * and whose later calls ask it for another page. Browser messages arrive in #hear, which serves
 * paused requests, drops closed windows, sends new addresses outside or passes the message to its
 * window. Requests from pages go through #reply to the registered answer function and back.
 * Quitting and restarting both end in #close, which settles the ended promise.
 */
import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import type { Server } from 'node:net'
import { homedir, release } from 'node:os'
import { join, resolve } from 'node:path'
import type { ClientConfig } from '#protocol/client-config'
import { logger } from '../../log'
import { mayOpenOutside } from '../../outside-address'
import type {
  FileProposal,
  HostEvents,
  MenuNode,
  PageFile,
  Sender,
  ShellHost,
  ShellWindow,
  WindowOptions,
} from '../types'
import { Browser } from './browser'
import type { Message } from './connection'
import { becomeFirst } from './first-start'
import { ChromiumWindow, type WindowContext } from './window'

const log = logger('chromium')

export interface ChromiumOptions {
  executable: string
  /** Where the program keeps everything of its own. */
  dataFolder: string
  args: readonly string[]
  isHeadless?: boolean
  switches?: readonly string[]
  answerDialog?: WindowContext['answerDialog']
  /**
   * Takes the place of the system's opener, but still gets only addresses that mayOpenOutside lets
   * through.
   */
  openOutside?: (url: string) => void
}

/**
 * Chromium 142 and later take a page that came over the pipe for one from far away, and would keep it from a server on
 * this machine. The permission has changed its name.
 */
const networkPermissions = ['local-network-access', 'local-network', 'loopback-network']

/** Programs that open an address as its owner wants it. None is a shell, so an address can't become a command. */
const openers: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

function openBySystem(url: string): void {
  // On Windows this gives the command "rundll32" with one argument before the address; a platform
  // without an entry, such as Linux, falls back to "xdg-open".
  const [command = 'xdg-open', ...args] = openers[process.platform] ?? []
  const child = spawn(command, [...args, url], { stdio: 'ignore', detached: true })
  // A missing program is reported as an event, which would end the process if nobody listened.
  child.on('error', (error) => log.warn('no program opens addresses here', error))
  child.unref()
}

/** A path as somebody types it: "~" is their own folder. */
export const typedPath = (typed: string, folder: string): string =>
  resolve(
    folder,
    typed.trim().replace(/^~(?=$|[\\/])/, () => homedir()),
  )

/**
 * Windows of an installed Chromium. What it has no place for is left to the person's own system or asked in the window:
 * menus are only kept, and a file's name is typed.
 */
export class ChromiumHost implements ShellHost {
  readonly platform = process.platform
  readonly isStoreBuild = false
  /** Pages stand at the server's own address: only there its cookies and what was stored before are at hand. */
  pageOrigin = ''
  readonly folders: ShellHost['folders']
  /** As the program wants it; Chromium shows none. */
  menu: readonly MenuNode[] = []
  /** The program has ended. `again`: it is to be started once more. */
  readonly ended: Promise<{ again: boolean }>
  #end: (result: { again: boolean }) => void = () => undefined
  #events: HostEvents | undefined
  #browser: Browser | undefined
  #running: Server | undefined
  #lastId = 0
  #isClosing = false
  /**
   * Keyed by the browser's target id, which is also the id of a page's main frame, so #serveFile
   * can look windows up by frame. The number a sender carries is another one, counted in #lastId.
   */
  readonly #windows = new Map<string, ChromiumWindow>()
  #file: (path: string) => PageFile | undefined = () => undefined
  #answer: (sender: Sender, channel: string, args: readonly unknown[]) => unknown = () => undefined
  #listen: (sender: Sender, data: unknown) => void = () => undefined

  constructor(private readonly options: ChromiumOptions) {
    const documents = join(homedir(), 'Documents')
    this.folders = { data: options.dataFolder, documents: existsSync(documents) ? documents : homedir() }
    this.ended = new Promise((resolve) => {
      this.#end = resolve
    })
  }

  on(events: HostEvents): void {
    this.#events = events
  }

  async isFirst(): Promise<boolean> {
    const { dataFolder, args } = this.options
    // This start's arguments go to a program that already runs, and undefined comes back.
    // Otherwise the callback looks up #events only when a later start reports, so the handlers may
    // be registered after this.
    this.#running = await becomeFirst(dataFolder, args, (others) => this.#events?.secondStart(others))
    return this.#running !== undefined
  }

  async ready({ webUrl }: ClientConfig): Promise<void> {
    // The origin has no path and no slash at its end, which the request pattern built from it
    // relies on. It has to be set before the first window, because #startBrowser uses it for
    // patterns and permissions.
    this.pageOrigin = new URL(webUrl).origin
  }

  quit(): void {
    // The program stays when beforeQuit returns false. Without registered events nobody can
    // object, and it closes.
    if (this.#events?.beforeQuit() ?? true) void this.#close(false)
  }

  restart(): void {
    // Unlike quit, this doesn't ask beforeQuit.
    void this.#close(true)
  }

  systemVersion = () => undefined
  kernelRelease = release
  handleLinks = (scheme: string) => log.info(`links of ${scheme} come on the command line`)

  serve(file: (path: string) => PageFile | undefined): void {
    this.#file = file
  }

  async openWindow(options: WindowOptions): Promise<ShellWindow> {
    // Chromium opens a page of its own when it starts, and the first window takes that one instead
    // of asking for another.
    const targetId = this.#browser ? await this.#browser.newPage() : await this.#startBrowser()
    const context: WindowContext = {
      browser: this.#browser!,
      pageOrigin: this.pageOrigin,
      answerDialog: this.options.answerDialog,
      openOutside: (url) => this.openOutside(url),
      heard: (sender, message) =>
        message.kind === 'event' ? this.#listen(sender, message.data) : void this.#reply(sender, message),
    }
    const window = await ChromiumWindow.attach(context, ++this.#lastId, targetId, options)
    this.#windows.set(targetId, window)
    return window
  }

  answer(request: (sender: Sender, channel: string, args: readonly unknown[]) => unknown): void {
    this.#answer = request
  }

  listen(listener: (sender: Sender, data: unknown) => void): void {
    this.#listen = listener
  }

  async askWhereToSave(window: ShellWindow, { folder, name }: FileProposal): Promise<string | undefined> {
    // The window has to come from this host's openWindow, as only a ChromiumWindow can ask.
    const asked = window as ChromiumWindow
    const answer = await asked.ask('prompt', 'Save as', join(folder, name))
    // A bare "notes.txt" lands in the proposed folder, while an absolute path stays where it
    // points. A cancelled or empty answer is not resolved, or it would become the folder itself.
    const path = answer && typedPath(answer, folder)
    // No answer, or a path where nothing stands yet, needs no second question.
    if (!path || !existsSync(path)) return path
    return (await asked.ask('confirm', `${path} exists already. Replace it?`)) && path
  }

  async askForFolder(window: ShellWindow, label: string): Promise<{ path: string } | undefined> {
    const answer = await (window as ChromiumWindow).ask('prompt', `${label} a folder`, this.folders.documents)
    // An empty answer counts as none, and not as the documents folder.
    return answer ? { path: typedPath(answer, this.folders.documents) } : undefined
  }

  async askWhether(window: ShellWindow, question: string): Promise<boolean> {
    // Even an empty text counts as yes; only undefined is a no.
    return (await (window as ChromiumWindow).ask('confirm', question)) !== undefined
  }

  openBookmark = () => () => undefined

  async removeCookie(urls: readonly string[], name: string): Promise<readonly string[]> {
    const [window] = this.#windows.values()
    return window ? window.removeCookie(urls, name) : []
  }

  setMenu(menu: readonly MenuNode[]): void {
    this.menu = menu
  }

  setTheme = () => undefined

  openOutside(url: string): void {
    if (mayOpenOutside(url)) (this.options.openOutside ?? openBySystem)(url)
    else log.warn('an address that may not be opened was refused')
  }

  reportCrashesTo = () => undefined

  async #startBrowser(): Promise<string> {
    const { executable, dataFolder, isHeadless = false, switches } = this.options
    const browser = new Browser({ executable, isHeadless, switches, profile: join(dataFolder, 'browser') })
    // Set before the first wait: #serveFile answers through this field, and another openWindow in
    // the meantime must not start a second browser on the same profile.
    this.#browser = browser
    browser.onMessage = (message) => this.#hear(message)
    browser.onForeignPage = (targetId) => void browser.send('Target.closeTarget', { targetId }).catch(() => undefined)
    // A browser that ends by itself takes its windows along, so they are dropped here even if no
    // message told of each.
    void browser.ended.then(() => this.#forgetAll())
    // The first pattern pauses whatever is asked of the program's own origin, the second also
    // documents from elsewhere, so that a window can decide about a page that leads away.
    const patterns = [{ urlPattern: `${this.pageOrigin}/*` }, { urlPattern: '*', resourceType: 'Document' }]
    // Interception and permissions come before the first page is handed out, so its window finds
    // both in place.
    await browser.send('Fetch.enable', { patterns })
    await Promise.all(networkPermissions.map((name) => this.#permit(browser, name)))
    return browser.firstPage()
  }

  async #permit(browser: Browser, name: string): Promise<void> {
    // A browser rejects a name it doesn't know. Caught here, that doesn't make the Promise.all in
    // #startBrowser fail the whole start.
    await browser
      .send('Browser.setPermission', { permission: { name }, setting: 'granted', origin: this.pageOrigin })
      .catch(() => log.debug(`this browser has no permission called ${name}`))
  }

  #hear(message: Message): void {
    const { method, params, sessionId } = message
    // The order matters: requests, closed targets and new windows are handled here whatever
    // session they carry, and only the remaining messages reach the window with that session.
    if (method === 'Fetch.requestPaused') this.#serveFile(params)
    else if (method === 'Target.targetDestroyed') this.#forget(String(params['targetId']))
    else if (method === 'Page.windowOpen') this.openOutside(String(params['url']))
    else if (sessionId)
      for (const window of this.#windows.values()) if (window.sessionId === sessionId) window.hear(message)
  }

  #serveFile(params: Record<string, unknown>): void {
    const { requestId, frameId } = params
    const windows = [...this.#windows.values()]
    // Workers ask without a frame of their own.
    const window = this.#windows.get(String(frameId)) ?? windows[0]
    const file = window?.answerRequest(params, this.#file)
    // A paused request hangs until one of the three answers below is sent. An error is dropped,
    // since the page may have gone in the meantime.
    const answer = (method: string, more: object = {}) =>
      void this.#browser?.send(method, { requestId, ...more }).catch(() => undefined)
    // Undefined lets the request go on to the network, which also happens while there is no window
    // to decide.
    if (file === undefined) answer('Fetch.continueRequest')
    else if (file === 'refuse') answer('Fetch.failRequest', { errorReason: 'Aborted' })
    else
      answer('Fetch.fulfillRequest', {
        responseCode: 200,
        responseHeaders: Object.entries(file.headers).map(([name, value]) => ({ name, value })),
        body: file.content.toString('base64'),
      })
  }

  async #reply(sender: Sender, { id, channel, args }: { id: number; channel: string; args: unknown[] }): Promise<void> {
    const window = [...this.#windows.values()].find((one) => one.id === sender.windowId)
    try {
      // When the window has gone, the optional call skips its arguments too, and #answer doesn't
      // run. Awaiting inside the try turns both a thrown error and a rejected promise into an
      // error for the page.
      await window?.toPage({ id, value: await this.#answer(sender, channel, args) })
    } catch (error) {
      // Only the message text crosses to the page. If this fails as well, nobody is left to tell.
      await window?.toPage({ id, error: (error as Error).message }).catch(() => undefined)
    }
  }

  #forget(targetId: string): void {
    const window = this.#windows.get(targetId)
    // Targets that never became windows end here too, as does a window already dropped, so
    // allWindowsClosed isn't reported again for them.
    if (!window) return
    this.#windows.delete(targetId)
    window.gone()
    if (this.#windows.size === 0) this.#events?.allWindowsClosed()
  }

  #forgetAll(): void {
    // With the field empty, the next openWindow starts a new browser.
    this.#browser = undefined
    for (const targetId of [...this.#windows.keys()]) this.#forget(targetId)
  }

  async #close(again: boolean): Promise<void> {
    // Its last window goes on the way, and says that the program may end.
    if (this.#isClosing) return
    // Closing the browser can lead to allWindowsClosed and from there to another quit, which has
    // to stop at this flag.
    this.#isClosing = true
    const browser = this.#browser
    this.#browser = undefined
    this.#running?.close()
    await browser?.close()
    // Comes last, so whoever waits for the end hears of it after the browser has exited or been
    // told to die, which Browser.close puts off for three seconds at most.
    this.#end({ again })
  }
}
