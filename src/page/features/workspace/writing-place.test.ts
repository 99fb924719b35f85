import { expect, test } from 'vitest'
import {
  type AppDb,
  core,
  defineEffects,
  defineEvents,
  defineFeature,
  defineSubscriptions,
  event,
  System,
  set,
  uiState,
} from '#page/core'
import type { FocusState } from '#page/editor'
import { events } from './writing-place'

const positions = {
  ids: ['a', 'b', 'c'],
  tops: Float64Array.of(0, 10, 200, 210),
  textTops: Float64Array.of(0, 10, 200),
  head: 0,
}

const caretIn = (paragraphId: string): FocusState => ({
  paragraphId,
  place: 'document',
  orderPath: ['order'],
  field: 'text',
  offset: 0,
  length: 0,
  marks: {},
})

/** One draft of three lines; `focused` is where the caret was put. */
function open() {
  let focused: string | undefined
  let scrolledTo: string | undefined
  const places = defineFeature({
    name: 'places',
    events: {
      ...events,
      ...defineEvents({
        'focus-paragraph': (_context, { paragraphId }) => {
          focused = paragraphId
          return undefined
        },
        'scroll-to-paragraph': (_context, { paragraphId }) => {
          scrolledTo = paragraphId
          return undefined
        },
      }),
    },
    subscriptions: defineSubscriptions({
      'page-positions': () => () => positions,
      'line-pitch': () => () => 16,
    }),
    effects: defineEffects({ backendRequests: () => undefined, storage: () => undefined }),
  })
  const paragraphs = Object.fromEntries(['a', 'b', 'c'].map((id) => [id, { id, kind: 'action' }]))
  const system = new System({
    features: [{ ...core, effects: {}, start: () => undefined }, uiState, places],
    db: {
      topic: ['drafts', 'd'],
      env: { window: { size: [1000, 800], narrow: false } },
      document: { order: ['a', 'b', 'c'], paragraphs },
      currentAccount: { id: 'ida', userSettings: {} },
      ui: { placedDraft: 'd' },
    } as unknown as AppDb,
  })
  return {
    write: (paragraphId: string) => {
      system.store.apply([set(['ui', 'focusState'], caretIn(paragraphId))])
      system.process(event('remember-writing-place'))
    },
    leave: () => {
      system.process(event('save-writing-place'))
      system.flush()
    },
    elsewhere: (paragraphId: string) =>
      system.store.apply([
        set(['currentAccount', 'userSettings', 'drafts', 'd', 'viewState'], { caretParagraph: paragraphId }),
      ]),
    comeBack: () => {
      system.process(event('return-to-writing-place'))
      system.flush()
      return focused
    },
    openCopy: () => {
      focused = undefined
      system.store.apply([set(['topic'], ['drafts', 'copy'])])
      system.process(event('begin-at-writing-place'))
      system.flush()
      return focused
    },
    show: (caret: string | undefined, top: string, afterCaret = false) => {
      scrolledTo = undefined
      system.store.apply([set(['ui', 'focusState'], caret === undefined ? undefined : caretIn(caret))])
      system.process(event('show-reading-place', { topic: system.db.topic, paragraphId: top, afterCaret }))
      system.flush()
      return scrolledTo
    },
    forget: () => system.store.apply([set(['ui', 'focusState'], undefined)]),
  }
}

test('a writer comes back to where they were last, at whichever machine that was', () => {
  const { write, leave, elsewhere, comeBack } = open()
  write('b')
  leave()
  expect(comeBack()).toBe('b')
  elsewhere('c')
  expect(comeBack()).toBe('c')
  write('a')
  expect(comeBack()).toBe('a')
})

test('the window shows what it showed, once the paper is laid out, unless the caret is in sight there', () => {
  const { show } = open()
  expect(show('c', 'a')).toBe('a')
  expect(show('b', 'a')).toBeUndefined()
  expect(show(undefined, 'a')).toBe('a')
  // The caret would take the window along as it comes.
  expect(show(undefined, 'a', true)).toBeUndefined()
  expect(show('c', 'a', true)).toBe('a')
})

test('a copy opens where its writer was, and takes the caret from nobody', () => {
  const { write, forget, openCopy } = open()
  write('b')
  expect(openCopy()).toBeUndefined()
  forget()
  expect(openCopy()).toBe('b')
})
