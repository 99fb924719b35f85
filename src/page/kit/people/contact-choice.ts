import { assistantAccountId, type Id } from '#domain/ids'
import { isMailAddress, plainMailAddress } from '#domain/mail-address'
import { asTyped, fuzzySearch } from '../search/fuzzy-search'

/** Somebody who is chosen or offered: known by the first of these that is there. */
export interface ContactKey {
  accountId?: Id
  contactId?: Id
  groupId?: Id
  email?: string
}

export interface ContactChoice extends ContactKey {
  name?: string
  description?: string
  phoneNumber?: string
  image?: string
  color?: string
  /** Of a group. */
  members?: readonly { name?: string; email?: string }[]
}

export const contactKey = ({ accountId, contactId, groupId, email }: ContactKey): string =>
  accountId ?? contactId ?? (groupId === undefined ? (email ?? '').toLowerCase() : `group-${groupId}`)

/** Only what an entry is known by. */
export function reduced({ accountId, contactId, groupId, email }: ContactKey): ContactKey {
  if (accountId !== undefined) return { accountId }
  if (contactId !== undefined) return { contactId }
  return groupId !== undefined ? { groupId } : { email: email ?? '' }
}

export const canBeReached = ({ accountId, groupId, email }: ContactChoice): boolean =>
  accountId !== undefined || groupId !== undefined || isMailAddress(email)

export function contactLabel({ name, email, description, contactId, groupId, members = [] }: ContactChoice): string {
  const label = name || email || ''
  if (groupId !== undefined) return `${label} (${members.length} ${members.length === 1 ? 'person' : 'people'})`
  return contactId !== undefined && description ? `${label} (${description})` : label
}

/** The address, or a group's first ones. */
export function contactDetail({ email, groupId, members = [] }: ContactChoice): string {
  if (groupId === undefined) return email ?? ''
  const addresses = members.slice(0, 2).map((member) => member.email)
  return addresses.join(' ') + (members.length > 2 ? `, +${members.length - 2} more` : '')
}

const searched = ['name', 'email', 'description', 'phoneNumber'] as const

/** All of them for a blank text, else those that match it, best first. */
export const findContacts = (query: string, choices: readonly ContactChoice[]): readonly ContactChoice[] =>
  query.trim() === '' ? choices : fuzzySearch(query, searched, choices, asTyped).map(({ item }) => item)

/** Those who may be offered: the assistant and contacts without an address are left out. */
export const offered = (choices: readonly ContactChoice[]): ContactChoice[] =>
  choices.filter((choice) => choice.accountId !== assistantAccountId && canBeReached(choice))

/** Those whom no letter reaches. */
export const unreached = (choices: readonly ContactChoice[]): ContactChoice[] =>
  choices.filter((choice) => choice.accountId !== assistantAccountId && !canBeReached(choice))

/** What a pasted list brings: addresses, each once, and what is none. */
export function splitAddresses(text: string): { pieces: number; valid: string[]; rest: string[] } {
  const pieces = text
    .split(/[,;\s]+/)
    .map(plainMailAddress)
    .filter(Boolean)
  const each = [...new Set(pieces)]
  return {
    pieces: pieces.length,
    valid: each.filter(isMailAddress),
    rest: each.filter((piece) => !isMailAddress(piece)),
  }
}
