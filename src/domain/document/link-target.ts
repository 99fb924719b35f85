/**
 * The address that a link may open: web, mail and the application's own paths; a text without a scheme is a web address.
 * Nothing for any other, however it is spelled: such links stay text, because they could run code or start programs.
 */
export function linkTarget(link: string): string | undefined {
  // Browsers pass over line breaks and tabs in an address.
  const address = link.replace(/[\t\r\n]/g, '').trim()
  if (address.startsWith('/')) return /^\/[/\\]/.test(address) ? undefined : address
  const scheme = /^([a-z][a-z\d+.-]*):(?!\d)/i.exec(address)?.[1]?.toLowerCase()
  const url = scheme ? address : `https://${address}`
  // Chromium 156 takes a blank in the name of a machine for a part of it.
  if (!URL.canParse(url) || /^https?:\/*[^/?#]*\s/i.test(url)) return undefined
  return ['http:', 'https:', 'mailto:'].includes(new URL(url).protocol) ? url : undefined
}

/** Whether somebody who types this means an address, and not a name or a word. */
export const isAddress = (text: string): boolean => /[.:/]/.test(text) && linkTarget(text) !== undefined
