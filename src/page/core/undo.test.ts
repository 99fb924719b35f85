import { afterEach, expect, test, vi } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp, TextOp } from '#domain/operations'
import { at, type NoParams } from '#page/core'
import { testPage } from './testing/page'
import { event } from './types'
import { rememberRemoteOps } from './undo'

declare module '#page/core' {
  interface Events {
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

function open(ui = {}) {
  const page = testPage(
    {
      events: {
        'test-edit-there': ({ db }, { ops }) => ({ docOps: ops.map(asRemote), dbUpdates: rememberRemoteOps(db, ops) }),
      },
      editRules: { closed: ({ db }) => (db.ui.readOnly ? {} : undefined) },
      pathWatchers: {
        notes: {
          paths: [at('document', 'order'), at('ui', 'flags')],
          event: event('test-watched'),
        },
      },
    },
    { document, ui },
  )
  return Object.assign(page, {
    here: page.edit,
    there: (...ops: ParagraphOp[]) => page.send('test-edit-there', { ops }),
    undo: () => page.send('undo'),
    redo: () => page.send('redo'),
    textOf: (id: string) => page.db.document?.paragraphs[id]?.content?.text,
    focused: () => page.heard('focus-paragraph').at(-1),
  })
}

const insert = (id: string, pos: number, text: string): ParagraphOp => [
  'change-content',
  { id, textOps: [{ pos, insert: text }] },
]
type TextPlace = { paragraphId: string; offset: number }

afterEach(() => void vi.useRealTimers())

test('typing stays one step while somebody else types elsewhere', () => {
  const page = open()
  for (const [index, letter] of [...'xyz'].entries()) {
    page.here(insert('b', 3 + index, letter))
    page.there(insert('a', 3 + index, letter.toUpperCase()))
  }
  page.undo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['oneXYZ', 'two'])
  page.redo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['oneXYZ', 'twoxyz'])
  page.there(insert('b', 0, '!'))
  page.here(insert('b', 7, '?'))
  page.undo()
  expect(page.textOf('b')).toBe('!twoxyz')
})

test('typing is taken back in one step, and comes back', () => {
  const page = open()
  for (const [index, letter] of [...'xyz'].entries()) page.here(insert('b', 3 + index, letter))
  const typed = page.db.document
  page.undo()
  expect(page.db.document).toEqual(document)
  page.redo()
  expect(page.db.document).toEqual(typed)
  page.undo()
  page.here(insert('a', 0, '!'))
  page.redo()
  expect(page.textOf('b')).toBe('two')
})

test('what was typed before a rest stays when the words after it are taken back', () => {
  vi.useFakeTimers()
  const page = open()
  page.here(insert('b', 3, ' red'))
  vi.advanceTimersByTime(3000)
  page.here(insert('b', 7, ' x'))
  vi.advanceTimersByTime(3000)
  page.here(['change-content', { id: 'b', textOps: [{ pos: 8, delete: 'x' }] }])
  page.here(insert('b', 8, 'cat'))
  page.undo()
  expect(page.textOf('b')).toBe('two red')
  page.undo()
  expect(page.textOf('b')).toBe('two')
})

test('undo leaves a selection over several paragraphs, but not without its ends', () => {
  const select = () => {
    const [anchor, head] = ['a', 'c'].map((paragraphId) => ({ paragraphId, offset: 0 })) as [TextPlace, TextPlace]
    page.change({
      path: ['ui', 'blockSelection'],
      set: { active: true, orderPath: ['document', 'order'], anchor, head },
    })
  }
  const page = open()
  page.here([
    'insert-paragraphs-after',
    { after: 'b', paragraphs: [{ id: 'c', kind: 'action', content: { text: '' } }] },
  ])
  page.here(insert('c', 0, 'new'))
  select()
  page.undo()
  expect(page.focused()).toBeUndefined()
  page.undo()
  expect(page.focused()).toMatchObject({ paragraphId: 'b' })
})

test('a selection whose upper end is taken back leaves the caret at the other one', () => {
  const page = open()
  page.here(['insert-paragraphs-after', { paragraphs: [{ id: 'c', kind: 'action', content: { text: 'new' } }] }])
  const [orderPath, anchor, head] = [
    ['document', 'order'],
    { paragraphId: 'a', offset: 0 },
    { paragraphId: 'c', offset: 0 },
  ] as const
  page.change(
    { path: ['ui', 'focusState'], set: { ...anchor, orderPath, field: 'content', length: 0 } },
    { path: ['ui', 'blockSelection'], set: { active: true, orderPath, anchor, head } },
  )
  page.undo()
  expect(page.focused()).toMatchObject(anchor)
})

test('a letter and its deletion leave nothing to take back', () => {
  const page = open()
  page.here(insert('b', 3, 's'))
  page.there(insert('a', 0, '!'))
  page.here(insert('a', 4, 'd'))
  page.there(insert('b', 0, '!'))
  page.here(['change-content', { id: 'a', textOps: [{ pos: 4, delete: 'd' }] }])
  page.undo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['!one', '!two'])
  page.undo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['!one', '!two'])
})

test('what is written over selected words makes way for them in one step, also when its first letter was a slip', () => {
  const page = open()
  const edit = (...textOps: TextOp[]) => page.here(['change-content', { id: 'b', textOps }])
  edit({ pos: 0, delete: 'two' }, { pos: 0, insert: 's' })
  for (const [place, letter] of [...'ix'].entries()) page.here(insert('b', place + 1, letter))
  page.undo()
  expect(page.textOf('b')).toBe('two')
  page.redo()
  expect(page.textOf('b')).toBe('six')
  edit({ pos: 0, delete: 'six' }, { pos: 0, insert: 'w' })
  edit({ pos: 0, delete: 'w' })
  page.undo()
  expect(page.textOf('b')).toBe('six')
})

test('what was deleted comes back with its marks', () => {
  const page = open()
  page.here(['change-content', { id: 'a', textOps: [{ pos: 1, delete: 'ne' }] }])
  page.here(['remove-paragraphs-after', { paragraphs: [document.paragraphs['b']!] }])
  page.undo()
  page.undo()
  expect(page.db.document).toEqual(document)
})

test('the caret goes with what was put in the place of the whole text, and with what stood there', () => {
  const page = open()
  const { a, b } = document.paragraphs
  page.here(
    ['insert-paragraphs-after', { after: 'b', paragraphs: [{ id: 'c', kind: 'action', content: { text: 'new' } }] }],
    ['remove-paragraphs-after', { paragraphs: [a!, b!] }],
  )
  for (const [step, caret] of [
    ['undo', 'b'],
    ['redo', 'c'],
  ] as const) {
    page[step]()
    expect(page.focused()).toMatchObject({ paragraphId: caret })
  }
})

test('the caret stays in the text when the first paragraph goes that had it', () => {
  const page = open()
  page.here(['insert-paragraphs-after', { paragraphs: [{ id: 'c', kind: 'action', content: { text: '' } }] }])
  const focusState = { paragraphId: 'c', orderPath: ['document', 'order'], field: 'content', offset: 0, length: 0 }
  page.change({ path: ['ui', 'focusState'], set: focusState })
  page.undo()
  expect(page.focused()).toMatchObject({ paragraphId: 'a', offset: 0 })
})

test('an edit that is only half of what the writer does is taken back with the other half', () => {
  const page = open()
  page.here(['remove-paragraphs-after', { after: 'a', paragraphs: [document.paragraphs['b']!] }])
  page.send('join-next-edit')
  page.here(insert('a', 3, '!'))
  page.undo()
  expect(page.db.document).toEqual(document)
})

test('all that was written in a paragraph is taken back with what follows from it', () => {
  vi.useFakeTimers()
  const page = open()
  page.here(insert('b', 3, '!'))
  const before = page.db.document
  for (const [at, letter] of [...'abc'].entries()) {
    vi.advanceTimersByTime(5000)
    page.here(insert('a', at, letter))
  }
  page.send('join-next-edit', { paragraphId: 'a' })
  page.here(insert('b', 0, 'follows'))
  page.undo()
  expect(page.db.document).toEqual(before)
})

test('undo leaves alone what others did meanwhile', () => {
  const page = open()
  page.here(insert('b', 0, 'my '))
  page.there(insert('b', 0, 'their '), insert('a', 3, '!'))
  page.here(insert('b', 0, '- '))
  page.undo()
  page.undo()
  expect(page.textOf('b')).toBe('their two')
  expect(page.textOf('a')).toBe('one!')
  page.redo()
  expect(page.textOf('b')).toContain('my ')
})

test('a refused undo can be tried again', () => {
  const page = open()
  page.here(insert('b', 3, '!'))
  page.change({ path: ['ui', 'readOnly'], set: true })
  page.undo()
  expect(page.textOf('b')).toBe('two!')
  page.change({ path: ['ui', 'readOnly'], set: false })
  page.undo()
  expect(page.textOf('b')).toBe('two')
})

test('a document that a rule closes takes what others do, and nothing else', () => {
  const page = open({ readOnly: true })
  page.here(insert('a', 0, 'x'))
  page.there(insert('a', 0, 'y'))
  expect(page.textOf('a')).toBe('yone')
})

test('operations that could never be sent are refused before they are in the document', () => {
  const page = open()
  expect(() => page.here(['set-fields', { id: 'a', old: {}, new: { color: null } }])).toThrow()
  expect(page.db.document).toEqual(document)
})

test('watchers hear of what changes in the document, and of nothing else', () => {
  const page = open()
  page.here(['insert-paragraphs-after', { after: 'a', paragraphs: [{ id: 'n', kind: 'action' }] }])
  page.here(insert('a', 0, 'x'))
  expect(page.heard('test-watched')).toHaveLength(1)
})
