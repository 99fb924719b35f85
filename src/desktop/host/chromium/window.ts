/*
 * Steers one page of a Chromium browser over its debugging protocol. Commands go out through the
 * shared browser connection, mostly tagged with this window's session, and protocol messages come
 * back through `hear`, which sorts them by method. What the page's bridge sends arrives as a
 * binding call and ends in `#take`; news for the page goes the other way as an evaluated script in
 * `toPage`. `#leftAt` ties these paths together: reloads and the page's own notice set it, and the
 * next beforeunload question reads it to choose between going on and asking `onClose`.
 */
import { extname } from 'node:path'
import type { Bounds, PageFile, Sender, ShellWindow, WindowOptions } from '../types'
import type { Browser } from './browser'
import type { Message } from './connection'
import { type BridgeMessage, bindingName, bridgeScript } from './page-bridge'

export interface WindowContext {
  browser: Browser
  pageOrigin: string
  /**
   * Gets requests and events alone; `#take` deals with the other kinds of bridge message itself.
   */
  heard: (sender: Sender, message: Extract<BridgeMessage, { kind: 'request' | 'event' }>) => unknown
  openOutside: (url: string) => void
  /** Answers the page's own questions in place of a person. */
  answerDialog?: (text: string, proposal: string) => string | undefined
}

/**
 * A frame without `parentId` is the top one, whose address counts as the window's.
 */
interface Frame {
  id: string
  parentId?: string
  url: string
}

/** Between the moment in which a page says that it goes on and the browser's question. */
const longestLeave = 1000

/** One window of the browser with one page. */
export class ChromiumWindow implements ShellWindow {
  #url = ''
  /**
   * Milliseconds of the last sign that the page goes on. Zero means none, since the distance from
   * zero to now is far above `longestLeave`.
   */
  #leftAt = 0
  #isGone = false

  constructor(
    private readonly context: WindowContext,
    readonly id: number,
    readonly targetId: string,
    readonly sessionId: string,
    private readonly options: WindowOptions,
  ) {}

  /**
   * Attaches before the application's page is loaded: the bridge script runs only in documents
   * created after it was registered, so `load` has to come later. `Page.enable` and
   * `Runtime.enable` are what make the browser report the events that `hear` waits for.
   */
  static async attach(context: WindowContext, id: number, targetId: string, options: WindowOptions) {
    const { browser, pageOrigin } = context
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
    const window = new ChromiumWindow(context, id, targetId, String(sessionId), options)
    await window.#command('Page.enable')
    await window.#command('Runtime.enable')
    if (options.isOwn) {
      await window.#command('Runtime.addBinding', { name: bindingName })
      await window.#command('Page.addScriptToEvaluateOnNewDocument', { source: bridgeScript(pageOrigin) })
    }
    const { x: left, y: top, width, height } = options.bounds
    await window.#setBounds({ left, top, width, height })
    return window
  }

  /**
   * A path is resolved against the application's origin, while a whole address keeps its own. The
   * promise follows the command's answer, not the page's load event.
   */
  async load(address: string): Promise<void> {
    await this.#command('Page.navigate', { url: new URL(address, this.context.pageOrigin).href })
  }

  focus(): void {
    this.#try('Page.bringToFront')
  }

  /**
   * `Page.close` runs the page's beforeunload handlers, so a page that objects leads to
   * `#answerDialog` and from there to `onClose`.
   */
  close(): void {
    this.#try('Page.close')
  }

  async bounds(): Promise<Bounds> {
    const { bounds } = await this.context.browser.send('Browser.getWindowForTarget', { targetId: this.targetId })
    const { left: x, top: y, width, height } = bounds as Record<string, number>
    return { x: x!, y: y!, width: width!, height: height! }
  }

  send(channel: string, data?: string): void {
    void this.toPage({ channel, data }).catch(() => undefined)
  }

  reload(): void {
    // Set before the command, so that the beforeunload question that a reload may raise is
    // accepted without asking `onClose`.
    this.#leftAt = Date.now()
    this.#try('Page.reload', { ignoreCache: true })
  }

  toggleDeveloperTools(): void {
    // Chromium has a key for them.
  }

  /** Asks in the window itself; nothing when the person declines. */
  async ask(kind: 'prompt' | 'confirm', text: string, proposal = ''): Promise<string | undefined> {
    // `JSON.stringify` turns both texts into script literals, so quotes and line breaks in them
    // can't end the expression early. The command is answered once the dialog is closed.
    const { result } = await this.#command('Runtime.evaluate', {
      expression: `${kind}(${JSON.stringify(text)}, ${JSON.stringify(proposal)})`,
    })
    // A declined prompt gives null and a declined confirm false; both become undefined, and so
    // does an empty entry. An accepted confirm gives "true".
    const { value } = result as { value?: string | boolean | null }
    return value ? String(value) : undefined
  }

  async removeCookie(urls: readonly string[], name: string): Promise<string[]> {
    for (const url of urls) await this.#command('Network.deleteCookies', { url, name })
    // Read back after every deletion has been answered. `Promise.all` keeps the order, so
    // `left[index]` belongs to `urls[index]`.
    const left = await Promise.all(urls.map((url) => this.#command('Network.getCookies', { urls: [url] })))
    return urls.filter((_, index) => (left[index]!['cookies'] as { name: string }[]).some((one) => one.name === name))
  }

  /** The application's own files come from this machine, whatever else the page asks for from the network. */
  answerRequest(
    params: Record<string, unknown>,
    file: (path: string) => PageFile | undefined,
  ): PageFile | 'refuse' | undefined {
    const { request, resourceType, frameId } = params as {
      request: { url: string; method: string }
      resourceType: string
      frameId: string
    }
    const { origin, pathname } = new URL(request.url)
    // In Chromium the top frame of a page has the same id as its target, which tells the page
    // itself from documents in inner frames.
    const isPage = resourceType === 'Document' && frameId === this.targetId
    if (!this.options.isOwn || request.method !== 'GET') return undefined
    if (origin !== this.context.pageOrigin) {
      // Inner frames and resources from other origins get no answer here. Only when the whole page
      // would move to a web address does that address open outside and the request get refused.
      if (!isPage || !request.url.startsWith('http')) return undefined
      this.context.openOutside(request.url)
      return 'refuse'
    }
    // "/logo.svg" is looked up for its extension and "/drafts/7" when it is the page itself; a
    // script's request for "/drafts/7" gets undefined.
    return isPage || extname(pathname) !== '' ? file(pathname) : undefined
  }

  hear({ method, params }: Message): void {
    if (method === 'Page.javascriptDialogOpening') this.#answerDialog(params)
    else if (method === 'Page.frameNavigated') this.#follow(params['frame'] as Frame)
    // Somebody reloads by the browser's own menu: the window stays. Nothing starts before one that closes.
    else if (method === 'Page.frameStartedNavigating' && params['frameId'] === this.targetId) this.#leftAt = Date.now()
    else if (method === 'Page.navigatedWithinDocument' && params['frameId'] === this.targetId)
      this.#url = String(params['url'])
    // Chromium asks only for pages that somebody has touched.
    else if (method === 'Page.loadEventFired') this.#try('Runtime.evaluate', { expression: '0', userGesture: true })
    else if (method === 'Runtime.bindingCalled') this.#take(JSON.parse(String(params['payload'])) as BridgeMessage)
  }

  /**
   * Tells `onClosed` once, however often it is called.
   */
  gone(): void {
    if (this.#isGone) return
    this.#isGone = true
    this.options.onClosed?.()
  }

  async toPage(message: object): Promise<void> {
    await this.#command('Runtime.evaluate', { expression: `window.__vmFromShell?.(${JSON.stringify(message)})` })
  }

  #follow({ parentId, url }: Frame): void {
    if (parentId === undefined) this.#url = url
  }

  #take(message: BridgeMessage): void {
    // The sender's address is the one kept from navigation events, not something that the message
    // claims.
    if (message.kind === 'event' || message.kind === 'request')
      this.context.heard({ windowId: this.id, url: this.#url }, message)
    else if (message.kind === 'focus') this.options.onFocus?.()
    else if (message.kind === 'blur') this.options.onBlur?.()
    else this.#leftAt = Date.now()
  }

  #answerDialog({ type, message, defaultPrompt }: Record<string, unknown>): void {
    const { answerDialog } = this.context
    if (type === 'beforeunload') {
      // With `#leftAt` at 5000, a question at 5400 is accepted at once, as 400 is below 1000; one
      // at 6200 goes to `onClose`. The reset that follows lets one sign cover one question only.
      // Without `onClose` the page may go.
      const isLeaving = Date.now() - this.#leftAt < longestLeave
      this.#leftAt = 0
      const accept = isLeaving || (this.options.onClose?.() ?? true)
      this.#try('Page.handleJavaScriptDialog', { accept })
    } else if (answerDialog) {
      // Undefined declines the dialog, while an empty string accepts it. Without `answerDialog`
      // the dialog stays open for the person.
      const promptText = answerDialog(String(message), String(defaultPrompt ?? ''))
      this.#try('Page.handleJavaScriptDialog', { accept: promptText !== undefined, promptText })
    }
  }

  async #setBounds(bounds: object): Promise<void> {
    const { browser } = this.context
    // The browser's own window id, which is not `id`; it is looked up by target and asked of the
    // browser without a session.
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId: this.targetId })
    await browser.send('Browser.setWindowBounds', { windowId, bounds })
  }

  #command(method: string, params?: object): Promise<Record<string, unknown>> {
    return this.context.browser.send(method, params, this.sessionId)
  }

  /** What a window that has just gone can't do any more needn't be done. */
  #try(method: string, params?: object): void {
    this.#command(method, params).catch(() => undefined)
  }
}
