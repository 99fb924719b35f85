import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { EventContext } from '#page/core'
import { events } from './events'

const document = {
  order: [],
  paragraphs: { anna: { id: 'anna', kind: 'outline/character', title: { text: 'Anna' }, color: 'red' } },
  outline: { characters: ['anna'] },
} satisfies Document

const context = { db: { document } } as unknown as EventContext
const colored = (name: string) => events['set-character-color']?.(context, { name, color: 'teal' })?.docOps

test('a colour goes to the character of that name, or makes one', () => {
  expect(colored('ANNA')).toMatchObject([['set-fields', { id: 'anna', old: { color: 'red' }, new: { color: 'teal' } }]])
  expect(colored('Ben')).toMatchObject([
    ['insert-paragraphs-after', { after: 'anna', paragraphs: [{ kind: 'outline/character', title: { text: 'Ben' } }] }],
    ['set-fields', { new: { color: 'teal' } }],
  ])
})
