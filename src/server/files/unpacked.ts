import { Unzip, UnzipInflate, UnzipPassThrough } from 'fflate'
import { invalid, Refusal } from '../refusal'

/** More than the text of any book has; a small file can unpack to gigabytes. */
const mostUnpacked = 40 * 1024 * 1024
const step = 16 * 1024

/** Of a zip file those that are asked for. Counts what comes out, since the file's own figures may lie. */
export function unpacked(bytes: Uint8Array, isWanted: (name: string) => boolean): Record<string, Uint8Array> {
  const files = new Map<string, Uint8Array[]>()
  let size = 0
  const unzip = new Unzip((file) => {
    if (!isWanted(file.name) || files.has(file.name)) return
    const chunks: Uint8Array[] = []
    files.set(file.name, chunks)
    file.ondata = (error, chunk) => {
      if (error) throw error
      size += chunk.length
      if (size > mostUnpacked) throw new Refusal('too-large', 'This file is too long for one document.')
      chunks.push(chunk)
    }
    file.start()
  })
  unzip.register(UnzipInflate)
  unzip.register(UnzipPassThrough)
  try {
    for (let at = 0; at < bytes.length; at += step) {
      unzip.push(bytes.subarray(at, at + step), at + step >= bytes.length)
    }
  } catch (error) {
    if (error instanceof Refusal) throw error
    throw invalid('This file can’t be read: it is damaged.')
  }
  return Object.fromEntries(Array.from(files, ([name, chunks]) => [name, Buffer.concat(chunks)]))
}
