import { decodeFromOutside } from '#protocol'

export const linkScheme = 'velmorapro'

export interface DeepLink {
  path: string
  params: Readonly<Record<string, unknown>>
}

/** The first of some texts that is a link to the program, as the system puts it on the command line. */
export const linkAmong = (texts: readonly string[]): string | undefined =>
  texts.find((text) => text.startsWith(`${linkScheme}://`))

function decodeParams(text: string): Readonly<Record<string, unknown>> {
  try {
    const value = decodeFromOutside(Buffer.from(decodeURIComponent(text), 'base64').toString())
    return typeof value === 'object' && !Array.isArray(value) && !(value instanceof Set)
      ? (value as Record<string, unknown>)
      : {}
  } catch {
    return {}
  }
}

/** What can't be read arrives as a link without parameters. */
export function parseLink(link: string): DeepLink {
  const [, address = '', encoded = ''] = /^\w+:\/\/([^?]*)(?:\?params=([^&]*))?/.exec(link) ?? []
  const path = address.replace(/(?<!\/)\/+$/, '')
  const params = decodeParams(encoded)
  if (path !== 'configure') return { path, params }
  const configUrl = new URLSearchParams(link.slice(link.indexOf('?') + 1)).get('config-url')
  return { path, params: { ...params, configUrl: configUrl ?? undefined } }
}
