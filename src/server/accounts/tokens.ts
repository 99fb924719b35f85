import { createHash, createHmac, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { Turns } from '../turns'

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/**
 * Random letters that are the right to what they name; 24 of them hold more than 140 bits, so nobody counts who tries
 * others: all who share a network address would be shut out with whoever does. There is always a digit among them, by
 * which reports know a token from a long word.
 */
export function newToken(length = 24): string {
  let token = ''
  while (token.length < length) {
    for (const byte of randomBytes(length)) {
      // Bytes beyond the last full round of the alphabet would make its first letters more likely.
      if (byte < 248 && token.length < length) token += letters[byte % letters.length]
    }
  }
  return /\d/.test(token) ? token : newToken(length)
}

/** How a token that opens something is stored and looked up. */
export const hashToken = (token: string): string => createHash('sha256').update(token).digest('hex')

/** Every session token has one CSRF token, which can be told to the page and says nothing about the other. */
export const csrfTokenOf = (token: string): string => createHmac('sha256', token).update('csrf').digest('base64url')

export const sameText = (one: string, other: string): boolean => {
  const [a, b] = [Buffer.from(one), Buffer.from(other)]
  return a.length === b.length && timingSafeEqual(a, b)
}

const cost = 2 ** 15
/** Node has four threads for hashing and for the way to the disk together: some are always left for what people save. */
const hashing = new Turns(2)
const derive = (password: string, salt: Buffer, length: number, N: number): Promise<Buffer> =>
  new Promise((resolve, reject) => {
    scrypt(password.normalize('NFKC'), salt, length, { N, maxmem: 256 * N * 8 }, (error, key) =>
      error ? reject(error) : resolve(key),
    )
  })

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  const key = await hashing.take(() => derive(password, salt, 32, cost))
  return `scrypt$${cost}$${salt.toString('base64')}$${key.toString('base64')}`
}

const nobodysPassword = hashPassword(newToken())

/**
 * Takes as long without a stored password, so that nobody learns which accounts exist. `mayTry` is asked when the turn has
 * come, and throws when it's no longer allowed.
 */
export async function passwordMatches(
  password: string,
  stored: string | undefined,
  mayTry: () => void,
): Promise<boolean> {
  const [, rounds, salt, key] = (stored ?? (await nobodysPassword)).split('$')
  const expected = Buffer.from(key!, 'base64')
  const given = await hashing.take(() => {
    mayTry()
    return derive(password, Buffer.from(salt!, 'base64'), expected.length, Number(rounds))
  })
  return timingSafeEqual(given, expected) && stored !== undefined
}
