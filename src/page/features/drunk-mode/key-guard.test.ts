/*
 * Pins down which presses `refusal` lets through and which event the others become, with plain
 * objects in place of keyboard events.
 */
import { expect, test } from 'vitest'
import { refusal } from './key-guard'

/**
 * `held` overrides the two false defaults, while `altGraph` answers for whatever modifier is asked
 * about.
 */
const press = (key: string, held: { ctrlKey?: boolean; metaKey?: boolean; altGraph?: boolean } = {}) =>
  refusal({ key, ctrlKey: false, metaKey: false, ...held, getModifierState: () => held.altGraph ?? false })

test.each<[key: string, held?: Parameters<typeof press>[1]]>([
  ['a'],
  [' '],
  ['Enter'],
  ['Shift'],
  ['Dead'],
  ['Control', { ctrlKey: true }],
  ['@', { ctrlKey: true, altGraph: true }],
])('%s writes', (key, held) => expect(press(key, held)).toBeUndefined())

// `toEqual` ignores undefined properties, so `{}` also matches `{ kind: undefined }`, as for Home.
test.each([
  ['Backspace', {}, ['drunk-mode-key-refused', { kind: 'deleted' }]],
  ['ArrowUp', {}, ['drunk-mode-key-refused', { kind: 'moved' }]],
  ['z', { ctrlKey: true }, ['drunk-mode-key-refused', {}]],
  ['Home', {}, ['drunk-mode-key-refused', {}]],
  ['Escape', {}, ['exit-drunk-mode', {}]],
  ['c', { metaKey: true }, ['exit-drunk-mode', {}]],
])('%s %o is refused', (key, held, event) => expect(press(key, held)).toEqual(event))
