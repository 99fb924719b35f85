/*
 * Checks the way from a script to what is heard. Small documents are built from paragraphs,
 * spokenLines turns them into lines with their speakers, castOf gives each speaker a voice, and
 * clipOf combines a line and the cast into the parts and the name of an audio clip. The helpers
 * use a paragraph's text as its id unless told otherwise, so expectations can name lines by their
 * words. The fixed list of voices is small on purpose-built scenes, which makes the choice between
 * voices predictable.
 */
import { expect, test } from 'vitest'
import { type Document, languageOf, newDocument, newParagraph, type Paragraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import { castOf, clipOf, giveVoiceOps, lineAt, linesFrom, neighbouringScene, spokenHeading, spokenLines } from '.'

/**
 * The spread comes last, so a field given here replaces the default whole: other content needs its
 * text again, and lines with equal text in one document need a withId of their own.
 */
const line = (kind: string, text: string, fields: Partial<Paragraph> = {}): Paragraph =>
  newParagraph(kind, { content: { text }, withId: text, ...fields })
const script = (...paragraphs: Paragraph[]): Document => newDocument('velmorapro', paragraphs)
/**
 * One string for each line, with " | " between those who speak at once; a speech without a speaker
 * is the narrator's.
 */
const heard = (document: Document) =>
  spokenLines(document).map(({ speeches }) =>
    speeches.map(({ speaker, text }) => `${speaker ?? 'narrator'}: ${text}`).join(' | '),
  )

// A slash separates places as well as the two prefixes, and CONTINUOUS after the time of day is
// dropped. A heading without a prefix or a time is read as it stands.
test.each([
  ['EXT. PIER - DAY', 'exterior, pier, day'],
  ['INT./EXT. CAR / BACK SEAT - NIGHT', 'interior and exterior, car, back seat, night'],
  ['PIER', 'pier'],
  ['INT. HALL - DAY - CONTINUOUS', 'interior, hall, day'],
])('%s is read as "%s"', (heading, expected) => expect(spokenHeading(heading)).toBe(expected))

// The deleted range runs from 4 up to but not including 13, which takes " and rain" out and leaves
// "Wind.". The cue and the parenthesis give no line of their own, nor does the blank action, while
// the dual paragraph gives one line with two speeches.
test('cues and parentheses, marks of the page and what was deleted are for the eye', () => {
  const document = script(
    line('scene', 'EXT. PIER - DAY'),
    line('action', 'Wind and rain.', {
      content: { text: 'Wind and rain.', ranges: [{ start: 4, end: 13, attrs: { del: 'x' } }] },
    }),
    line('character', "INES (CONT'D)"),
    line('parens', '(softly)'),
    line('dialogue', 'It always has. (MORE)'),
    line('action', '  '),
    line('dual', 'both', {
      character: { text: 'INES' },
      content: { text: '(loud)\nNo.' },
      rightCharacter: { text: 'TOMAS (O.S.)' },
      rightContent: { text: 'Yes.' },
    }),
  )
  expect(heard(document)).toEqual([
    'narrator: exterior, pier, day',
    'narrator: Wind.',
    'ines: It always has.',
    'ines: No. | tomas: Yes.',
  ])
})

// A cue isn't spoken, so a reading that starts at INES begins with the next line that is, "One.".
// With a sceneId it stops before the following heading; "scene" leaves the shot out, and
// "dialogue" leaves the headings and the action out, too.
test('a reading begins where somebody points, and says what was asked for', () => {
  const document = script(
    line('scene', 'EXT. PIER'),
    line('character', 'INES'),
    line('dialogue', 'One.'),
    line('shot', 'CLOSE ON'),
    line('scene', 'INT. HALL'),
    line('action', 'Dark.'),
  )
  const lines = spokenLines(document)
  const { order } = document
  const ids = (...args: [start: string, options?: Parameters<typeof linesFrom>[3]]) =>
    linesFrom(lines, order, ...args).map(({ id }) => id)
  expect(ids('INES')).toEqual(['One.', 'CLOSE ON', 'INT. HALL', 'Dark.'])
  expect(ids('INES', { sceneId: 'EXT. PIER' })).toEqual(['One.', 'CLOSE ON'])
  expect(ids('EXT. PIER', { vocalized: 'scene' })).toEqual(['EXT. PIER', 'One.', 'INT. HALL', 'Dark.'])
  expect(ids('EXT. PIER', { vocalized: 'dialogue' })).toEqual(['One.'])
  expect(lineAt(lines, order, 'INES')?.id).toBe('One.')
  // Going back from the second scene leads to the heading before its own. In the first scene there
  // is none before, so its own heading is the answer, whereas going on from the last scene gives
  // undefined.
  const skip = (from: string, direction: 'next' | 'previous') =>
    neighbouringScene(order, (id) => document.paragraphs[id]!.kind === 'scene', from, direction)
  expect([skip('One.', 'next'), skip('Dark.', 'next'), skip('Dark.', 'previous'), skip('One.', 'previous')]).toEqual([
    'INT. HALL',
    undefined,
    'EXT. PIER',
    'EXT. PIER',
  ])
})

const voice = (voiceId: string, gender: string, age = 'middle-aged') => ({ voiceId, labels: { gender, age } })
/**
 * Without the narrator's, four voices are left, two for each gender, and just one of them is old.
 * The expectations below count on these numbers.
 */
const voices = [
  voice('narrator', 'male'),
  voice('ada', 'female'),
  voice('old-ada', 'female', 'old'),
  voice('ben', 'male'),
  voice('cem', 'male'),
]
/**
 * The same speaker and the same "Yes." come back in several scenes, so the ids carry the scene's
 * name to stay distinct.
 */
const scene = (name: string, ...speakers: string[]) => [
  line('scene', name),
  ...speakers.flatMap((speaker) => [
    line('character', speaker, { withId: `${name} ${speaker}` }),
    line('dialogue', 'Yes.', { withId: `${name} ${speaker} says` }),
  ]),
]
/**
 * Puts the narrator and the characters side by side in one object, under the lower-case names that
 * castOf uses as keys, so that a whole cast can be compared at once.
 */
function cast(document: Document, narrator?: string) {
  const { characters, ...rest } = castOf(document, spokenLines(document), { provider: 'eleven-labs', voices, narrator })
  return { ...rest, ...Object.fromEntries(characters) }
}
/**
 * Character elements go into the paragraphs and the outline but not into the order, so they are no
 * part of the text that is read.
 */
const withCharacters = (document: Document, ...characters: Paragraph[]): Document => ({
  ...document,
  paragraphs: { ...document.paragraphs, ...Object.fromEntries(characters.map((each) => [each.id, each])) },
  outline: { characters: characters.map(({ id }) => id) },
})
const character = (name: string, fields: Partial<Paragraph>) =>
  newParagraph('outline/character', { withId: name, title: { text: name }, ...fields })

// Four speakers meet four free voices in scene A, so each voice there must be used once. KEEPER is
// a fifth and has to share with somebody from A, which is fine as long as it isn't INES, who is in
// scene B as well.
test('in a scene no two have the same voice, and nobody has the narrator’s', () => {
  const document = script(...scene('A', 'INES', 'TOMAS', 'ABEL', 'QUILL'), ...scene('B', 'KEEPER', 'INES'))
  const { narrator, ...others } = cast(document)
  const inFirst = ['ines', 'tomas', 'abel', 'quill'].map((name) => others[name as never])
  expect(new Set(inFirst).size).toBe(4)
  expect(Object.values(others)).not.toContain(narrator)
  expect(others['keeper' as never]).not.toBe(others['ines' as never])
})

// Tomas keeps "cem". The 67 in the action makes Ines old, hence "old-ada" rather than "ada". THE
// BOY finds his element by its scriptName; the voice noted there isn't in the list, so he is cast
// by gender and gets "ben", the one male voice still free.
test('who was given a voice keeps it; gender and age lead to the others', () => {
  const document = withCharacters(
    script(line('action', 'INES (67) waits beside TOMAS (40s).'), ...scene('A', 'TOMAS', 'INES', 'THE BOY')),
    character('Tomas', { tableRead: { voiceId: 'cem' } }),
    character('Ines', { gender: 'female' }),
    character('Benedikt', { scriptName: 'the boy', gender: 'male', tableRead: { voiceId: 'of another provider' } }),
  )
  expect(cast(document)).toEqual({ narrator: 'narrator', tomas: 'cem', ines: 'old-ada', 'the boy': 'ben' })
})

// Each row has a name, the description in the character's element, an action line, and the voice
// that should follow. Several are traps: the "He" after ALICE looks at KEEPER doesn't outweigh her
// name, "12 years younger" is no age, HANK'S WIFE is not Hank, and the "old" and "woman" in
// EDGAR's description belong to other people.
test.each([
  ['KEEPER', 'A tired old fisherman, a man of seventy with a deep voice.', '', 'male old'],
  ['QUILL', 'Her mother’s favourite, nine years old, a girl who never sleeps.', '', 'female child'],
  ['GRANDFATHER', '', '', 'male old'],
  ['MRS. HALE', '', '', 'female middle-aged'],
  ['QUILL', '', 'QUILL ties up his boat. He waits.', 'male middle-aged'],
  ['QUILL', '', 'QUILL, a boy, kisses his mother. KEEPER sees her.', 'male child'],
  ['ALICE', '', 'ALICE looks at KEEPER. He smiles.', 'female middle-aged'],
  ['MALE VOICE', '', '', 'male middle-aged'],
  ["WOMAN'S VOICE", '', '', 'female middle-aged'],
  ['SON', '', '', 'male middle-aged'],
  ["HANK'S WIFE", '', '', 'female middle-aged'],
  ['QUILL', 'Perd son bateau, et elle rit.', '', 'female middle-aged'],
  ['DON', '', 'His brother DON PRICE is 12. The boat leaves.', 'male child'],
  ['DON', '', 'His brother DON PRICE is 12 years younger.', 'male middle-aged'],
  ['DR. BENNETT', '', 'DR. JULIUS BENNETT (85) lies in bed. He was tall once.', 'male old'],
  ['EDGAR', 'An old friend of the woman next door.', '', 'male middle-aged'],
])('%s (%s) %s: %s', (name, description, told, expected) => {
  // The other speaker has a scene apart, so they don't compete for a voice with the one under
  // test, and changes to QUILL when that one is KEEPER.
  const document = withCharacters(
    script(line('action', told || '…'), ...scene('A', name), ...scene('B', name === 'KEEPER' ? 'QUILL' : 'KEEPER')),
    character(name, { content: { text: description } }),
  )
  // A voice for every pair of gender and age, with the pair as its id, so the expected id tells
  // what was concluded. The narrator has a separate voice, which leaves all six free.
  const all = ['female', 'male'].flatMap((gender) =>
    ['middle-aged', 'child', 'old'].map((age) => voice(`${gender} ${age}`, gender, age)),
  )
  const casting = { provider: 'murf', voices: [voice('narrator', 'male'), ...all] } as const
  expect(castOf(document, spokenLines(document), casting).characters.get(name.toLowerCase())).toBe(expected)
})

test('a voice that somebody is given is theirs, whether they have an element or not', () => {
  const document = withCharacters(script(...scene('A', 'INES', 'TOMAS')), character('Ines', {}))
  // Each step works out its operations from the document that the step before has changed. The
  // voices go against the gender of both names, so the result can't come from guessing.
  const given = ['ines', 'tomas'].reduce(
    (state, name) => applyOps(state, giveVoiceOps(state, 'eleven-labs', name, name === 'ines' ? 'cem' : 'old-ada')),
    { document },
  )
  expect(cast(given.document)).toEqual({ narrator: 'narrator', ines: 'cem', tomas: 'old-ada' })
})

test('a clip has another name as soon as anything in it sounds different', () => {
  // The paragraph's id is the same in each document, so only the text or the narrator's voice can
  // make the names differ.
  const clip = (text: string, narrator?: string) => {
    const document = script(line('action', text, { withId: 'line' }))
    const lines = spokenLines(document)
    return clipOf(lines[0]!, castOf(document, lines, { provider: 'eleven-labs', voices, narrator })).audioId
  }
  expect(clip('Wind.')).toBe(clip('Wind.'))
  expect(new Set([clip('Wind.'), clip('Rain.'), clip('Wind.', 'ben')]).size).toBe(3)
})

// The list has a single voice, so INES gets it whatever else would be preferred. The parenthesis
// before her line becomes its manner for "hazel" and is left out for "local-isolde".
test('how a line is said is for voices that know how', () => {
  const parts = (voiceId: string) => {
    const document = script(line('character', 'INES'), line('parens', '(softly)'), line('dialogue', 'No.'))
    const lines = spokenLines(document)
    return clipOf(lines[0]!, castOf(document, lines, { provider: 'murf', voices: [{ voiceId, labels: {} }] })).parts
  }
  expect(parts('hazel')).toEqual([{ text: 'No.', voiceId: 'hazel', manner: 'softly' }])
  expect(parts('local-isolde')).toEqual([{ text: 'No.', voiceId: 'local-isolde' }])
})

// The Japanese and the Chinese sample have characters in common and must still be told apart.
// "Hm." gives no hint of a language and counts as English.
test.each([
  ['en', 'Half the town is on it. Is it coming back?'],
  ['fr', 'La moitié de la ville est là. Est-ce que la mer revient ? Je ne sais pas.'],
  ['de', 'Die halbe Stadt ist da. Kommt es zurück? Ich weiß es nicht.'],
  ['es', 'La mitad del pueblo está aquí. ¿Y el mar? No lo sé, pero vuelve.'],
  ['ja', '町の半分がそこにいる。海は戻ってくるのか。'],
  ['cmn', '半个镇子的人都在那里。'],
  ['en', 'Hm.'],
])('whoever reads it out speaks %s: %s', (language, text) => {
  expect(languageOf(script(line('action', text)))).toBe(language)
})

// The heading's prefix is spelled out in the script's language, too. With no German voice in the
// list, the narrator is "en", the first one there.
test('a script in another language is read by those who speak it, and by the others where nobody does', () => {
  const document = script(
    line('scene', 'EXT. MAUER'),
    line('action', 'Die Flut kommt nicht, und wir sind auf der Mauer.'),
  )
  expect(spokenLines(document)[0]!.speeches[0]!.text).toBe('außen, mauer')
  const narratorOf = (...languages: string[]) =>
    castOf(document, spokenLines(document), {
      provider: 'murf',
      voices: languages.map((language) => ({ voiceId: language, labels: { language } })),
    }).narrator
  expect([narratorOf('en', 'de'), narratorOf('en', 'fr')]).toEqual(['de', 'en'])
})
