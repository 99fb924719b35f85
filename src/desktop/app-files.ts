/*
 * Turns a path that the desktop page asks for into a file of the built page, with the headers to
 * send along. A path is first resolved within the folder; html is then fitted to the edition and
 * gets a content policy, while other files go out as they are.
 */
import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Edition } from '#domain/document'
import type { ClientConfig } from '#protocol/client-config'
import { contentPolicy, fileTypes, pageOfEdition } from '#protocol/page-files'
import { isInside } from './files'
import type { PageFile } from './host/types'

const indexFile = 'index.html'

/** The file below the folder that a path of the application means; nothing where there is none. */
export function resolveAppFile(folder: string, path: string): string | undefined {
  try {
    const wanted = join(folder, decodeURIComponent(path))
    if (!isInside(folder, wanted)) return undefined
    if (existsSync(wanted) && statSync(wanted).isFile())
      return isInside(folder, realpathSync(wanted)) ? wanted : undefined
    // A path such as `/desk` is a place within the page and gets the index, but a missing
    // `/part.js` gets nothing. For `/` the extension is the folder's own.
    return ['', '.html', '.asar'].includes(extname(wanted)) ? join(folder, indexFile) : undefined
  } catch {
    // Badly encoded paths such as `%` throw while decoding and end here.
    return undefined
  }
}

/** Hands out the built page, and nothing beside it. */
export function appFiles(folder: string, edition: Edition, { apiUrl, socketUrl, filesUrl }: ClientConfig) {
  // Files are compared by their real paths, so a folder reached through a link must be resolved
  // too.
  const root = realpathSync(folder)
  const services = [...new Set([apiUrl, socketUrl, filesUrl].map((url) => new URL(url).origin))]
  return (path: string): PageFile | undefined => {
    const file = resolveAppFile(root, path)
    if (!file) return undefined
    const extension = extname(file)
    const headers = { 'content-type': fileTypes[extension] ?? 'application/octet-stream' }
    if (extension !== '.html') return { content: readFileSync(file), headers }
    const html = pageOfEdition(readFileSync(file, 'utf8'), edition)
    return {
      content: Buffer.from(html),
      headers: { ...headers, 'content-security-policy': contentPolicy(html, { services }) },
    }
  }
}
