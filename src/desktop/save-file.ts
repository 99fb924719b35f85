/*
 * Asks where an exported file should go, writes it there, and remembers the folder for the next
 * file of the same kind. The bytes come either from the request itself, as text or base64, or from
 * a web address that is fetched and streamed to disk. Both ways end in `writeSafely`, and the
 * folder is stored after the write has succeeded.
 */
import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { FileToSave } from '#protocol'
import { writeSafely } from './files'
import type { ShellHost, ShellWindow } from './host/types'
import { logger } from './log'
import type { SettingsStore } from './settings-store'

const log = logger('save-file')

/**
 * The ending is compared without regard to case: "Plan.PDF" with "pdf" stays, "Plan" becomes
 * "Plan.pdf", and an empty extension adds nothing.
 */
const withExtension = (name: string, extension: string) => {
  const ending = extension && `.${extension}`
  return ending && !name.toLowerCase().endsWith(ending.toLowerCase()) ? name + ending : name
}

/** Replaces the file only by a whole one: a refusal or a cut line leaves what stood there. */
export async function download(url: string, path: string): Promise<void> {
  if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('Only files of the web can be saved')
  const response = await fetch(url)
  if (!response.ok || !response.body) throw new Error(`The server answered ${response.status}`)
  // `fetch` hands over the body unpacked while content-length counts the packed bytes, so the two
  // can't be compared for an encoded answer.
  const isPacked = response.headers.has('content-encoding')
  const expected = isPacked ? undefined : response.headers.get('content-length')
  const { body } = response
  await writeSafely(path, async (file) => {
    let length = 0
    for await (const chunk of body as unknown as AsyncIterable<Uint8Array>) {
      await file.writeFile(chunk)
      length += chunk.length
    }
    if (expected !== null && expected !== undefined && length !== Number(expected))
      throw new Error('The connection was cut off')
  })
}

/** Returns where the file lies, or nothing when the writer changed her mind. */
export async function saveFile(
  { host, settings }: { host: ShellHost; settings: SettingsStore },
  window: ShellWindow,
  { name, extension, kind = 'export', content, isBinary, url }: FileToSave,
): Promise<string | undefined> {
  const folders = settings.get('save.folders')
  const folder = folders?.[kind] ?? host.folders.documents
  const chosen = await host.askWhereToSave(window, { folder, name: withExtension(name, extension), extension })
  if (chosen === undefined) return undefined
  const path = withExtension(chosen, extension)
  // The dialog knows nothing of a name that it didn't see.
  if (path !== chosen && existsSync(path) && !(await host.askWhether(window, `${path} exists already.`, 'Replace')))
    return undefined
  await mkdir(dirname(path), { recursive: true })
  // Content is tested against undefined, so an empty text still writes an empty file; it also wins
  // over a url.
  if (content !== undefined)
    await writeSafely(path, (file) => file.writeFile(isBinary ? Buffer.from(content, 'base64') : content))
  else if (url !== undefined) await download(url, path)
  settings.set({ 'save.folders': { ...folders, [kind]: dirname(path) } })
  log.info(`saved a file of the kind ${kind}`)
  return path
}
