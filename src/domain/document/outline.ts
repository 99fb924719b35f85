import type { Paragraph } from './types'

/** The beats in acts: one that carries an act's name begins the next. */
export function groupIntoActs(beats: readonly Paragraph[]): Paragraph[][] {
  const acts: Paragraph[][] = []
  for (const beat of beats)
    if (beat.act || !acts.length) acts.push([beat])
    else acts.at(-1)!.push(beat)
  return acts
}
