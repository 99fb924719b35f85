/*
 * Gives `readImport` a text with Windows line ends and lines broken at a column: the three lines
 * must come back as one paragraph joined by spaces, and what follows the blank line as another.
 */
import { expect, test } from 'vitest'
import { readImport } from './imports'

test('a text file whose lines end at a column has whole paragraphs again', async () => {
  const lines = [
    'It was late when we came home that night.',
    'Nobody had lit the lamps, and the dog was',
    'asleep by the stove.',
  ]
  const file = new File([`${lines.join('\r\n')}\r\n\r\nI went up.\r\n`], 'night.txt')
  const { paragraphs } = await readImport(file, 'quorvel')
  expect(paragraphs.map(({ content }) => content?.text)).toEqual([lines.join(' '), 'I went up.'])
})
