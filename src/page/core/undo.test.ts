import { afterEach, expect, test, vi } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp, TextOp } from '#domain/operations'
import { at, core, type NoParams, System, uiState } from '#page/core'
import { event } from './types'
import { rememberRemoteOps } from './undo'

declare module '#page/core' {
  interface Events {
    'test-edit-here': { ops: readonly ParagraphOp[] }
    'test-edit-there': { ops: readonly ParagraphOp[] }
    'test-watched': NoParams
  }
}

const document: Document = {
  order: ['a', 'b'],
  paragraphs: {
    a: { id: 'a', kind: 'action', content: { text: 'one', ranges: [{ start: 0, end: 3, attrs: { b: true } }] } },
    b: { id: 'b', kind: 'action', content: { text: 'two' } },
  },
}

const asRemote = ([kind, params]: ParagraphOp) => [kind, { ...params, remote: true }] as ParagraphOp

function page(ui = {}) {
  let watched = 0
  const system = new System({
    features: [
      core,
      uiState,
      {
        name: 'test',
        events: {
          'test-edit-here': (_context, { ops }) => ({ docOps: ops }),
          'test-edit-there': ({ db }, { ops }) => ({
            docOps: ops.map(asRemote),
            dbUpdates: rememberRemoteOps(db, ops),
          }),
          'test-watched': () => void watched++,
          'focus-paragraph': () => undefined,
        },
        editRules: { closed: ({ db }) => (db.ui.readOnly ? {} : undefined) },
        pathWatchers: {
          notes: {
            paths: [at('document', 'order'), at('ui', 'flags')],
            event: event('test-watched'),
          },
        },
      },
    ],
    db: {
      topic: ['drafts', 'd'],
      appId: 'velmorapro',
      env: { platform: 'other', appName: 'Velmora', version: '' },
      document,
      ui,
    },
  })
  return {
    system,
    here: (...ops: ParagraphOp[]) => system.process(event('test-edit-here', { ops })),
    there: (...ops: ParagraphOp[]) => system.process(event('test-edit-there', { ops })),
    undo: () => system.process(event('undo')),
    redo: () => system.process(event('redo')),
    watched: () => watched,
  }
}

const insert = (id: string, pos: number, text: string): ParagraphOp => [
  'change-content',
  { id, textOps: [{ pos, insert: text }] },
]
const textOf = ({ db }: System, id: string) => db.document?.paragraphs[id]?.content?.text
type TextPlace = { paragraphId: string; offset: number }

afterEach(() => void vi.useRealTimers())

test('typing stays one step while somebody else types elsewhere', () => {
  const { system, here, there, undo, redo } = page()
  for (const [index, letter] of [...'xyz'].entries()) {
    here(insert('b', 3 + index, letter))
    there(insert('a', 3 + index, letter.toUpperCase()))
  }
  undo()
  expect([textOf(system, 'a'), textOf(system, 'b')]).toEqual(['oneXYZ', 'two'])
  redo()
  expect([textOf(system, 'a'), textOf(system, 'b')]).toEqual(['oneXYZ', 'twoxyz'])
  there(insert('b', 0, '!'))
  here(insert('b', 7, '?'))
  undo()
  expect(textOf(system, 'b')).toBe('!twoxyz')
})

test('typing is taken back in one step, and comes back', () => {
  const { system, here, undo, redo } = page()
  for (const [index, letter] of [...'xyz'].entries()) here(insert('b', 3 + index, letter))
  const typed = system.db.document
  undo()
  expect(system.db.document).toEqual(document)
  redo()
  expect(system.db.document).toEqual(typed)
  undo()
  here(insert('a', 0, '!'))
  redo()
  expect(textOf(system, 'b')).toBe('two')
})

test('what was typed before a rest stays when the words after it are taken back', () => {
  vi.useFakeTimers()
  const { system, here, undo } = page()
  here(insert('b', 3, ' red'))
  vi.advanceTimersByTime(3000)
  here(insert('b', 7, ' x'))
  vi.advanceTimersByTime(3000)
  here(['change-content', { id: 'b', textOps: [{ pos: 8, delete: 'x' }] }])
  here(insert('b', 8, 'cat'))
  undo()
  expect(textOf(system, 'b')).toBe('two red')
  undo()
  expect(textOf(system, 'b')).toBe('two')
})

test('undo leaves a selection over several paragraphs, but not without its ends', () => {
  const select = (system: System) => {
    const [anchor, head] = ['a', 'c'].map((paragraphId) => ({ paragraphId, offset: 0 })) as [TextPlace, TextPlace]
    system.store.apply([
      { path: ['ui', 'blockSelection'], set: { active: true, orderPath: ['document', 'order'], anchor, head } },
    ])
  }
  const { system, here, undo } = page()
  here(['insert-paragraphs-after', { after: 'b', paragraphs: [{ id: 'c', kind: 'action', content: { text: '' } }] }])
  here(insert('c', 0, 'new'))
  select(system)
  const focused = () => system.history.findLast(([name]) => name === 'focus-paragraph')
  undo()
  expect(focused()).toBeUndefined()
  undo()
  expect(focused()).toMatchObject(['focus-paragraph', { paragraphId: 'b' }])
})

test('a selection whose upper end is taken back leaves the caret at the other one', () => {
  const { system, here, undo } = page()
  here(['insert-paragraphs-after', { paragraphs: [{ id: 'c', kind: 'action', content: { text: 'new' } }] }])
  const [orderPath, anchor, head] = [
    ['document', 'order'],
    { paragraphId: 'a', offset: 0 },
    { paragraphId: 'c', offset: 0 },
  ] as const
  system.store.apply([
    { path: ['ui', 'focusState'], set: { ...anchor, orderPath, field: 'content', length: 0 } },
    { path: ['ui', 'blockSelection'], set: { active: true, orderPath, anchor, head } },
  ])
  undo()
  expect(system.history.findLast(([name]) => name === 'focus-paragraph')).toMatchObject(['focus-paragraph', anchor])
})

test('a letter and its deletion leave nothing to take back', () => {
  const { system, here, there, undo } = page()
  here(insert('b', 3, 's'))
  there(insert('a', 0, '!'))
  here(insert('a', 4, 'd'))
  there(insert('b', 0, '!'))
  here(['change-content', { id: 'a', textOps: [{ pos: 4, delete: 'd' }] }])
  undo()
  expect([textOf(system, 'a'), textOf(system, 'b')]).toEqual(['!one', '!two'])
  undo()
  expect([textOf(system, 'a'), textOf(system, 'b')]).toEqual(['!one', '!two'])
})

test('what is written over selected words makes way for them in one step, also when its first letter was a slip', () => {
  const { system, here, undo, redo } = page()
  const edit = (...textOps: TextOp[]) => here(['change-content', { id: 'b', textOps }])
  edit({ pos: 0, delete: 'two' }, { pos: 0, insert: 's' })
  for (const [place, letter] of [...'ix'].entries()) here(insert('b', place + 1, letter))
  undo()
  expect(textOf(system, 'b')).toBe('two')
  redo()
  expect(textOf(system, 'b')).toBe('six')
  edit({ pos: 0, delete: 'six' }, { pos: 0, insert: 'w' })
  edit({ pos: 0, delete: 'w' })
  undo()
  expect(textOf(system, 'b')).toBe('six')
})

test('what was deleted comes back with its marks', () => {
  const { system, here, undo } = page()
  here(['change-content', { id: 'a', textOps: [{ pos: 1, delete: 'ne' }] }])
  here(['remove-paragraphs-after', { paragraphs: [document.paragraphs['b']!] }])
  undo()
  undo()
  expect(system.db.document).toEqual(document)
})

test('the caret goes with what was put in the place of the whole text, and with what stood there', () => {
  const { system, here, undo, redo } = page()
  const { a, b } = document.paragraphs
  here(
    ['insert-paragraphs-after', { after: 'b', paragraphs: [{ id: 'c', kind: 'action', content: { text: 'new' } }] }],
    ['remove-paragraphs-after', { paragraphs: [a!, b!] }],
  )
  for (const [step, caret] of [
    [undo, 'b'],
    [redo, 'c'],
  ] as const) {
    step()
    const focused = system.history.findLast(([name]) => name === 'focus-paragraph')
    expect(focused).toMatchObject(['focus-paragraph', { paragraphId: caret }])
  }
})

test('the caret stays in the text when the first paragraph goes that had it', () => {
  const { system, here, undo } = page()
  here(['insert-paragraphs-after', { paragraphs: [{ id: 'c', kind: 'action', content: { text: '' } }] }])
  const focusState = { paragraphId: 'c', orderPath: ['document', 'order'], field: 'content', offset: 0, length: 0 }
  system.store.apply([{ path: ['ui', 'focusState'], set: focusState }])
  undo()
  const focused = system.history.findLast(([name]) => name === 'focus-paragraph')
  expect(focused).toMatchObject(['focus-paragraph', { paragraphId: 'a', offset: 0 }])
})

test('an edit that is only half of what the writer does is taken back with the other half', () => {
  const { system, here, undo } = page()
  here(['remove-paragraphs-after', { after: 'a', paragraphs: [document.paragraphs['b']!] }])
  system.process(event('join-next-edit'))
  here(insert('a', 3, '!'))
  undo()
  expect(system.db.document).toEqual(document)
})

test('all that was written in a paragraph is taken back with what follows from it', () => {
  vi.useFakeTimers()
  const { system, here, undo } = page()
  here(insert('b', 3, '!'))
  const before = system.db.document
  for (const [at, letter] of [...'abc'].entries()) {
    vi.advanceTimersByTime(5000)
    here(insert('a', at, letter))
  }
  system.process(event('join-next-edit', { paragraphId: 'a' }))
  here(insert('b', 0, 'follows'))
  undo()
  expect(system.db.document).toEqual(before)
})

test('undo leaves alone what others did meanwhile', () => {
  const { system, here, there, undo, redo } = page()
  here(insert('b', 0, 'my '))
  there(insert('b', 0, 'their '), insert('a', 3, '!'))
  here(insert('b', 0, '- '))
  undo()
  undo()
  expect(textOf(system, 'b')).toBe('their two')
  expect(textOf(system, 'a')).toBe('one!')
  redo()
  expect(textOf(system, 'b')).toContain('my ')
})

test('a refused undo can be tried again', () => {
  const { system, here, undo } = page()
  here(insert('b', 3, '!'))
  system.store.apply([{ path: ['ui', 'readOnly'], set: true }])
  undo()
  expect(textOf(system, 'b')).toBe('two!')
  system.store.apply([{ path: ['ui', 'readOnly'], set: false }])
  undo()
  expect(textOf(system, 'b')).toBe('two')
})

test('a document that a rule closes takes what others do, and nothing else', () => {
  const { system, here, there } = page({ readOnly: true })
  here(insert('a', 0, 'x'))
  there(insert('a', 0, 'y'))
  expect(textOf(system, 'a')).toBe('yone')
})

test('operations that could never be sent are refused before they are in the document', () => {
  const { system, here } = page()
  here(['set-fields', { id: 'a', old: {}, new: { color: null } }])
  expect(system.db.document).toEqual(document)
})

test('watchers hear of what changes in the document, and of nothing else', () => {
  const { here, watched } = page()
  here(['insert-paragraphs-after', { after: 'a', paragraphs: [{ id: 'n', kind: 'action' }] }])
  here(insert('a', 0, 'x'))
  expect(watched()).toBe(1)
})
