/** A piece that only the older text has (-1), that both have (0), or that only the newer one has (1). */
export type DiffStep = readonly [side: -1 | 0 | 1, text: string]

/** Ends of pieces in both texts, counted in letters. */
type Place = readonly [older: number, newer: number]

/** A piece that both texts have, or what stands in its place in each; it begins where the one before it ends. */
interface Segment {
  isSame: boolean
  from: Place
  to: Place
}

const pieces = /[\p{L}\p{M}\p{N}'’]+|\s|[^\p{L}\p{M}\p{N}'’\s]/gu

/** Texts that differ in more words than this have little to show each other; looking on would take too long. */
const mostDifferences = 400

/**
 * The places of the words that stay, each as [older, newer], by the shortest way from one text to the other: the
 * greedy algorithm of Eugene Myers.
 */
function commonWords(older: readonly string[], newer: readonly string[]): Place[] {
  const [n, m] = [older.length, newer.length]
  const limit = Math.min(n + m, mostDifferences)
  const middle = limit + 1
  /** How far into the older text each diagonal got. */
  const reached = new Array<number>(2 * limit + 3).fill(0)
  const history: number[][] = []
  for (let steps = 0; steps <= limit; steps++) {
    history.push(reached.slice(middle - steps - 1, middle + steps + 2))
    for (let diagonal = -steps; diagonal <= steps; diagonal += 2) {
      const [below, above] = [reached[middle + diagonal - 1]!, reached[middle + diagonal + 1]!]
      let x = diagonal === -steps || (diagonal !== steps && below < above) ? above : below + 1
      while (x < n && x - diagonal < m && older[x] === newer[x - diagonal]) x++
      reached[middle + diagonal] = x
      if (x >= n && x - diagonal >= m) return wayBack(history, n, m)
    }
  }
  return []
}

function wayBack(history: readonly (readonly number[])[], n: number, m: number): Place[] {
  const common: Place[] = []
  let [x, y] = [n, m]
  for (let steps = history.length - 1; steps >= 0; steps--) {
    const reached = history[steps]!
    const at = (diagonal: number) => reached[diagonal + steps + 1]!
    const diagonal = x - y
    const isInsertion = diagonal === -steps || (diagonal !== steps && at(diagonal - 1) < at(diagonal + 1))
    const from = steps === 0 ? 0 : isInsertion ? at(diagonal + 1) : at(diagonal - 1) + 1
    while (x > from && y > from - diagonal) common.push([--x, --y])
    if (isInsertion) y--
    else x--
  }
  return common.reverse()
}

/** Whether enough of the shorter text is in the other one for a comparison to tell anything; a few words are looked at. */
function haveWordsInCommon(older: readonly string[], newer: readonly string[]): boolean {
  if (older.length + newer.length < 20) return true
  const known = new Set(older)
  const length = (words: readonly string[]) => words.reduce((sum, word) => sum + word.length, 0)
  return 5 * length(newer.filter((word) => word !== ' ' && known.has(word))) >= Math.min(length(older), length(newer))
}

export function commonStart(a: string, b: string): number {
  const shorter = Math.min(a.length, b.length)
  let length = 0
  while (length < shorter && a.charCodeAt(length) === b.charCodeAt(length)) length++
  return length
}

export function commonEnd(a: string, b: string, longest: number): number {
  let length = 0
  while (length < longest && a.charCodeAt(a.length - 1 - length) === b.charCodeAt(b.length - 1 - length)) length++
  return length
}

const isWord = (text: string) => /^[\w'’]+$/.test(text)

/** A word that became a longer or shorter form of itself keeps what both have; another word is another word. */
function keptOfWord(older: string, newer: string): { start: number; end: number } {
  const start = commonStart(older, newer)
  const end = commonEnd(older, newer, Math.min(older.length, newer.length) - start)
  const [kept, shorter, longer] = [start + end, ...[older.length, newer.length].toSorted((a, b) => a - b)] as const
  const isLonger = kept === shorter && 2 * kept >= longer!
  const isForm = (isLonger || 3 * kept >= 2 * longer!) && isWord(older) && isWord(newer)
  return isForm ? { start, end } : { start: 0, end: 0 }
}

class WordDiff {
  constructor(
    private readonly older: string,
    private readonly newer: string,
  ) {}

  private texts({ from, to }: Segment): [older: string, newer: string] {
    return [this.older.slice(from[0], to[0]), this.newer.slice(from[1], to[1])]
  }

  private segments(): Segment[] {
    const { older, newer } = this
    const [oldWords, newWords] = [older.match(pieces) ?? [], newer.match(pieces) ?? []]
    const shorter = Math.min(oldWords.length, newWords.length)
    let head = 0
    while (head < shorter && oldWords[head] === newWords[head]) head++
    let tail = 0
    while (tail < shorter - head && oldWords.at(-1 - tail) === newWords.at(-1 - tail)) tail++
    const inner = [oldWords, newWords].map((words) => words.slice(head, words.length - tail)) as [string[], string[]]
    const common = haveWordsInCommon(...inner) ? commonWords(...inner) : []

    const segments: Segment[] = []
    let end: Place = [0, 0]
    const add = (isSame: boolean, [x, y]: Place) => {
      const last = segments.at(-1)
      const to: Place = [x, y]
      if (x === end[0] && y === end[1]) return
      if (last?.isSame === isSame) last.to = to
      else segments.push({ isSame, from: end, to })
      end = to
    }
    const lengthUpTo = (words: readonly string[], count: number) => {
      let length = 0
      for (let index = 0; index < count; index++) length += words[index]!.length
      return length
    }
    const start = lengthUpTo(oldWords, head)
    add(true, [start, start])
    let [x, y] = [0, 0]
    let [oldEnd, newEnd] = [start, start]
    for (const [nextX, nextY] of common) {
      while (x < nextX) oldEnd += inner[0][x++]!.length
      while (y < nextY) newEnd += inner[1][y++]!.length
      add(false, [oldEnd, newEnd])
      const { length } = inner[0][x++]!
      y += 1
      oldEnd += length
      newEnd += length
      add(true, [oldEnd, newEnd])
    }
    const rest = lengthUpTo(oldWords.slice(oldWords.length - tail), tail)
    add(false, [older.length - rest, newer.length - rest])
    add(true, [older.length, newer.length])
    return segments
  }

  /** How many letters a change touches in the text that it touches more of. */
  private sizeOf(change: Segment): number {
    const { from, to } = change
    const longer = Math.max(to[0] - from[0], to[1] - from[1])
    if (longer > 30) return longer
    const kept = keptOfWord(...this.texts(change))
    return longer - kept.start - kept.end
  }

  /** Whether both only add, or only take away. What stands between them is then nowhere in doubt. */
  private areOfOneSide(...changes: readonly Segment[]): boolean {
    return [0, 1].some((side) => changes.every(({ from, to }) => from[side] === to[side]))
  }

  /** Two changes with less between them than either holds read as one: nobody wants every second word marked. */
  private readable(segments: readonly Segment[]): Segment[] {
    const result: Segment[] = []
    for (const segment of segments) {
      result.push(segment)
      while (result.length > 2) {
        const [before, between, last] = result.slice(-3) as [Segment, Segment, Segment]
        if (last.isSame || this.areOfOneSide(before, last)) break
        if (between.to[0] - between.from[0] >= Math.min(this.sizeOf(before), this.sizeOf(last))) break
        result.splice(-3, 3, { isSame: false, from: before.from, to: last.to })
      }
    }
    return result
  }

  steps(): DiffStep[] {
    return this.readable(this.segments()).flatMap((segment): DiffStep[] => {
      const [older, newer] = this.texts(segment)
      if (segment.isSame) return [[0, older]]
      const { start, end } = keptOfWord(older, newer)
      const steps: DiffStep[] = [
        [0, older.slice(0, start)],
        [-1, older.slice(start, older.length - end)],
        [1, newer.slice(start, newer.length - end)],
        [0, older.slice(older.length - end)],
      ]
      return steps.filter(([, text]) => text !== '')
    })
  }
}

/**
 * How one text became another, as a reader would tell it: in words, and by letters only where a word took another form.
 * What is the same and what is older spell the older text; what is the same and what is newer, the newer one.
 */
export const wordDiff = (older: string, newer: string): DiffStep[] => new WordDiff(older, newer).steps()
