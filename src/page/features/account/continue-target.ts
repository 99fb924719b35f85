import type { AppDb } from '#page/core'

/**
 * The address that somebody came for before signing in. It comes from outside, so it may lead only to a path of this
 * site or to one of its own servers.
 */
export function continueTarget(db: AppDb): string | undefined {
  const wanted = db.continueAt ?? db.env.storedValues?.['continue-at']
  if (typeof wanted !== 'string') return undefined
  // Browsers drop tabs and line ends, so a blank may hide a second "/".
  if (/^\/(?![/\\\s])/.test(wanted)) return wanted
  const { webUrl, apiUrl } = db.env.clientConfig ?? {}
  const own = [webUrl, apiUrl].filter((url) => url !== undefined).map((url) => new URL(url).origin)
  return URL.canParse(wanted) && own.includes(new URL(wanted).origin) ? wanted : undefined
}
