import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { set } from '#domain/operations'
import { type AppDb, type AppEvent, event, type Feature, System, uiState } from '#page/core'
import { events } from './sprints'

const script = (text: string): Document =>
  ({ order: ['a'], paragraphs: { a: { id: 'a', kind: 'action', content: { text } } } }) as unknown as Document

test('a sprint counts what is written in it, in whichever document', () => {
  const open = (_context: unknown, { document }: { document?: Document }) => ({
    dbUpdates: [set(['document'], document)],
  })
  const system = new System({
    features: [uiState, { name: 'goals', events: { ...events, open } } as unknown as Feature],
    db: { env: {}, ui: {}, document: script('one two') } as unknown as AppDb,
  })
  const show = (document?: Document) => system.process(['open', { document }] as unknown as AppEvent)
  const left = () => {
    system.process(event('check-sprint-words', { run: system.db.ui.sprint!.run }))
    return system.db.ui.sprint?.words
  }
  system.process(event('start-sprint', { words: 100 }))
  show(script('one two three'))
  expect(left()).toBe(99)
  show()
  expect(left()).toBe(99)

  const long = 'word '.repeat(500)
  show(script(long))
  system.process(event('take-sprint-along'))
  show(script(`${long} four five`))
  expect(left()).toBe(97)
})
