import type { Id } from '#domain/ids'
import type { ElementFormat, Paragraph, SceneNumber } from './types'

type Suffix = readonly number[]

const lastLetter = 25

/** After Z it goes on with a second letter: ZA, ZB. */
const pastZ = (part: number): number[] => (part > lastLetter ? [lastLetter, ...pastZ(part - lastLetter - 1)] : [part])

const letterText = (part: number): string =>
  part < 0
    ? 'a'.repeat(-part)
    : pastZ(part)
        .map((letter) => String.fromCharCode(65 + letter))
        .join('')

/** Letters read in front of a number, as they stand behind the number before it. */
function lettersAfter([first = 0, ...others]: Suffix, hasNumber: boolean): Suffix {
  const suffix: number[] = []
  for (const part of others.map((part) => part - 1)) {
    const last = suffix.at(-1)
    if (part < 0 && last !== undefined && last < 0) suffix[suffix.length - 1] = last + part
    else suffix.push(part)
  }
  suffix.reverse()
  if (!hasNumber) {
    const start = suffix[0]
    if (start !== undefined && start < 0) suffix[0] = start - 1
    else suffix.unshift(-1)
  }
  return [...suffix, first]
}

/** The other way round; for a number that doesn't exist, the place before 1, one letter less says the same. */
function lettersInFront(suffix: Suffix, hasNumber: boolean): Suffix {
  if (suffix.length < 2) return suffix
  const others = suffix.slice(0, -1).reverse()
  const letters = [suffix.at(-1)!, ...others.flatMap((part) => (part < 0 ? Array<number>(-part).fill(0) : [part + 1]))]
  return hasNumber ? letters : letters.slice(0, -1)
}

/** Nobody numbers scenes with more letters and digits. */
const longest = 50

/** Reads 12, 12A, A12 or 12aA. Any other text is kept as it is. */
export function parseSceneNumber(text: string): SceneNumber {
  const found = text.length <= longest ? /^([A-Za]*)(?:(\d+)([A-Za]*))?$/.exec(text) : undefined
  const [, front = '', digits, behind = ''] = found ?? []
  if (!found || (front && behind)) return { unreadable: text }
  const letters = (front || behind).match(/[A-Z]|a+/g) ?? []
  const suffix = letters.map((letter) => (letter[0] === 'a' ? -letter.length : letter.charCodeAt(0) - 65))
  if (digits === undefined) return suffix.length ? { suffix } : {}
  const number = Number(digits)
  if (!front) return { number, ...(suffix.length && { suffix }) }
  const before = number > 1 ? { number: number - 1 } : {}
  return { ...before, suffix: lettersAfter(suffix, number > 1), lettersBefore: true }
}

/**
 * A scene number as it is printed, in the style of the scene headings' format, else as the writer put its letters.
 * The format's prefix and padding hold over those that the number was assigned with.
 */
export function formatSceneNumber(
  sceneNumber: SceneNumber,
  format?: Pick<ElementFormat, 'numberStyle' | 'numbers'>,
): string {
  const { number, suffix = [], unreadable, lettersBefore, omittedCount = 0, increment } = sceneNumber
  if (unreadable !== undefined) return unreadable
  const { prefix = '', digits = 0 } = format?.numbers ?? sceneNumber
  const letters = lettersInFront(suffix, number !== undefined)
  const wantsFront = format?.numberStyle ? format.numberStyle === 'letters-before' : lettersBefore
  // Beyond Z there is no form with the letters in front that could be read again.
  const inFront = wantsFront && letters.length > 0 && letters.every((part) => part <= lastLetter)
  const shown = inFront ? (number ?? 0) + 1 : number
  const padded = (value: number) => prefix + String(value).padStart(digits, '0')
  const start = shown === undefined ? undefined : shown + (increment ? 1 : 0)
  const numberText =
    start === undefined ? '' : omittedCount > 0 ? `${padded(start)}-${padded(start + omittedCount)}` : padded(start)
  return inFront ? letters.map(letterText).join('') + numberText : numberText + suffix.map(letterText).join('')
}

/** Which of two numbers comes first: 12, 12aA, 12A, 12AA, 12B, 13. */
export function compareSceneNumbers(a: SceneNumber, b: SceneNumber): number {
  const [own, other] = [a, b].map(({ number = 0, suffix = [] }) => [number, ...suffix]) as [number[], number[]]
  const index = own.findIndex((part, place) => part !== other[place])
  return index < 0 ? own.length - other.length : own[index]! - (other[index] ?? Number.NEGATIVE_INFINITY)
}

const withLast = (suffix: Suffix, change: (last: number) => number) => [
  ...suffix.slice(0, -1),
  change(suffix.at(-1) ?? 0),
]

/** The number of the scene at an index, from 0, in a run of new ones between two that are numbered. */
export function sceneNumberBetween(
  before: SceneNumber | undefined,
  after: SceneNumber | undefined,
  index: number,
): Pick<SceneNumber, 'number' | 'suffix'> {
  if (!after) return { number: (before?.number ?? 0) + index + 1 }
  const next = after.suffix ?? []
  if (!before) return { suffix: [(next[0] ?? 0) - 1, ...pastZ(index + (next[1] ?? 0)), ...next.slice(2)] }

  const own = before.suffix ?? []
  const onward = () => withLast(own, (last) => last + 1 + index)
  const within = (): Suffix => {
    if (before.number !== after.number || own.length > next.length) {
      if (before.number === undefined && own.length === 1) return [...own, index]
      return own.length ? onward() : [index]
    }
    if (own.length === next.length) {
      const sameStart = own.slice(0, -1).every((part, place) => part === next[place])
      return sameStart ? [...own, index] : onward()
    }
    const secondLast = next.at(-2) ?? 0
    return [...own, secondLast < 0 ? secondLast - 1 : -1, index]
  }
  return { ...(before.number !== undefined && { number: before.number }), suffix: within().flatMap(pastZ) }
}

interface NumberingOptions {
  prefix?: string
  digits?: number
  /** Where the paragraphs keep an assigned number. */
  field?: string
}

/**
 * Numbers for the paragraphs that have none, by id, so that they sort between those that are assigned. Numbers that
 * nobody can read are passed over.
 */
export function assignSceneNumbers(
  paragraphs: readonly Paragraph[],
  { prefix, digits, field = 'sceneNumber' }: NumberingOptions = {},
): Record<Id, SceneNumber> {
  const assigned: Record<Id, SceneNumber> = {}
  let before: SceneNumber | undefined
  let run: Paragraph[] = []
  const finishRun = (after?: SceneNumber) => {
    run.forEach(({ id }, index) => {
      assigned[id] = {
        ...sceneNumberBetween(before, after, index),
        ...(prefix && { prefix }),
        ...(digits && { digits }),
      }
    })
    run = []
  }
  for (const paragraph of paragraphs) {
    const own = paragraph[field] as SceneNumber | undefined
    if (!own) run.push(paragraph)
    else if (own.unreadable === undefined) {
      finishRun(own)
      before = own
    }
  }
  finishRun()
  return assigned
}
