/*
 * Carries out what pages request, one handler for each name in `DesktopRequests`. A handler gets
 * the program, the asking window and the checked parameters, and works through the host, the
 * settings and the snapshots. Results mostly go back as messages by `windows.send`, not as return
 * values. The backup handler also keeps `backupFailed` on the window and decides whether a closing
 * window is let go.
 */
import { join } from 'node:path'
import { linkTarget } from '#domain/document/link-target'
import type { DesktopRequests, FileToSave, Topic } from '#protocol'
import { canWriteIn } from './backups'
import { printPdf } from './print-pdf'
import type { Program } from './program'
import { saveFile } from './save-file'
import type { AppWindow } from './windows'

/**
 * Mapped over every request, so a new one in the protocol doesn't compile until it has a handler
 * here.
 */
type Handlers = {
  [K in keyof DesktopRequests]: (program: Program, window: AppWindow, params: DesktopRequests[K]) => unknown
}

/**
 * Compares length, then part by part in order. A window without a topic matches nothing, not even
 * an empty topic.
 */
const sameTopic = (a: Topic | undefined, b: Topic) =>
  a?.length === b.length && b.every((part, index) => part === a[index])

/** No configuration is nearly as long. */
const longestConfig = 100_000

async function fetchText(url: string): Promise<string> {
  if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('Configurations come from the web only')
  const response = await fetch(url, { cache: 'no-cache', signal: AbortSignal.timeout(15_000) })
  const text = await response.text()
  if (!response.ok || text.length > longestConfig) throw new Error('The configuration could not be loaded')
  return text
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

/**
 * Writes the snapshot first and the readable copy second, so a failure of the copy leaves the
 * snapshot in place. Any failure in the block, listing included, marks the window and is told to
 * the page instead of being thrown.
 */
async function backUp(program: Program, window: AppWindow, params: DesktopRequests['backup-document']): Promise<void> {
  const { settings, snapshots, readable, host, windows } = program
  const folder = settings.get('backups.path')
  const bookmark = settings.get('backups.bookmark')
  // Access to the chosen folder has to be open before the copy is written; the `finally` block
  // ends it whether or not the writing worked.
  const closeBookmark = bookmark === undefined ? undefined : host.openBookmark(bookmark)
  try {
    await snapshots.write(params.draftId, params.document, params.accountId)
    if (folder !== undefined) await readable.write(join(folder, program.backupsName), params)
    window.backupFailed = false
    if (params.closeAfter) windows.release(window)
    else windows.send(window, ['snapshots-listed', { snapshots: await snapshots.list(params) }])
  } catch (error) {
    window.backupFailed = true
    // After a failure a closing window stays open with its unsaved text, unless it was already
    // allowed to go without a backup.
    if (params.closeAfter && window.mayCloseWithoutBackup) windows.release(window)
    else windows.send(window, ['snapshot-write-failed', { message: messageOf(error) }])
  } finally {
    closeBookmark?.()
  }
}

/**
 * Both outcomes reach the page as messages; a failed save does not reject the request.
 */
async function save(program: Program, window: AppWindow, file: FileToSave): Promise<void> {
  try {
    const path = await saveFile(program, window.shell, file)
    program.windows.send(window, ['save-finished', { path }])
  } catch (error) {
    program.windows.send(window, ['file-save-failed', { message: messageOf(error) }])
  }
}

/** What each request of a page leads to. An error that is thrown reaches the page that asked. */
export const pageRequests: Handlers = {
  'switch-topic': async ({ windows }, window, params) => {
    const { topic, init, newWindow, urlSuffix } = params
    // `init` skips the search, so a window that is starting always takes its topic itself. A match
    // that isn't a draft changes nothing: the topic opens in a new window or in this one.
    const other = init ? undefined : windows.all.find((one) => one !== window && sameTopic(one.topic, topic))
    // Two windows of one draft would only be in each other's way.
    if (other && topic[0] === 'drafts') other.shell.focus()
    else if (newWindow) await windows.open({ topic, query: urlSuffix })
    else {
      window.topic = topic
      windows.send(window, ['switch-topic', { ...params, appOk: true }])
    }
  },
  'backup-document': backUp,
  'choose-backup-folder': async ({ host, settings, windows, backupsName }, window) => {
    const chosen = await host.askForFolder(window.shell, 'Choose')
    if (!chosen) return
    // Tried before anything is stored, so an unusable folder leaves the earlier choice in force.
    if (!(await canWriteIn(join(chosen.path, backupsName)))) {
      windows.send(window, ['backup-folder-unusable', {}])
      return
    }
    // Path and bookmark are set together, since `backUp` opens the one in order to write to the
    // other. Old failures then no longer count for any window.
    settings.set({ 'backups.path': chosen.path, 'backups.bookmark': chosen.bookmark })
    for (const one of windows.all) one.backupFailed = false
    windows.broadcast(['backup-folder-chosen', { path: chosen.path }])
  },
  'list-snapshots': async ({ snapshots, windows }, window, reader) =>
    windows.send(window, ['snapshots-listed', { snapshots: await snapshots.list(reader) }]),
  'read-snapshot': async ({ snapshots, windows }, window, { draftId, fileName, ...reader }) => {
    try {
      const content = await snapshots.read(draftId, fileName, reader)
      windows.send(window, ['snapshot-read', { draftId, fileName, content }])
    } catch (error) {
      windows.send(window, ['snapshot-read-failed', { draftId, fileName, message: messageOf(error) }])
    }
  },
  'save-file': save,
  'print-pdf': async (program, window, { name, content }) => {
    let printed: string
    try {
      printed = await printPdf(content)
    } catch (error) {
      // The page hears of it twice: by this message and by the rejected request. Saving is not
      // tried then.
      program.windows.send(window, ['print-failed', {}])
      throw error
    }
    await save(program, window, { name, extension: 'pdf', content: printed, isBinary: true })
  },
  'show-menu': (program, window, { menus }) => program.showMenu(window, menus),
  'quit-now': ({ windows }, window) => windows.release(window),
  'set-theme': ({ host }, _window, { preference }) => host.setTheme(preference),
  'fetch-client-config': async ({ windows }, window, { url }) => {
    // Any failure, be it a wrong scheme, a timeout or too long a text, becomes an undefined
    // `source`, so the page gets its message in each case.
    const source = await fetchText(url).catch(() => undefined)
    windows.send(window, ['client-config-fetched', { source }])
  },
  'open-external-url': ({ host, config }, _window, { url }) => {
    const target = linkTarget(url)
    if (target === undefined) throw new Error('Only addresses of the web and of mail are opened')
    // A target such as "/help" is a path of the web application and is completed with its
    // configured address; others go on as they are.
    host.openOutside(target.startsWith('/') ? new URL(target, config.effective.webUrl).href : target)
  },
  'show-video': ({ showVideo }, _window, { id, title }) => showVideo(id, title),
  'check-updates': ({ updates }) => updates.check(),
  'install-update': ({ updates }) => updates.install(),
  'restart-app': ({ host }) => host.restart(),
}
