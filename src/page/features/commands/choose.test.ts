import { expect, test } from 'vitest'
import { event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import type { KeyEvent } from '#page/editor'
import { commandForKey } from './choose'
import { buildCommandIndex } from './command-index'
import type { CommandEntry, Condition, KeyFocus } from './types'

const press = (key: string, event: Partial<KeyEvent> = {}): KeyEvent => ({
  key,
  keyCode: 0,
  meta: false,
  ctrl: false,
  alt: false,
  shift: false,
  mac: false,
  bodyTarget: true,
  ...event,
})
const body: KeyFocus = { inInput: false, inRichText: false, ids: [] }

function choose(
  entries: CommandEntry[],
  event: KeyEvent,
  options: { focus?: KeyFocus; now?: Condition[]; mac?: boolean } = {},
) {
  const { focus = body, now = [], mac } = options
  const platform = mac ? 'mac' : 'windows'
  const commandContexts = Object.fromEntries(now.map((name) => [name, () => true]))
  const { system } = testPage({ commandContexts }, { env: { platform } })
  return commandForKey(system, buildCommandIndex(entries, platform), event, focus)?.id
}

const undo: CommandEntry = {
  id: 'undo',
  shortcut: { mod: true, key: 'z' },
  events: [event('noop')],
  inFocus: ['replace-input'],
}

test("the platform's modifier runs a command, with Caps Lock on too", () => {
  expect(choose([undo], press('z', { ctrl: true }))).toBe('undo')
  expect(choose([undo], press('Z', { ctrl: true }))).toBe('undo')
  expect(choose([undo], press('z', { ctrl: true }), { mac: true })).toBeUndefined()
  expect(choose([undo], press('z', { meta: true }), { mac: true })).toBe('undo')
  expect(choose([undo], press('z', { ctrl: true, shift: true }))).toBeUndefined()
})

test('what a writer types is never taken for a command', () => {
  const scripts: CommandEntry = { id: 'scripts', shortcut: { key: 's' }, events: [event('noop')] }
  const input: KeyFocus = { inInput: true, inRichText: false, ids: ['title'] }
  const field: KeyFocus = { inInput: false, inRichText: true, ids: [] }
  expect(choose([scripts], press('s'))).toBe('scripts')
  expect(choose([scripts], press('s'), { focus: input })).toBeUndefined()
  expect(choose([scripts], press('s'), { focus: field })).toBeUndefined()
  expect(choose([undo], press('z', { ctrl: true }), { focus: field })).toBe('undo')
  expect(choose([undo], press('z', { ctrl: true }), { focus: input })).toBeUndefined()
  expect(choose([undo], press('z', { ctrl: true }), { focus: { ...input, ids: ['replace-input'] } })).toBe('undo')
})

test('a letter does nothing behind a dialog', () => {
  const entry = (id: string, condition: Condition): CommandEntry => ({
    id,
    shortcut: { key: 'p' },
    events: [event('noop')],
    whenAny: [condition],
  })
  const focus = { ...body, inDialog: true }
  const entries = [entry('projects', 'desk-page'), entry('pdf', 'export-dialog-open')]
  expect(choose(entries, press('p'), { now: ['desk-page'], focus })).toBeUndefined()
  expect(choose(entries, press('p'), { now: ['desk-page', 'export-dialog-open'], focus })).toBe('pdf')
})

test('of two commands on one key the one for the rarer situation is meant', () => {
  const entry = (id: string, ...whenAll: Condition[]): CommandEntry => ({
    id,
    shortcut: { key: 'd' },
    events: [event('noop')],
    whenAll,
  })
  const entries = [entry('page', 'document-view'), entry('board', 'board-open')]
  expect(choose(entries, press('d'), { now: ['document-view', 'board-open'] })).toBe('board')
  expect(choose(entries, press('d'), { now: ['document-view'] })).toBe('page')
  expect(choose(entries, press('d'))).toBeUndefined()
})
