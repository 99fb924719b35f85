/** Somebody of a script, and how much they say. */
export interface Speaker {
  name: string
  lines: number
  gender?: string
}

/** Whoever says no more than this many lines shares a bar with the others. */
const fewLines = 10

const linesOf = (speakers: readonly Speaker[]): number => speakers.reduce((sum, { lines }) => sum + lines, 0)

export interface SpeakingShares<S> {
  /** Each has a bar, whoever says the most first. */
  many: readonly S[]
  few: readonly S[]
  /** Of all of `few` together. */
  fewLines: number
  total: number
  /** Of the longest bar. */
  most: number
}

export function speakingShares<S extends Speaker>(speakers: readonly S[]): SpeakingShares<S> {
  const sorted = speakers.toSorted((a, b) => b.lines - a.lines)
  const many = sorted.filter(({ lines }) => lines > fewLines)
  const few = sorted.slice(many.length)
  const ofFew = linesOf(few)
  return { many, few, fewLines: ofFew, total: linesOf(sorted), most: Math.max(many[0]?.lines ?? 0, ofFew) }
}

export interface GenderShare {
  /** Nothing: nobody has said. */
  gender: string | undefined
  value: number
}

/** How much each gender says, or of how many characters it is. Those that people named themselves stand last. */
export function genderShares(speakers: readonly Speaker[], by: 'lines' | 'characters'): GenderShare[] {
  const usual = ['female', 'male', undefined]
  const given = new Set(speakers.map(({ gender }) => gender || undefined))
  const others = [...given].filter((gender) => gender !== undefined && !usual.includes(gender)).sort()
  return [...usual, ...others].map((gender) => {
    const own = speakers.filter((speaker) => (speaker.gender || undefined) === gender)
    return { gender, value: by === 'lines' ? linesOf(own) : own.length }
  })
}
