export interface FormPart {
  content: Buffer
  /** Only files have one. */
  fileName?: string
}

/** More than any form of ours has. */
const mostParts = 10
const headEnd = '\r\n\r\n'

/** Browsers write these three signs so in the names of fields and files. */
const escapedSigns: Readonly<Record<string, string>> = { '%22': '"', '%0D': '\r', '%0A': '\n' }

function valueIn(head: string, name: string): string | undefined {
  const value = new RegExp(`[; ]${name}="([^"]*)"`, 'i').exec(head)?.[1]
  return value?.replace(/%(?:22|0D|0A)/g, (sign) => escapedSigns[sign]!)
}

/**
 * The parts of a form with files, by their names; nothing when it can't be read. They are views of the given bytes, so
 * that fifty megabytes take no longer than five: Node's own reader would hold everybody up for a second.
 */
export function formParts(bytes: Buffer, type: string): Map<string, FormPart> | undefined {
  const [, quoted, plain] = /;\s*boundary=(?:"([^"]{1,70})"|([^\s;]{1,70}))/i.exec(type) ?? []
  const boundary = `--${quoted ?? plain}`
  const parts = new Map<string, FormPart>()
  let start = bytes.indexOf(boundary)
  while (start >= 0 && parts.size < mostParts) {
    start += boundary.length
    if (bytes.toString('latin1', start, start + 2) === '--') return parts
    const content = bytes.indexOf(headEnd, start)
    const end = content < 0 ? -1 : bytes.indexOf(`\r\n${boundary}`, content + headEnd.length - 2)
    if (end < 0) return undefined
    const head = bytes.toString('utf8', start, Math.min(content, start + 10_000))
    const [name, fileName] = [valueIn(head, 'name'), valueIn(head, 'filename')]
    if (name === undefined || parts.has(name)) return undefined
    parts.set(name, {
      content: bytes.subarray(content + headEnd.length, end),
      ...(fileName !== undefined && { fileName }),
    })
    start = end + 2
  }
  return undefined
}
