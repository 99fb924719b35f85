import { effect } from '@preact/signals-core'
import { expect, test, vi } from 'vitest'
import { newParagraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { core } from './core-feature'
import { at, set } from './places'
import { collect, defineFeature, type Feature } from './registries'
import { System } from './system'
import { testState } from './testing/page'
import { type AppEvent, event } from './types'
import { uiState } from './ui-state'

declare module '#page/core' {
  interface Registries {
    testLists: Record<string, { order: number }>
  }
}
declare module './types' {
  interface Events {
    'test-letter': NoParams
    'test-leave': NoParams
    'test-typed': { letter: string }
  }
  interface Subscriptions {
    'test-text': () => string | undefined
    'test-length': () => number
  }
  interface UiState {
    testText?: string
    testLeftWith?: string
  }
}

test('entries of a table come in their own order, whichever features bring them', () => {
  const listed = (name: string, orders: Record<string, number>): Feature => ({
    name,
    testLists: Object.fromEntries(Object.entries(orders).map(([key, order]) => [key, { order }])),
  })
  const table = collect('testLists', [listed('one', { last: 30, first: 10 }), listed('other', { middle: 20 })])
  expect(Object.keys(table)).toEqual(['first', 'middle', 'last'])
  expect('constructor' in table).toBe(false)
})

test('what a feature still holds back is there before the event that needs it', () => {
  let held = true
  const writing = defineFeature({
    name: 'writing',
    events: {
      'test-letter': ({ db }) => ({ dbUpdates: [set(['ui', 'testText'], `${db.ui.testText ?? ''}x`)] }),
      'test-leave': ({ db }) => ({ dbUpdates: [set(['ui', 'testLeftWith'], db.ui.testText)] }),
    },
    beforeEvent: (system, [name]) => {
      if (name !== 'test-leave' || !held) return
      held = false
      system.dispatch(event('test-letter'))
    },
  })
  const system = new System({ features: [writing], db: testState() })
  system.dispatch(event('test-leave'))
  system.dispatch(event('test-letter'))
  system.flush()
  expect(system.db.ui).toEqual({ testText: 'xx', testLeftWith: 'x' })
})

test('what waits already and belongs before an event comes in the order in which it was dispatched', () => {
  const writing = defineFeature({
    name: 'writing',
    events: {
      'test-typed': ({ db }, { letter }) => ({ dbUpdates: [set(['ui', 'testText'], (db.ui.testText ?? '') + letter)] }),
      'test-leave': ({ db }) => ({ dbUpdates: [set(['ui', 'testLeftWith'], db.ui.testText)] }),
    },
    beforeEvent: (system, [name]) => {
      if (name !== 'test-leave') return
      system.dispatch(event('test-typed', { letter: 'c' }))
      system.bringForward(new Set(['test-typed'] as const))
    },
  })
  const system = new System({ features: [writing], db: testState() })
  system.dispatch(event('test-leave'))
  for (const letter of 'ab') system.dispatch(event('test-typed', { letter }))
  system.flush()
  expect(system.db.ui.testLeftWith).toBe('abc')
})

test('nothing that is dispatched ends the loop', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const writing = defineFeature({
    name: 'writing',
    events: { 'test-letter': () => ({ dbUpdates: [set(['ui', 'testText'], 'x')] }) },
  })
  const system = new System({ features: [writing], db: testState() })
  system.dispatch(undefined as unknown as AppEvent)
  expect(() => system.flush()).toThrow()
  system.dispatch(event('test-letter'))
  system.flush()
  expect(system.db.ui.testText).toBe('x')
})

test.each<[fault: string, op: ParagraphOp]>([
  ['in a paragraph that is gone', ['change-content', { id: 'gone', textOps: [{ pos: 0, insert: 'x' }] }]],
  [
    'behind a paragraph that is gone',
    ['insert-paragraphs-after', { after: 'gone', paragraphs: [newParagraph('scene')] }],
  ],
  ['that nobody could write down', ['set-fields', { id: 'a', old: {}, new: { name: () => {} } }]],
])('an edit %s costs that edit, and the next one is made', (_fault, op) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const edits = defineFeature({ name: 'edits', events: { 'test-edit': (_context, { ops }) => ({ docOps: ops }) } })
  const document = { order: ['a'], paragraphs: { a: { id: 'a', kind: 'action', content: { text: '' } } } }
  const system = new System({ features: [core, uiState, edits], db: testState({ document }) })
  const type: ParagraphOp = ['change-content', { id: 'a', textOps: [{ pos: 0, insert: 'x' }] }]
  for (const ops of [[op], [type, op]]) {
    system.dispatch(event('test-edit', { ops }))
    system.flush()
    expect(system.db.document).toBe(document)
  }
  expect(Object.values(system.db.ui.toasts ?? {})).toMatchObject([{ kind: 'error' }])
  system.dispatch(event('test-edit', { ops: [type] }))
  system.flush()
  expect([system.db.document?.paragraphs['a']?.content?.text, system.db.fatalError]).toEqual(['x', undefined])
})

test('what fails after every event is said once', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  let failures = 0
  const broken = defineFeature({
    name: 'broken',
    afterEvent: () => {
      if (++failures === 100) return
      throw new Error('always')
    },
  })
  const system = new System({ features: [core, broken], db: testState() })
  system.dispatch(event('noop'))
  system.flush()
  expect(system.db.fatalError?.message).toBe('always')
  expect(failures).toBeLessThan(5)
})

test('events that are earlier than their handlers wait for them; where these do not come, a notice sends again what was pressed', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const loading = vi
    .fn<NonNullable<Feature['laterEvents']>>()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({
      'test-letter': ({ db }) => ({ dbUpdates: [set(['ui', 'testText'], `${db.ui.testText ?? ''}x`)] }),
    })
  const system = new System({
    features: [uiState, defineFeature({ name: 'writing', laterEvents: loading })],
    db: testState(),
  })
  system.dispatch(event('test-letter'))
  system.flush()
  vi.stubGlobal('event', { view: {} })
  system.dispatch(event('test-letter'))
  system.flush()
  vi.unstubAllGlobals()
  const notice = await vi.waitFor(() => Object.values(system.db.ui.toasts!)[0]!, 30_000)
  expect(loading).toHaveBeenCalledTimes(1)
  expect(notice.action!.events).toHaveLength(1)
  // What goes on by itself doesn't ask again for each event.
  system.dispatch(event('test-letter'))
  system.flush()
  expect(loading).toHaveBeenCalledTimes(1)
  vi.stubGlobal('event', { view: {} })
  for (const again of notice.action!.events!) system.dispatch(again)
  system.flush()
  vi.unstubAllGlobals()
  await vi.waitFor(() => expect(system.db.ui.testText).toBe('xxx'), 30_000)
  expect(loading).toHaveBeenCalledTimes(2)
})

test('after tidying up, followers go on hearing of every change, and whoever asks anew gets the latest', () => {
  const reading = defineFeature({
    name: 'reading',
    subscriptions: {
      'test-text': () => at('ui', 'testText'),
      'test-length': () => (subscribe) => subscribe('test-text')?.length ?? 0,
    },
  })
  const system = new System({ features: [reading], db: testState() })
  const write = (text: string) => system.store.apply([set(['ui', 'testText'], text)])
  const lengths: number[] = []
  const tidy = () => system.subscriptions.tidy()
  expect(system.read('test-length')).toBe(0)
  tidy()
  const stop = effect(() => void lengths.push(system.subscribe('test-length')))
  write('a')
  tidy()
  write('ab')
  expect(lengths).toEqual([0, 1, 2])
  stop()
  tidy()
  write('abc')
  expect(system.read('test-length')).toBe(3)
})
