/*
 * Puts the desktop program together on a host and routes what happens to it. startProgram listens
 * to the host first, then makes sure that no other start is running, loads the configuration, and
 * opens a window once everything behind it stands. Messages from pages go through handle, which
 * checks them and calls the matching handler with the shared Program; questions on channels are
 * answered by answerPage instead. Links are followed at once, or kept in earlyLink until the first
 * window is open.
 */
import { join } from 'node:path'
import { type Edition, editionNames } from '#domain/document'
import { type DesktopEvent, decode, type PageMenus } from '#protocol'
import { appFiles } from './app-files'
import { ReadableBackups, Snapshots } from './backups'
import { answerPage, isFromOwnPage } from './channels'
import type { ClientConfigFile } from './client-config'
import { linkAmong, linkScheme, parseLink } from './deep-links'
import type { ShellHost } from './host/types'
import { logger } from './log'
import { buildMenu } from './menu'
import { pageRequests } from './page-requests'
import { checkRequest } from './requests'
import { SettingsStore } from './settings-store'
import { operatingSystem } from './system-info'
import { startUpdates, type Updates } from './updates'
import { type AppWindow, Windows } from './windows'

const log = logger('program')

export interface ProgramOptions {
  /** Asked once it is clear that this program is to run. */
  loadConfig: () => Promise<ClientConfigFile>
  /** The built page. */
  pageFolder: string
  edition: Edition
  /**
   * Searched here for a link to follow, and for nothing else.
   */
  args?: readonly string[]
  /** Where newer versions are found. */
  updateFeed?: string
}

/** What the handlers of requests work with. */
export interface Program {
  host: ShellHost
  config: ClientConfigFile
  settings: SettingsStore
  windows: Windows
  snapshots: Snapshots
  readable: ReadableBackups
  updates: Updates
  /** The folder of readable backups within the one that the writer chose. */
  backupsName: string
  showMenu: (window: AppWindow, menus: PageMenus) => void
  showVideo: (id: string, title: string) => Promise<void>
}

const videoBounds = { width: 721, height: 445 }

/**
 * Starts the program on a machine. Everything that happens to it arrives here: from its pages, from the system, from
 * other starts. Nothing when another one runs already; that one comes to the front instead.
 */
export async function startProgram(host: ShellHost, options: ProgramOptions): Promise<Program | undefined> {
  const { loadConfig, edition, pageFolder, args = [], updateFeed } = options
  // A link may come before there is a window for it; the newest counts.
  let earlyLink = linkAmong(args)
  // Undefined until all the parts below exist. The event handlers look at it to learn whether they
  // can act yet.
  let program: Program | undefined
  const openLink = (link: string | undefined) => {
    // A start without a link must not wipe out one that is already waiting.
    if (!program) earlyLink = link ?? earlyLink
    else if (link) void followLink(program, link)
  }
  // Registered before the first await, so that links and starts which arrive during the start are
  // not lost.
  host.on({
    secondStart(others) {
      log.info('another start comes to this one')
      const link = linkAmong(others)
      // Before the program stands, a start without a link needs nothing: the first window is about
      // to open anyway.
      if (link || !program) openLink(link)
      else void frontWindow(program)
    },
    openUrl: openLink,
    // While program is undefined the comparison is false, so this opens no window ahead of the
    // first.
    activate: () => void (program?.windows.all.length === 0 && program.windows.open()),
    // On macOS the program goes on running without windows, and activate brings one back.
    allWindowsClosed: () => host.platform !== 'darwin' && host.quit(),
    // Before the program stands there is no document to wait for, so quitting is allowed at once.
    beforeQuit: () => program?.windows.readyToQuit() ?? true,
  })
  // Has to come before the configuration and the settings, so that a second start touches neither.
  if (!(await host.isFirst())) {
    log.info('Another instance of the app is already running. Exiting.')
    return undefined
  }
  const config = await loadConfig()
  host.serve(appFiles(pageFolder, edition, config.effective))
  await host.ready(config.effective)
  host.handleLinks(linkScheme)
  const { crashReport } = config.effective
  if (crashReport.enabled) host.reportCrashesTo(crashReport.url)

  const settings = new SettingsStore(join(host.folders.data, 'settings.json'))
  const name = editionNames[edition]
  const windows = new Windows(host, settings, {
    closeAnyway: `${name} does not respond. What you wrote last may be lost. Close anyway?`,
    closeWithoutBackup: 'The backup could not be written. Close without backup?',
    close: 'Close',
  })
  // Held weakly, so the menus of a closed window can go with it.
  const menusOf = new WeakMap<AppWindow, PageMenus>()
  const snapshots = new Snapshots(join(host.folders.data, 'snapshots'))
  const updates = startUpdates(host, updateFeed, (...events) => windows.broadcast(...events))

  const running: Program = {
    host,
    config,
    settings,
    windows,
    snapshots,
    readable: new ReadableBackups(),
    updates,
    backupsName: `${name} Backups`,
    showMenu(window, menus) {
      menusOf.set(window, menus)
      // The menu shows what the focused window offers. Menus of another window are only
      // remembered, and appear when onFocus calls refreshMenu.
      if (windows.focused === window) refreshMenu()
    },
    async showVideo(id, title) {
      const page = new URL('/film.html', config.effective.webUrl)
      // URLSearchParams escapes the title, so 'Beats & <more>' stays a single value.
      page.search = new URLSearchParams({ video_id: id, title }).toString()
      const window = await host.openWindow({ bounds: videoBounds, isOwn: false })
      await window.load(page.href)
    },
  }
  const refreshMenu = () => {
    const { focused } = windows
    // Without a focused window, or before its page has sent menus, the program's own entries stand
    // alone.
    const menu = buildMenu({
      host,
      edition,
      menus: (focused && menusOf.get(focused)) ?? {},
      // Looks up the focused window when an entry is chosen, which may be another than when the
      // menu was built.
      choose: (key) => windows.focused && windows.send(windows.focused, ['menu-command-chosen', { key }]),
      newWindow: () => void windows.open(),
      checkUpdates: updates.isOffered ? updates.check : undefined,
    })
    host.setMenu(menu)
  }
  windows.onFocus = refreshMenu

  host.answer((sender, channel, values) => answerPage({ host, config, snapshots }, sender, channel, values))
  host.listen((sender, data) => {
    const window = windows.find(sender.windowId)
    // Both have to hold: a window of the program may have been led to a foreign address. Such a
    // page gets no answer, not even an error.
    if (!window || !isFromOwnPage(host, sender)) {
      log.warn('a message from a foreign page is ignored')
      return
    }
    // Not awaited, so a slow request holds up no other, and two requests of one page may overlap.
    void handle(running, window, data)
  })
  refreshMenu()
  // Set before the window opens: a link that comes during the wait below is followed directly and
  // no longer goes into earlyLink.
  program = running
  await windows.open()
  if (earlyLink) await followLink(running, earlyLink)
  return running
}

/** One request of one page. Whatever goes wrong costs that request alone, and its page hears of it. */
async function handle(program: Program, window: AppWindow, data: unknown): Promise<void> {
  // Stays like this until the check has passed, so a request with an unknown name or wrong params
  // is reported as 'unreadable' too.
  let name = 'unreadable'
  try {
    const request = checkRequest(decode(String(data)))
    name = request[0]
    // A reloaded page sends init again in a window that already listens, and needs the system's
    // details anew. In a silent window any valid request counts as the beginning.
    const isNewPage = request[0] === 'switch-topic' && request[1].init
    if (isNewPage || !window.isListening) program.windows.startedListening(window, systemInfo(program))
    // The name can be used as a key because checkRequest lets through only names from its own
    // table. The await brings later failures into the catch as well.
    await (pageRequests[request[0]] as (...values: unknown[]) => unknown)(program, window, request[1])
  } catch (error) {
    log.error(`the request '${name}' failed`, error)
    // Anything can be thrown, but the page is to get a message in every case.
    const { message, stack } = error instanceof Error ? error : new Error(String(error))
    program.windows.send(window, ['desktop-error', { message, stack, cause: name }])
  }
}

/** Also where only something else is left open, such as a film. */
async function frontWindow({ windows }: Program): Promise<AppWindow> {
  const window = windows.focused ?? (await windows.open())
  window.shell.focus()
  return window
}

async function followLink(program: Program, link: string): Promise<void> {
  const parsed = parseLink(link)
  log.info(`following a link to '${parsed.path}'`)
  // The window comes to the front first, and is opened if need be, since the link needs a page to
  // go to.
  program.windows.send(await frontWindow(program), ['deep-link', parsed])
}

function systemInfo({ host, settings }: Program): DesktopEvent {
  // Put together anew each time, so a page that starts later learns of the backup folder chosen
  // meanwhile.
  return [
    'system-info',
    {
      os: operatingSystem(host),
      storeBuild: host.isStoreBuild,
      backupFolder: settings.get('backups.path'),
    },
  ]
}
