import { fetchPublic } from './adapters/public-web'
import type { Context } from './context'
import { scriptView } from './views'

const limits = { limit: 20 * 1024 * 1024, timeout: 10_000 }

const inText = /^data:image\/[\w+.-]+;base64,([\w+/=\s]+)$/
/** Where a script's pictures are read. */
const ofScript = /^\/images\/scripts\/([\w-]+)\/([\w.%-]+)$/

const toFile = (bytes: Uint8Array) => new File([new Uint8Array(bytes)], 'picture')

/**
 * The picture that a pasted text names: it stands in the text itself, on the open web, or in another script that this
 * writer can read. Nothing when there is none to be had.
 */
export async function fetchPicture(context: Context, source: string): Promise<File | undefined> {
  const [, encoded] = inText.exec(source) ?? []
  if (encoded) return toFile(Buffer.from(encoded, 'base64'))
  const [, scriptId, imageKey] = ofScript.exec(source) ?? []
  try {
    if (scriptId && imageKey) {
      const isSeen = scriptView(context.viewer, scriptId) !== undefined
      const bytes = isSeen ? context.services.pictures.read(scriptId, decodeURIComponent(imageKey)) : undefined
      return bytes && toFile(bytes)
    }
    return /^https?:/.test(source) ? toFile((await fetchPublic(source, limits)).bytes) : undefined
  } catch {
    return undefined
  }
}
