import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { CharacterAnalysis, ParagraphAnalysis } from './analysis'
import type { Row } from './row'

/** For each paragraph of the order, who spoke last in the scene. */
export type Speakers = readonly (string | undefined)[]

export function readSpeakers(rows: readonly Row[]): Speakers {
  let speaker: string | undefined
  return rows.map(({ paragraph: { kind }, speakers }) => {
    if (kind === 'character') speaker = speakers[0]
    else if (kind === 'scene' || kind === 'dual') speaker = undefined
    return speaker
  })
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
  const characters = new Map<string, { sceneIds: Set<Id>; lines: number }>()
  rows.forEach(({ paragraph: { kind }, speakers, spokenLines }, index) => {
    if (kind !== 'dialogue' && !speakers.length) return
    const { lines, speaker, sceneId } = entries[index]!
    speakers.forEach((name, side) => {
      if (!characters.has(name)) characters.set(name, { sceneIds: new Set(), lines: 0 })
      const own = characters.get(name)!
      own.lines += spokenLines?.[side] ?? 0
      if (sceneId) own.sceneIds.add(sceneId)
    })
    const speaking = kind === 'dialogue' && speaker ? characters.get(speaker) : undefined
    if (speaking) speaking.lines += lines.length
  })
  return Object.fromEntries(
    [...characters].map(([name, { sceneIds, lines }]) => [name, { sceneIds: [...sceneIds], lines }]),
  )
}
