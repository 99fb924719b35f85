import { expect, test, vi } from 'vitest'
import { type CardActions, type CardField, cardEditorKeys } from './card-editor-keys'
import { richInputKeys } from './rich-input-keys'

const at = (text: string, offset = text.length, length = 0) => ({
  content: { text },
  selection: { offset, length, marks: {} },
})

test.each([
  { enterSubmits: false, name: 'Mod-Enter', does: 'submit' },
  { enterSubmits: false, name: 'Enter', does: undefined },
  { enterSubmits: false, name: 'S-Enter', does: 'cancel' },
  { enterSubmits: true, name: 'Enter', does: 'submit' },
  { enterSubmits: true, name: 'S-Enter', does: undefined },
  { enterSubmits: true, name: 'Escape', does: 'cancel' },
] as const)('$name in a comment, with Enter sending it: $enterSubmits', ({ enterSubmits, name, does }) => {
  const actions = { submit: vi.fn(), cancel: vi.fn() }
  expect(richInputKeys({ ...actions, enterSubmits })(name, at('Yes'))).toBe(does !== undefined)
  expect(Object.entries(actions).flatMap(([key, action]) => (action.mock.calls.length ? key : []))).toEqual(
    does ? [does] : [],
  )
})

test.each([
  ['@', at('Ask'), ['mention', 3]],
  ['#', at('Ask you', 0, 3), ['tag', 0]],
  ['/', at('see '), ['container-ref', 4]],
  ['S-/', at('see\n'), ['container-ref', 4]],
  ['/', at('and'), undefined],
])('%s is typed and offers what can stand there', (name, text, opened) => {
  const openPicker = vi.fn()
  const keys = richInputKeys({ submit: vi.fn(), cancel: vi.fn(), openPicker })
  expect(keys(name, text)).toBe(false)
  expect(openPicker.mock.calls).toEqual(opened ? [opened] : [])
})

function press(field: CardField, name: string, text = at('Rain'), given: Partial<CardActions> = {}) {
  const done: unknown[] = []
  const note =
    <A>(what: string, answer: A) =>
    (...given: unknown[]) => {
      done.push(what, ...given)
      return answer
    }
  const card: CardActions = {
    goTo: note('go', true),
    add: note('add', undefined),
    close: note('close', undefined),
    openTagPicker: note('tags', undefined),
    openLinkPicker: note('links', undefined),
    closeLinkPicker: note('no links', false),
    ...given,
  }
  return [cardEditorKeys(field, card)(name, text), ...done]
}

test('the caret walks from card to card over the ends of their texts', () => {
  expect(press('title', 'ArrowRight')).toEqual([true, 'go', { field: 'content', offset: 0 }])
  expect(press('title', 'ArrowRight', at('Rain', 2))).toEqual([false])
  expect(press('content', 'ArrowRight', at('Rain', 0, 4))).toEqual([false])
  expect(press('content', 'ArrowDown')).toEqual([true, 'go', { field: 'title', card: 'next' }])
  expect(press('title', 'ArrowLeft', at('Rain', 0))).toEqual([true, 'go', { field: 'content', card: 'previous' }])
  expect(press('content', 'Tab', at(''), { goTo: () => false })).toEqual([false])
})

test('on a card Enter goes on, breaks the line or begins the next card', () => {
  expect(press('title', 'Enter')).toEqual([true, 'go', { field: 'content' }])
  expect(press('content', 'Enter')).toEqual([false, 'no links'])
  expect(press('content', 'Enter', at(''), { enterAdds: true })).toEqual([true, 'add'])
  expect(press('title', 'S-Enter')).toEqual([true, 'add', 'close'])
})

test('only a second bracket offers links', () => {
  expect(press('content', '[', at('See '))).toEqual([false])
  expect(press('content', '[', at('See ['))).toEqual([false, 'links', { offset: 4, length: 2 }])
  expect(press('title', '[', at('See ['))).toEqual([false])
})
