import { isIP } from 'node:net'
import { Refusal } from '../refusal'

/** A whole school may stand behind one address, and guesses at one account may come from anywhere. */
const many = 10
const manysKey = 'all '

/** By this is counted what so many do together. */
export const ofMany = (what: string): string => manysKey + what

/** Who is counted together: one connection with IPv6 comes with billions of addresses, which begin alike. */
export function networkOf(address: string): string {
  if (isIP(address) !== 6) return address
  // "::" stands for as many zeros as are missing.
  const [start = '', end = ''] = address.split('::')
  const [first, last] = [start, end].map((part) => part.split(':').filter(Boolean)) as [string[], string[]]
  const zeros = new Array<string>(8 - first.length - last.length).fill('0')
  return [...first, ...zeros, ...last].slice(0, 4).join(':')
}

/** By this is counted what everybody behind an address does. */
export const ofNetwork = (network: string, what: string): string => ofMany(`${network} ${what}`)

/**
 * So many calls of one kind by one account or from one address, then a pause until the period is over. It goes by the
 * time that this process has run: a machine's clock may be set back, and the pause would last as much longer.
 */
export class Tries {
  private readonly counts = new Map<string, { since: number; count: number }>()

  constructor(
    private readonly limit: number,
    private readonly period: number,
    private readonly sentence = 'Too many attempts. Please wait five minutes and try again.',
  ) {}

  /** Nobody has any. */
  get isClosed(): boolean {
    return this.limit === 0
  }

  private entry(key: string) {
    const entry = this.counts.get(key)
    if (entry && performance.now() - entry.since < this.period) return entry
    this.counts.delete(key)
    return undefined
  }

  private isUsedUp(key: string): boolean {
    const limit = key.startsWith(manysKey) ? this.limit * many : this.limit
    return (this.entry(key)?.count ?? 0) >= limit
  }

  /** Throws while one of the keys has used up its tries. */
  ask(...keys: string[]): void {
    if (keys.some((key) => this.isUsedUp(key))) {
      throw new Refusal('too-many-tries', this.sentence)
    }
  }

  count(...keys: string[]): void {
    if (this.counts.size > 10_000) for (const key of this.counts.keys()) this.entry(key)
    for (const key of keys) {
      const entry = this.entry(key)
      if (entry) entry.count += 1
      else this.counts.set(key, { since: performance.now(), count: 1 })
    }
  }

  forget(...keys: string[]): void {
    for (const key of keys) this.counts.delete(key)
  }
}
