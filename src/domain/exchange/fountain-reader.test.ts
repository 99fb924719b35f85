/*
 * Pins down how `fountainToParagraphs` cuts a text into paragraphs and which kind each gets. Two
 * tables compare short texts with the one-line form that `told` gives their paragraphs, and single
 * tests look at what that form leaves out, such as ranges and the second speech of a pair. A
 * random test then sends texts through `writeParagraphs` and back, and the last test bounds the
 * time for long runs of one sign.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { capsKinds } from '#domain/document/elements'
import { formatSceneNumber } from '#domain/document/scene-number'
import type { Paragraph, RichText } from '#domain/document/types'
import { fountainToParagraphs } from './fountain-reader'
import { writeParagraphs } from './text-writer'

const told = (text: string) =>
  fountainToParagraphs(text).map(
    ({ kind, content, sceneNumber, aside }) =>
      `${aside ? `{${aside}} ` : ''}${kind}: ${sceneNumber ? `${formatSceneNumber(sceneNumber)} ` : ''}${content?.text}`,
  )

describe('a block is what its first line says', () => {
  // A line of two blanks keeps BOB's speech open: "No." goes on with it, while INT. HALL ends it,
  // as a heading does after such a break. Capitals depend on what follows: THE DOOR alone is a
  // shot, but BOB with a line below is a cue.
  test.each([
    ['HANS (on the radio)\nOver.', ['character: HANS (on the radio)', 'dialogue: Over.']],
    ['HANS (on the radio) (softly)\nOver.', ['character: HANS (on the radio) (softly)', 'dialogue: Over.']],
    ['HANS (old) leaves (softly)\nOver.', ['action: HANS (old) leaves (softly)\nOver.']],
    ['He runs.\nBANG!\nHe falls.', ['action: He runs.\nBANG!\nHe falls.']],
    ['BOB\nYes.\n  \nNo.\n\nHe goes.', ['character: BOB', 'dialogue: Yes.', 'dialogue: No.', 'action: He goes.']],
    ['BOB\nYes.\n  \nINT. HALL', ['character: BOB', 'dialogue: Yes.', 'scene: INT. HALL']],
    ['>THE END<\n>A FILM<', ['action: THE END\nA FILM']],
    ['12A EXT. ROAD - NIGHT 12A', ['scene: 12A EXT. ROAD - NIGHT']],
    ['INT. HALL #7#\nShe waits.', ['scene: 7 INT. HALL', 'action: She waits.']],
    ['CUT TO:\n\nHe looks to:', ['transition: CUT TO:', 'action: He looks to:']],
    ['Fade out.', ['action: Fade out.']],
    ['FADE OUT.\n\nFADE TO BLACK.', ['transition: FADE OUT.', 'transition: FADE TO BLACK.']],
    ['THE DOOR', ['shot: THE DOOR']],
    ['**FADE IN:**\nINT. HALL', ['action: FADE IN:', 'scene: INT. HALL']],
  ])('%j', (text, expected) => expect(told(text)).toEqual(expected))

  test('two speeches at once end where the second one does', () =>
    expect(fountainToParagraphs('ANNA\nGo.\n\nBEN ^\nNo.\n\nShe goes.')).toMatchObject([
      { kind: 'dual', content: { text: 'Go.' }, rightContent: { text: 'No.' } },
      { kind: 'action', content: { text: 'She goes.' } },
    ]))

  // The `~` is cut off before the line is read. The inner italics, 3 to 5, merge into the range
  // over the whole text, 0 to 5.
  test('what is sung stands in italics', () =>
    expect(fountainToParagraphs('BOB\n~La *la*')[1]).toMatchObject({
      kind: 'dialogue',
      content: { text: 'La la', ranges: [{ start: 0, end: 5, attrs: { i: true } }] },
    }))

  test('bold text stays bold', () =>
    expect(fountainToParagraphs('**FADE IN:**')[0]?.content).toEqual({
      text: 'FADE IN:',
      ranges: [{ start: 0, end: 8, attrs: { b: true } }],
    }))
})

describe('what is not on the page travels along', () => {
  test.each([
    ['# Act One\nINT. HALL', ['{# Act One} scene: INT. HALL']],
    ['= She comes home.\n\nINT. HALL', ['{= She comes home.} scene: INT. HALL']],
    ['BOB\n[[louder?]]\nYes.', ['character: BOB', '{[[louder?]]} dialogue: Yes.']],
    ['She waits [[how long?]]. There.', ['{[[how long?]]} action: She waits. There.']],
    ['She waits [[how long?]] there.', ['{[[how long?]]} action: She waits there.']],
    ['/*\nINT. OLD\n\nGone.\n*/\nINT. HALL', ['{/*\nINT. OLD\n\nGone.\n*/} scene: INT. HALL']],
    ['The end.\n\n[[more?]]', ['{[[more?]]} action: The end.']],
    ['# Only a plan', ['{# Only a plan} action: ']],
    ['a [[b\n\nc]] /* d', ['action: a [[b', 'action: c]] /* d']],
    ['See [[Act One|there]].', ['action: See there.']],
  ])('%j', (text, expected) => expect(told(text)).toEqual(expected))
})

test('every file comes back from its export as it was read', () => {
  const piece = fc.constantFrom(
    ...['\n', '\n', '\n', '\n\n', '\n\n', '  ', ' ', 'a', 'He', 'BOB', '(x)', '(', ')', 'INT. ', '12 ', 'CUT TO:'],
    ...[
      '\n===\n',
      '= ',
      '# ',
      '#7#',
      '[[',
      ']]',
      '/*',
      '*/',
      '*',
      '**',
      '_',
      '.',
      '!',
      '@',
      '>',
      '<',
      '^',
      '\\',
      '~',
      '|',
    ],
    ...['FADE IN:', '\n![a](b)\n'],
  )
  const upper = (text: RichText | undefined) => text && { ...text, text: text.text.toUpperCase() }
  // Ids are new with each reading, so they are left out. Case doesn't count in cues and in the
  // kinds of `capsKinds`, nor does the kind of a paragraph with neither text nor character.
  const shown = ({ id, content, character, rightCharacter, ...fields }: Paragraph) => ({
    ...fields,
    kind: content?.text || character ? fields.kind : 'nothing',
    content: capsKinds.has(fields.kind) ? upper(content) : content,
    character: upper(character),
    rightCharacter: upper(rightCharacter),
  })
  const hasWords = ({ content, character, rightCharacter, rightContent, aside, imageSource }: Paragraph) =>
    [content, character, rightCharacter, rightContent].some((text) => text?.text) || aside || imageSource
  fc.assert(
    fc.property(fc.array(piece, { maxLength: 24 }), (pieces) => {
      const read = fountainToParagraphs(pieces.join(''))
      // Random pieces needn't be tidy Fountain, so the first reading is the measure: its export
      // has to be read as the same paragraphs.
      const written = writeParagraphs(read)
      const again = fountainToParagraphs(written)
      expect(again.filter(hasWords).map(shown), written).toEqual(read.filter(hasWords).map(shown))
    }),
    { numRuns: 3000, seed: 1 },
  )
})

test.each(['/*', '[[', '[[a\n\n]]', ' ', '(', '**', '_', '_*', 'BOB\n', '!['])(
  'a file of nothing but %j is read as fast as any other',
  (part) => {
    // For `[[` that makes 75,000 openings without an end. `following` looks for the end once and
    // remembers that there is none, instead of going through the rest for each opening.
    const text = part.repeat(150_000 / part.length)
    // This is CPU time in microseconds, so waiting for other processes doesn't count.
    const before = process.cpuUsage()
    fountainToParagraphs(text)
    // Less than one second; more than five where each letter looks at all others.
    expect(process.cpuUsage(before).user / 1e6).toBeLessThan(4)
  },
)
