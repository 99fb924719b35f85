/** A UUID in lower case, unless the record that holds it says otherwise. */
export type Id = string

/** Milliseconds since 1970, UTC. */
export type Time = number

/** 'yyyy-MM-dd', without a time zone. */
export type Day = string

/** The account of the assistant, by which it speaks and edits. Nobody signs in with it, and no one writes to it. */
export const assistantAccountId: Id = 'XmvwAP'
export const assistantName = 'Assistant'

const uuidPattern = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/

export const isUuid = (value: unknown): value is Id => typeof value === 'string' && uuidPattern.test(value)

const hexadecimal = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))

const uuidOf = (digits: string, version: 4 | 8): Id =>
  digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12})$/, `$1-$2-${version}$3-8$4-$5`)

/** Made of random bytes, since browsers have `crypto.randomUUID` only over https and for the machine itself. */
export function newId(): Id {
  let digits = ''
  for (const byte of crypto.getRandomValues(new Uint8Array(16))) digits += hexadecimal[byte]
  return uuidOf(digits, 4)
}

/** The same id on every machine for what was made of the same things: so that two who make it at once make one. */
export function idMadeOf(...sources: readonly string[]): Id {
  const parts = [0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a]
  for (const letter of sources.join(' '))
    for (const [index, part] of parts.entries())
      parts[index] = Math.imul(part ^ letter.codePointAt(0)!, 0x9e3779b1 + 2 * index) ^ (part >>> 15)
  const digits = parts.map((part) => (part >>> 0).toString(16).padStart(8, '0')).join('')
  return uuidOf(digits, 8)
}
