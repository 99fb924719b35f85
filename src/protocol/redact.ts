import { errorStatus } from './errors'

/** How every API key begins, so that it is known wherever it turns up. */
export const apiKeyPrefix = 'velmora_key_'

const removed = '[removed]'
const secretField = /token|password|secret|csrf|verifier|otp$|apikey|authorization|cookie|code$/i
/** What people typed into dialogs, and the query of the page's first address. */
const secretBranches = new Set(['forms', 'startParams', 'startQueryParams', 'reauthRequest'])
/** Tokens and keys are long and random, with digits among the letters; ids have hyphens and stay. */
const longWord = /\w{22,}/g

const isRandom = (word: string) => /\d/.test(word) || word.startsWith(apiKeyPrefix)

const redactText = (text: string) => text.replace(longWord, (word) => (isRandom(word) ? removed : word))

function redactField(key: string, value: unknown): unknown {
  if (secretBranches.has(key)) return removed
  if (secretField.test(key) && (typeof value === 'string' || typeof value === 'number')) {
    return typeof value === 'string' && Object.hasOwn(errorStatus, value) ? value : removed
  }
  return redact(value)
}

/**
 * A copy of a state or an event without anything that opens a door. Everything that leaves the page for a report goes
 * through here, and the server does it once more.
 */
export function redact(value: unknown): unknown {
  if (typeof value === 'string') return redactText(value)
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(redact)
  if (value instanceof Set) return new Set(Array.from(value, redact))
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [redactText(key), redactField(key, inner)]))
}
