import { expect, test } from 'vitest'
import { defaultTranslate, type EventContext } from '#page/core'
import type { CommandEntry, PaletteLevel } from '../types'
import { paletteItems } from './items'

const entry = (labels: string[], more: Partial<CommandEntry> = {}): CommandEntry => ({
  labels,
  events: [['noop']],
  ...more,
})

const commands = [
  entry(['Add act', 'New act', 'Append act'], { shortcut: { mod: true, key: 'a' } }),
  entry(['Export...'], { shortcut: { mod: true, key: 'a' } }),
  entry(['Never listed'], { hidden: true }),
]
const scripts = [{ id: 's', title: 'Slack Water', mainDraftId: 'd', lastUpdated: 0 }]

const context = {
  db: { appId: 'velmorapro', env: { platform: 'mac' }, ui: {} },
  read: (name: string) => (name === 'desk-scripts' ? scripts : undefined),
  registry: (name: string) => (name === 'commands' ? { commands } : {}),
  translate: defaultTranslate,
} as unknown as EventContext

const found = (query: string, level?: PaletteLevel) =>
  paletteItems(context, query, level).map(({ label, matched }) => (matched ? `${label} (${matched})` : label))

test('a command is found by any of its names, and says by which when its own doesn’t fit', () => {
  expect(found('new act')).toEqual(['Add act (New act)'])
  expect(found('act')).toEqual(['Add act'])
  expect(found('  ')).toEqual(['Add act', 'Export...'])
})

test('a script is found by its title', () => expect(found('slack')).toEqual(["Open script 'Slack Water'"]))

test('of two commands on one key the second shows it as taken', () =>
  expect(paletteItems(context, '', undefined).map(({ shortcut }) => shortcut?.greyed ?? false)).toEqual([false, true]))

test('a second list has nothing but its own entries', () => {
  const level = { title: 'Open script', placeholder: '', items: [{ label: 'Act of God', events: [] }] }
  expect(found('act', level)).toEqual(['Act of God'])
})
