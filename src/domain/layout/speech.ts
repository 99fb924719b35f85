import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { CharacterAnalysis, ParagraphAnalysis } from './analysis'
import type { Ends } from './common-ends'
import type { Row } from './row'

/** For each paragraph of the order, who spoke last in the scene. */
export type Speakers = readonly (string | undefined)[]

const nothing: Ends = { head: 0, tail: 0 }

/** Reads on from the first change, until behind the last one somebody speaks who spoke there before. */
export function readSpeakers(rows: readonly Row[], old: Speakers = [], { head, tail }: Ends = nothing): Speakers {
  const result = old.slice(0, head)
  const shift = old.length - rows.length
  let speaker = result.at(-1)
  for (let index = head; index < rows.length; index++) {
    const { paragraph, speakers } = rows[index]!
    if (paragraph.kind === 'character') speaker = speakers[0]
    else if (paragraph.kind === 'scene' || paragraph.kind === 'dual') speaker = undefined
    if (index >= rows.length - tail && speaker === old[index + shift]) return result.concat(old.slice(index + shift))
    result.push(speaker)
  }
  return result
}

/** Whether two versions of a paragraph say the same about who speaks. */
export const sameInSpeech = (a: Row, b: Row): boolean =>
  a === b ||
  (a.paragraph.kind === b.paragraph.kind && equal(a.speakers, b.speakers) && equal(a.spokenLines, b.spokenLines))

/** Writers and other programs put it there themselves, too, each in their own spelling. */
const saysContinued = /\(cont(?:inued|['’.]*d)?\.?\)/

/** Whether a cue only takes up again what the same character was saying, and doesn't say so itself. */
export const takesUpAgain = ({ paragraph, cue }: Row, speakers: Speakers, index: number): boolean =>
  paragraph.kind === 'character' &&
  speakers[index] !== undefined &&
  speakers[index] === speakers[index - 1] &&
  !saysContinued.test(cue?.extension ?? '')

/** Everybody who has a cue, with their scenes and how much they say. */
export function readCharacters(
  rows: readonly Row[],
  entries: readonly ParagraphAnalysis[],
): Readonly<Record<string, CharacterAnalysis>> {
  const characters = new Map<string, { sceneIds: Set<Id>; lines: number; cues: number }>()
  rows.forEach(({ paragraph: { kind }, speakers, spokenLines }, index) => {
    if (kind !== 'dialogue' && !speakers.length) return
    const { lines, speaker, sceneId } = entries[index]!
    speakers.forEach((name, side) => {
      if (!characters.has(name)) characters.set(name, { sceneIds: new Set(), lines: 0, cues: 0 })
      const own = characters.get(name)!
      own.lines += spokenLines?.[side] ?? 0
      if (kind === 'character') own.cues++
      if (sceneId) own.sceneIds.add(sceneId)
    })
    const speaking = kind === 'dialogue' && speaker ? characters.get(speaker) : undefined
    if (speaking) speaking.lines += lines.length
  })
  return Object.fromEntries(
    [...characters].map(([name, { sceneIds, ...counts }]) => [name, { sceneIds: [...sceneIds], ...counts }]),
  )
}
