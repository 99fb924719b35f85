/*
 * Checks that a first page can be put before a script and parted from it again, and that texts
 * without one are left whole. Most cases call readTitleBlock on a literal; others first pass
 * through withTitleBlock to test the round trip.
 */
import { expect, test } from 'vitest'
import { fountainToParagraphs } from './fountain-reader'
import { readTitleBlock, type TitleBlock, withTitleBlock } from './title-block'

const block: TitleBlock = {
  title: { text: 'M*A*S*H: Slack_Water', bold: true, underline: true },
  subtitle: { text: 'Part two', bold: true },
  credit: { text: 'Story by' },
  author: { text: 'Ines Moreau & Jo Vale' },
  source: { text: 'Based on the novel\nby {{ script.title }}', italic: true },
  contactLeft: { text: 'Draft of May 4' },
  contact: { text: 'Tide Office\nines@example.org\n+44 20 7946 0000' },
}

test('a first page is read as it was written', () => {
  // The writer sets a blank line between page and script. The reader stops there without consuming
  // it, so the body begins with a line break.
  const written = withTitleBlock(block, 'INT. HALL')
  expect(written).toContain('\nAuthor: Ines Moreau & Jo Vale\n')
  expect(readTitleBlock(written)).toEqual({ block, body: '\nINT. HALL' })
})

test('a first page from elsewhere keeps all it says', () =>
  expect(
    readTitleBlock('Title:\r\n\t_**LAMP**_\r\nAuthors: Mara\r\nDraft date: 1/2/26\r\nCopyright: Mara\r\n\r\nFADE IN:'),
  ).toEqual({
    block: {
      title: { text: 'LAMP', bold: true, underline: true },
      author: { text: 'Mara' },
      contactLeft: { text: '1/2/26\nMara' },
    },
    body: '\nFADE IN:',
  }))

test('the script may follow without a blank line', () =>
  expect(readTitleBlock('Title: Lamp\nContact:\nFADE IN:\nINT. HALL').body).toBe('FADE IN:\nINT. HALL'))

test.each(['Notes: call Mara.\n\nShe waits.', 'INT. HALL: NIGHT', 'Note to self:\n  nothing', ''])(
  '%j has no first page',
  (text) => expect(readTitleBlock(text)).toEqual({ block: {}, body: text }),
)

// A leading line break ends the plain reading at once. Fountain skips blank lines, as the last
// check shows, so "!" is needed there.
test('a script without a first page may begin like one', () => {
  const text = 'Title: black on white.\n\nINT. HALL'
  expect(readTitleBlock(withTitleBlock({}, text))).toEqual({ block: {}, body: `\n${text}` })
  const fountain = { isFountain: true }
  const { block, body } = readTitleBlock(withTitleBlock({}, text, fountain), fountain)
  expect([block, fountainToParagraphs(body)[0]]).toMatchObject([
    {},
    { kind: 'action', content: { text: text.split('\n')[0] } },
  ])
  expect(readTitleBlock(`\n\n${text}`, fountain).block.title?.text).toBe('black on white.')
})

// The stars cover part of the title, so it isn't italic as a whole.
test('prose has its title in the text', () => {
  const text = 'The *Long* Tide\n===============\n\nRain.'
  expect(readTitleBlock(text)).toEqual({ block: { title: { text: 'The Long Tide' } }, body: text })
})
