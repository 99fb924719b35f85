/*
 * Checks readPlacedScript and readPlacedProse against pages laid out as text. The helper sheet
 * turns each word into a piece placed by its row and column, the readers bring the pieces back
 * into paragraphs, and told flattens script paragraphs into one string each for comparison. Blank
 * lines and leading spaces in the templates are therefore part of the tests: changing them moves
 * the words on the paper.
 */
import { expect, test } from 'vitest'
import { formatSceneNumber } from '#domain/document/scene-number'
import type { Paragraph } from '#domain/document/types'
import type { PlacedPage, PlacedPiece } from './placed-lines'
import { readPlacedProse } from './placed-prose'
import { readPlacedScript } from './placed-script'

/** A sheet as other programs write it: each word placed by itself, ten to the inch and six lines to it. */
const sheet = (text: string): PlacedPage => ({
  width: 612,
  height: 792,
  pieces: text.split('\n').flatMap((line, row) =>
    Array.from(
      line.matchAll(/\S+/g),
      (word): PlacedPiece => ({
        text: word[0],
        x: word.index * 7.2,
        y: 36 + row * 12,
        width: word[0].length * 7.2,
        size: 12,
      }),
    ),
  ),
})

/**
 * Parts that are undefined are dropped, so a paragraph shows only what it has; an empty text would
 * still show as an empty part.
 */
const told = ({ kind, character, content, rightCharacter, rightContent, sceneNumber }: Paragraph) =>
  [
    kind,
    sceneNumber && formatSceneNumber(sceneNumber),
    ...[character, content, rightCharacter, rightContent].map((part) => part?.text),
  ]
    .filter((part) => part !== undefined)
    .join(' | ')

test('a shooting script of another program keeps its scene numbers and its speeches, and nothing that pages add', () => {
  const pages = [
    `               SLACK WATER - Blue Rev. 5/4/26                             12.



       12A     INT. TIDE OFFICE - DAWN                                    12A

               Ines reads the gauge. Two clocks disagree, as they always
               have done.                                                      *

               She taps the glass.

                                   INES (O.S.)
                              (into phone)
                         It is late. The tide has been out for
                         an hour, and nobody has come to
                                   (MORE)

                                                                (CONTINUED)`,
    `               SLACK WATER - Blue Rev. 5/4/26                             13.

       12A     CONTINUED:                                                 12A

                                   INES (CONT'D)
                         say so.

                                                                 CUT TO:

       13      EXT. SLIPWAY - DAY                                         13

                        TOMAS                          INES
               Wait. I have not said              No.
               what I came for.

               They look at each other, and then at the gulls that have
               begun to`,
    `               SLACK WATER - Blue Rev. 5/4/26                             14.


               land on the mud.`,
  ]
  const { paragraphs } = readPlacedScript(pages.map(sheet))
  // The whole list is compared, so a page header, a revision star or a (MORE) left behind would
  // fail as an extra entry or as stray text. The speech cut by the page turn is one dialogue,
  // without a second INES.
  expect(paragraphs.map(told)).toEqual([
    'scene | 12A | INT. TIDE OFFICE - DAWN',
    'action | Ines reads the gauge. Two clocks disagree, as they always have done.',
    'action | She taps the glass.',
    'character | INES (O.S.)',
    'parens | (into phone)',
    'dialogue | It is late. The tide has been out for an hour, and nobody has come to say so.',
    'transition | CUT TO:',
    'scene | 13 | EXT. SLIPWAY - DAY',
    'dual | TOMAS | Wait. I have not said what I came for. | INES | No.',
    'action | They look at each other, and then at the gulls that have begun to land on the mud.',
  ])
})

test('a speech goes on over the end of a page also where nobody is named again', () => {
  // Four line breaks put the first words at 36 + 4 * 12 = 84 points, below the 70 that
  // withoutMargins counts as the upper margin.
  const top = '\n\n\n\n'
  const { paragraphs } = readPlacedScript(
    [
      `${top}               INT. HALL - DAY

                                   INES
                         It is late.  The tide has been out for
                         an hour, and nobody has`,
      `${top}                         come.

               She waits.

                                   TOMAS`,
      `${top}                         No.

                                    THE END OF IT`,
      `${top}                                   INES
                         Yes.`,
    ].map(sheet),
  )
  // TOMAS and THE END OF IT both close a page in capitals. Speech follows the first on the next
  // page, so it is a character; a new name follows the second, so it is action.
  expect(paragraphs.map(told)).toEqual([
    'scene | INT. HALL - DAY',
    'character | INES',
    'dialogue | It is late.  The tide has been out for an hour, and nobody has come.',
    'action | She waits.',
    'character | TOMAS',
    'dialogue | No.',
    'action | THE END OF IT',
    'character | INES',
    'dialogue | Yes.',
  ])
})

test('a sentence goes on in the next line also where two blanks follow the one before it', () => {
  // The widest lines have 57 characters, the second has 47, and "Strangers" has 9. With one blank
  // 47 + 1 + 9 = 57 would still have fitted, so joinLines with a column of 57 would break there;
  // with two it is 58, and the sentence goes on.
  const page = `               INT. HALL - DAY

               She waits.  Nobody comes.  The bell rings twice, and then
               it rings.  A man stands at the door with a hat.
               Strangers pass.  He waits.  Nobody asks him for his name.
               Nothing.`
  const { paragraphs } = readPlacedScript([sheet(page)])
  expect(paragraphs).toHaveLength(2)
  expect(paragraphs[1]!.content!.text).not.toContain('\n')
  expect(paragraphs[1]!.content!.text).toContain('Nobody comes.  The bell')
})

test('one line that sticks out makes no new lines of the others', () => {
  // "Tomas," is the one wrapped line with a capital, so only the column's width can tell that it
  // goes on: 56 + 1 + 6 = 63 is more than the 56 of these lines, but less than the 71 of the wide
  // heading below.
  const wrapped = `               She waits, and nobody comes, and then the bell rings for
               Tomas, who is late, as he has been every day since the
               storm.`
  const wide = `               INT. THE OLD HALL OF THE TIDE OFFICE, BEHIND THE SECOND STAIRCASE - DAY`
  const { paragraphs } = readPlacedScript([...Array(9).fill(Array(12).fill(wrapped).join('\n\n')), wide].map(sheet))
  expect(paragraphs.filter(({ content }) => content!.text.includes('\n'))).toEqual([])
  // The reverse case: two words far shorter than the column keep the break between them.
  const [verse] = readPlacedScript([sheet(`\n\n\n               Rain.\n               Wind.\n\n${wrapped}`)]).paragraphs
  expect(verse!.content!.text).toBe('Rain.\nWind.')
})

test('a short script whose paragraphs are one line each keeps them apart', () => {
  const page = `               INT. HALL - DAY

               Rain.

               A door.

               She waits.`
  const { paragraphs } = readPlacedScript([sheet(page)])
  expect(paragraphs.map(told)).toEqual([
    'scene | INT. HALL - DAY',
    'action | Rain.',
    'action | A door.',
    'action | She waits.',
  ])
})

test('both lower corners of a first page are read, also where they share a line', () => {
  const first = `${'\n'.repeat(20)}                                     SLACK WATER


                                     Written by

                                    Ines Moreau
${'\n'.repeat(20)}
                                                                  Tide Office
          14 March 2026                                                Galway`
  const { titlePage } = readPlacedScript(
    [first, '\n\n\n               INT. HALL - DAY\n\n               Rain.'].map(sheet),
  )
  expect(titlePage).toMatchObject({
    title: { text: 'SLACK WATER' },
    author: { text: 'Ines Moreau' },
    contactLeft: { text: '14 March 2026' },
    contact: { text: 'Tide Office\nGalway' },
  })
  // toMatchObject passes over fields it is not given, so the absence of a source needs its own
  // check.
  expect(titlePage.source).toBeUndefined()
})

test('short prose whose paragraphs are one line each keeps them apart, wrapped lines become whole', () => {
  const read = (...lines: string[]) =>
    readPlacedProse([sheet(`\n\n\n\n${lines.map((line) => `          ${line}`).join('\n')}`)]).map(
      ({ content }) => content?.text,
    )
  // No line begins with a small letter, so hasWrappedLines finds nothing that goes on and each
  // line stays a paragraph; "boats" in the second call is what makes its two lines one.
  const lines = ['Rain fell on the harbour.', 'Ines closed the window.', 'Nobody answered.']
  expect(read(...lines)).toEqual(lines)
  expect(read('Rain fell on the harbour, and the', 'boats lay still.')).toEqual([
    'Rain fell on the harbour, and the boats lay still.',
  ])
})

test('small figures stay in their line and keep their signs', () => {
  const piece = (text: string, x: number, y: number, size = 12): PlacedPiece => ({
    text,
    x,
    y,
    size,
    width: 6 * text.length,
  })
  // Both figures are smaller than 0.85 * 12 = 10.2, so their height against the line decides: (96
  // - 100) / 12 is about -0.33 and raises the 1, (101.5 - 100) / 12 = 0.125 lowers the 2. As no
  // notes are printed, the raised 1 stays in the text as it is.
  const pieces = [
    piece('The tide was late.', 72, 100),
    piece('1', 180, 96, 8.4),
    piece(' H', 186, 100),
    piece('2', 198, 101.5, 8.4),
    piece('O, and', 202, 100),
    piece('more.', 72, 114),
  ]
  const [paragraph, ...others] = readPlacedProse([{ width: 612, height: 792, pieces }])
  expect(paragraph!.content!.text).toBe('The tide was late.¹ H₂O, and more.')
  expect(others).toEqual([])
})
