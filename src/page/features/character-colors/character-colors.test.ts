import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import { events } from './events'

const document = {
  order: [],
  paragraphs: { anna: { id: 'anna', kind: 'outline/character', title: { text: 'Anna' }, color: 'red' } },
  outline: { characters: ['anna'] },
} satisfies Document

test('a colour goes to the character of that name, or makes one', () => {
  const page = testPage({ events }, { document })
  for (const name of ['ANNA', 'Ben']) page.send('set-character-color', { name, color: 'teal' })
  const { outline, paragraphs } = page.db.document!
  const characters = outline!.characters!.map((id) => paragraphs[id]!)
  expect(characters.map(({ title, color }) => [title?.text, color])).toEqual([
    ['Anna', 'teal'],
    ['Ben', 'teal'],
  ])
})
