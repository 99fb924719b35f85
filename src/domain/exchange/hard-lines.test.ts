/*
 * Checks from both sides how joinHardLines treats line ends: the first table lists texts whose
 * broken lines must be joined, the second texts that must come back unchanged. Each row is a
 * label, an input and, in the first table, the exact result. The rows share no state, so their
 * order is free.
 */
import { expect, test } from 'vitest'
import { joinHardLines } from './hard-lines'

// In the first row the column is 28 wide, the length of its longest line; "a" would need 28 + 1 +
// 1 = 30, so that line was full and "a song." joins it. A line over 38 characters ends a speech,
// hence the added blank line in the second row. 7 and 8 go because they count on, while 1987 has
// too many digits for a page number.
test.each([
  [
    'a speech from a PDF',
    'MARA\nTwelve. Thirteen. You owe me\na song.\nTOMAS\nNo.',
    'MARA\nTwelve. Thirteen. You owe me a song.\nTOMAS\nNo.',
  ],
  [
    'what happens behind a speech, without a blank line',
    'MARA\nTwelve. Thirteen. You owe me\na song.\nShe turns to the window and looks for a long time at\nthe rain.',
    'MARA\nTwelve. Thirteen. You owe me a song.\n\nShe turns to the window and looks for a long time at the rain.',
  ],
  ['a piece of it', 'Twelve. Thirteen. You owe me\na song.', 'Twelve. Thirteen. You owe me a song.'],
  [
    'paragraphs of a page without blank lines',
    'INT. HALL - NIGHT\nMara stands at the window. Rain runs down the\nglass in thin lines.\nShe turns. The door was open all the time, and\nTomas is gone.',
    'INT. HALL - NIGHT\nMara stands at the window. Rain runs down the glass in thin lines.\nShe turns. The door was open all the time, and Tomas is gone.',
  ],
  [
    'a letter with blank lines',
    'It was late when we came home that night.\nNobody had lit the lamps, and the dog was\nhalf-\nasleep.\n\nI went up.',
    'It was late when we came home that night. Nobody had lit the lamps, and the dog was half-asleep.\n\nI went up.',
  ],
  [
    'a speech over the end of a page',
    'MARA\nTwelve. Thirteen. You owe me\n(MORE)\n\n12.\nMARA (CONT’D)\na song.',
    'MARA\nTwelve. Thirteen. You owe me a song.',
  ],
  [
    'a text over two ends of pages',
    '7.\nIt was late when we came home that\nnight, in the year\n\n1987.\n\nNobody had lit the lamps, and the\n8.\ndog was asleep.\n',
    'It was late when we came home that night, in the year\n\n1987.\n\nNobody had lit the lamps, and the dog was asleep.\n',
  ],
  [
    'a quotation',
    '> It was late when we came home that night, and nobody\n> had lit the lamps.\n> The dog was asleep.\n\nI went up.',
    '> It was late when we came home that night, and nobody had lit the lamps.\n> The dog was asleep.\n\nI went up.',
  ],
  [
    'a direction over two lines',
    'MARA\n(looking at the rain on the\nwindow)\nIt is late.',
    'MARA\n(looking at the rain on the window)\nIt is late.',
  ],
])('%s becomes whole paragraphs', (_what, text, joined) => expect(joinHardLines(text)).toBe(joined))

// Each row fails a different condition. The list's column is 16, under the minimum of 24, though
// "jam" would not have fitted; the long line has 179 characters, over the limit of 100; the
// verse's next line starts with a capital.
test.each([
  ['a line for each paragraph', 'BOB\nHello.\nNo, never. Not in a hundred years would I go there.\nANNA\nHi.'],
  ['a list', 'milk\neggs\nbread and butter\njam'],
  ['long paragraphs', `${'It rains and rains on the roof of the house '.repeat(4)}and\nso it goes on.`],
  ['a verse', 'The rain it raineth every day\nUpon the just and unjust fellow'],
])('%s stays as it is', (_what, text) => expect(joinHardLines(text)).toBe(text))
