import { isMailAddress } from '#domain/mail-address'
import type { Translate } from '#page/core'

/** How many people can be invited before there is anything to show them. */
export const mostInvitations = 3

/** The addresses that were typed, and by place what is wrong with them; empty lines are nobody's fault. */
export function checkInviteEmails(
  typed: readonly string[],
  translate: Translate,
): { emails: string[]; errors: Record<number, string> } {
  const addresses = typed.map((text) => text.trim().toLowerCase())
  const emails = addresses.filter(Boolean)
  const fault = (address: string, place: number): string | undefined => {
    if (!address) return undefined
    if (place >= mostInvitations)
      return translate('welcome.too-many', 'You can add up to %1 collaborators here.', [mostInvitations])
    if (!isMailAddress(address)) return translate('welcome.no-address', 'Enter a valid email address.')
    if (emails.filter((other) => other === address).length > 1)
      return translate('welcome.twice', 'You’ve already added this email address.')
    return undefined
  }
  const faults = addresses.map((address, place) => [place, fault(address, place)] as const)
  return { emails, errors: Object.fromEntries(faults.filter((entry): entry is [number, string] => !!entry[1])) }
}
