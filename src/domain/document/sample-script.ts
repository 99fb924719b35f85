/*
 * Makes up a screenplay from fixed word lists and a seeded row of numbers. Sentences are picked,
 * their slots filled and sometimes one word marked; each paragraph is then stored and its height
 * in lines added to a running total. Scenes follow one another until that total reaches the length
 * asked for. Every choice draws from the same row, so one draw more or less, or a longer list,
 * changes the script that a seed gives.
 */
import type { Id } from '#domain/ids'
import { currentMigration } from './builders'
import { elementTables } from './element-tables'
import type { Document, Paragraph, RichText } from './types'

const people = ['MARA', 'JONAS', 'DR. ADEYEMI', 'LENA', 'OLD TOM', 'PILAR', 'OFFICER REYES', 'WREN']
const friends = ['Mara', 'Jonas', 'Lena', 'Pilar', 'Wren']
const places = [
  'INT. LIGHTHOUSE - LAMP ROOM',
  'EXT. HARBOUR',
  "INT. MARA'S KITCHEN",
  'EXT. COAST ROAD',
  'INT. FERRY - CAR DECK',
  'INT. POLICE STATION - CORRIDOR',
  'EXT. SALT MARSH',
  'INT./EXT. PICKUP TRUCK',
  'INT. TOWN ARCHIVE',
]
/**
 * DAY and NIGHT stand here twice, so each comes up in two of seven headings on average.
 */
const times = ['DAY', 'NIGHT', 'DAY', 'NIGHT', 'DAWN', 'LATER', 'CONTINUOUS']
const asides = [
  '(quietly)',
  '(to herself)',
  '(without looking up)',
  '(into the phone)',
  '(a beat)',
  '(almost laughing)',
]
const transitions = ['CUT TO:', 'DISSOLVE TO:', 'SMASH CUT TO:']
const things = [
  'the logbook',
  'a cracked lantern',
  'the radio',
  'her coat',
  'a ring of rusted keys',
  'the last photograph',
  'the rope',
  'two cups of cold coffee',
  'the tide chart',
  'an unopened letter',
]
const deeds = [
  'turns {thing} over, looking for a name.',
  'sets {thing} down as if it might break.',
  'crosses to the window and wipes a circle into the fog.',
  'hides {thing} behind the door before anyone can ask.',
  'waits. Nobody comes.',
  'counts the steps under {pronoun} breath, all the way down to the water.',
  'holds {thing} up against the light.',
  'almost says something, then reaches for {thing} instead.',
]
const sights = [
  'Rain against the glass.',
  'Far out, a single light blinks and is gone.',
  'The generator coughs, catches, and the whole room hums back to life.',
  'Gulls scatter.',
  'On the table: {thing}, and beside it {thing}.',
  'Somewhere below, a door that should be locked swings open, slowly, and taps against the wall.',
  'Silence. Then the phone.',
]
const lines = [
  'You said nobody had been up here since the storm.',
  'I know what I saw.',
  'No.',
  'It was never about the money, and you were standing right there when he said so.',
  'Give me {thing}.',
  'Then why is your name in it?',
  'My father kept this light for thirty-one years. He did not miss a night, not one, and you want me to believe he just forgot?',
  'We should go before the tide turns.',
  'Who else has a key?',
  'Ask {person}. Ask anyone.',
  'I was going to tell you.',
  'That is not an answer.',
  'Listen. When the boat comes in, you take {thing}, you walk to the road, and you do not look back until you hear the bell.',
  'Fine.',
]

/** The same row of numbers from 0 to 1 for the same seed. */
function randomFrom(seed: number): () => number {
  // Makes the seed a whole number of 32 bits without a sign; -1 becomes 4294967295.
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    // `Math.imul` keeps the low 32 bits exactly, where a plain product could grow too large for a
    // number to hold them.
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    // The shift by 0 removes the sign, and the division keeps the result below 1, so an index made
    // from it stays inside its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/**
 * Estimates the height of a paragraph by filling lines word by word. At width 10, words of 5, 4
 * and 3 letters reach columns 5 and 10, then 14 is too far: the third opens line two. An empty
 * text still takes one line.
 */
function linesOf({ kind, content }: Paragraph): number {
  const { width = 60, spaceBefore = 0 } = elementTables[kind]?.format ?? {}
  let count = 1
  let column = 0
  for (const { length } of content?.text.split(' ') ?? []) {
    const end = column ? column + 1 + length : length
    if (end > width) count += 1
    column = end > width ? length : end
  }
  return count + spaceBefore
}

/**
 * A screenplay that nobody wrote, for measurements and tests: as long as asked for at 54 lines a page, with speeches
 * and scenes of natural lengths. The same seed gives the same document, ids included.
 */
export function sampleScript({ pages, seed = 1 }: { pages: number; seed?: number }): Document {
  const random = randomFrom(seed)
  const chance = (of: number) => random() < of
  const pick = <T>(from: readonly T[]): T => from[Math.floor(random() * from.length)]!
  const digits = (count: number) => Array.from({ length: count }, () => Math.floor(random() * 16).toString(16)).join('')
  // The fixed 4 and the pick from 8, 9, a and b give the id the form of a version 4 UUID.
  const id = (): Id => `${digits(8)}-${digits(4)}-4${digits(3)}-${pick(['8', '9', 'a', 'b'])}${digits(3)}-${digits(12)}`
  // Each slot gets its own pick, so a sentence with `{thing}` twice can name two things. A slot
  // that is neither thing nor person becomes her or his.
  const fill = (text: string) =>
    text.replace(/\{(\w+)\}/g, (_, slot) =>
      slot === 'thing' ? pick(things) : slot === 'person' ? pick(friends) : pick(['her', 'his']),
    )
  // The product of two draws leans towards 0, so short texts prevail: with `most` at 5 about half
  // have one sentence, and none has more than five. With 1 there is just one.
  const prose = (sentences: readonly string[], most: number) =>
    Array.from({ length: 1 + Math.floor(random() * random() * most) }, () => fill(pick(sentences))).join(' ')
  const withMark = (text: string): RichText => {
    const start = text.indexOf(' ') + 1
    const end = text.indexOf(' ', start)
    if (end < 0 || !chance(0.03)) return { text }
    return { text, ranges: [{ start, end, attrs: pick([{ i: true }, { b: true }, { u: true }] as const) }] }
  }

  const paragraphs: Record<Id, Paragraph> = {}
  const order: Id[] = []
  let written = 0
  // Keeps the map, the order and the line count in step; the loops below end by that count.
  const write = (kind: string, content: RichText) => {
    const paragraph = { id: id(), kind, content }
    paragraphs[paragraph.id] = paragraph
    order.push(paragraph.id)
    written += linesOf(paragraph)
  }
  const speak = (person: string) => {
    write('character', { text: chance(0.08) ? `${person} (V.O.)` : person })
    if (chance(0.2)) write('parens', { text: pick(asides) })
    write('dialogue', withMark(prose(lines, 5)))
  }

  // Checked before each scene, whose heading and first action are then written in any case, so the
  // script can run a little over. No pages give an empty script.
  while (written < pages * 54) {
    write('scene', { text: `${pick(places)} - ${pick(times)}` })
    write('action', withMark(prose(sights, 5)))
    // Both picks may give the same person.
    const [first, second] = [pick(people), pick(people)]
    for (let beat = 3 + Math.floor(random() * 12); beat > 0 && written < pages * 54; beat--) {
      // Odd beats belong to the first speaker, even ones to the second. An action uses up its beat
      // too, so one person may speak both before and after it.
      if (chance(0.35)) write('action', withMark(`${pick([first, second])} ${prose(deeds, 1)} ${prose(sights, 3)}`))
      else speak(beat % 2 ? first : second)
    }
    if (chance(0.08)) write('transition', { text: pick(transitions) })
  }
  return { paragraphs, order, migration: currentMigration }
}
