import { expect, test } from 'vitest'
import { keyName, readKeyEvent } from './key-event'

const press = (event: Partial<KeyboardEvent> & { altGraph?: boolean }, mac = false) => {
  const { altGraph, ...fields } = event
  return keyName(
    readKeyEvent(
      { code: '', keyCode: 65, charCode: 0, getModifierState: () => altGraph ?? false, ...fields } as KeyboardEvent,
      mac,
    ),
  )
}

test.each([
  ['Cmd, Shift and z on a Mac', { key: 'z', metaKey: true, shiftKey: true }, true, 'Mod-S-Z'],
  ['Ctrl, Shift and z elsewhere', { key: 'z', ctrlKey: true, shiftKey: true }, false, 'Mod-S-Z'],
  ['Ctrl on a Mac is no Mod', { key: 'k', ctrlKey: true }, true, 'C-K'],
  ['the Windows key adds nothing', { key: 'k', metaKey: true }, false, 'K'],
  ['Alt and "["', { key: '[', altKey: true }, false, '['],
  ['Shift and "?"', { key: '?', shiftKey: true }, false, '?'],
  ['any digit', { key: '7', ctrlKey: true }, false, 'Mod-Num'],
  ['a blank', { key: ' ' }, false, 'Space'],
  ['Option writes "å", the key says "a"', { key: 'å', code: 'KeyA', altKey: true }, true, 'A-A'],
  ['Option and l write "@" on a German Mac', { key: '@', code: 'KeyL', altKey: true }, true, '@'],
  [
    'AltGr and q write "@", which is no command',
    { key: '@', code: 'KeyQ', altKey: true, ctrlKey: true, altGraph: true },
    false,
    '@',
  ],
  ['Shift alone', { key: 'Shift', shiftKey: true }, false, undefined],
])('%s', (_what, event, mac, name) => {
  expect(press(event, mac)).toBe(name)
})
