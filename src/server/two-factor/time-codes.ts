import { createHmac, randomBytes } from 'node:crypto'

const period = 30_000
const digits = 6

/** The code for one period of half a minute, as authenticator apps calculate it. */
export function timeCode(secret: Buffer, step: number): string {
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(step))
  const digest = createHmac('sha1', secret).update(counter).digest()
  const offset = digest.at(-1)! & 0xf
  return String((digest.readUInt32BE(offset) & 0x7fffffff) % 10 ** digits).padStart(digits, '0')
}

/**
 * The period that a code belongs to, when it is a recent one after `last`: clocks go wrong by some seconds, and no code
 * counts twice.
 */
export function stepOfCode(secret: Buffer, code: string, last = 0, now = Date.now()): number | undefined {
  const current = Math.floor(now / period)
  return [current, current - 1, current + 1].find((step) => step > last && timeCode(secret, step) === code)
}

export const newSecret = (): Buffer => randomBytes(20)

const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

/** As apps want a secret written; its length is a multiple of five bytes. */
export function base32(bytes: Buffer): string {
  const bits = [...bytes].map((byte) => byte.toString(2).padStart(8, '0')).join('')
  return (bits.match(/.{5}/g) ?? []).map((five) => alphabet[Number.parseInt(five, 2)]).join('')
}
