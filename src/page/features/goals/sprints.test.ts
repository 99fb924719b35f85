import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, type AppEvent, event, type Feature, System, set, uiState } from '#page/core'
import { events, leaveOutOthers } from './sprints'

const script = (text: string): Document =>
  ({ order: ['a'], paragraphs: { a: { id: 'a', kind: 'action', content: { text } } } }) as unknown as Document

const page = () => {
  const open = (_context: unknown, { draftId, document }: { draftId?: string; document?: Document }) => ({
    dbUpdates: [set(['topic'], draftId ? ['drafts', draftId] : ['desk']), set(['document'], document)],
  })
  const write = (_context: unknown, { op }: { op: ParagraphOp }) => ({ docOps: [op] })
  const system = new System({
    features: [
      uiState,
      {
        name: 'goals',
        events: { ...events, open, write },
        effects: { analytics: () => undefined },
        onDocOps: leaveOutOthers,
      } as unknown as Feature,
    ],
    db: { env: {}, ui: {}, topic: ['drafts', 'main'], document: script('one two') } as unknown as AppDb,
  })
  const run = (name: string, params: object) => system.process([name, params] as unknown as AppEvent)
  return {
    system,
    show: (draftId?: string, text?: string) => run('open', { draftId, document: text && script(text) }),
    write: (insert: string, remote?: true) =>
      run('write', { op: ['change-content', { id: 'a', textOps: [{ pos: 0, insert }], remote }] }),
    left: () => {
      system.process(event('check-sprint-words', { run: system.db.ui.sprint!.run }))
      return system.db.ui.sprint?.words
    },
  }
}

test('a sprint counts what is written in it, in whichever document', () => {
  const { system, show, left } = page()
  system.process(event('start-sprint', { words: 100 }))
  show('main', 'one two three')
  expect(left()).toBe(99)
  show()
  expect(left()).toBe(99)

  const long = 'word '.repeat(500)
  show('other', long)
  system.process(event('take-sprint-along'))
  show('other', `${long} four five`)
  expect(left()).toBe(97)

  // After a reload, during which somebody else wrote three words.
  system.process(event('resume-sprint', { sprint: system.db.ui.sprint! }))
  show('other', `${long} four five six seven eight`)
  system.process(event('take-sprint-along'))
  expect(left()).toBe(97)
})

test('what others write meanwhile is none of its words', () => {
  const { system, write, left } = page()
  system.process(event('start-sprint', { words: 100 }))
  write('three ')
  write('four five six ', true)
  system.flush()
  expect(left()).toBe(99)
})
