import { beforeAll, expect, test } from 'vitest'
import { event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { loadSearch } from '#page/kit'
import type { CommandEntry, PaletteFind, PaletteLevel } from '../types'
import { paletteItems, scripts } from './items'

beforeAll(loadSearch)

const entry = (labels: string[], more: Partial<CommandEntry> = {}): CommandEntry => ({
  labels,
  events: [event('noop')],
  ...more,
})

const commands = [
  entry(['Add act', 'New act', 'Append act'], { shortcut: { mod: true, key: 'a' } }),
  entry(['Export...'], { shortcut: { mod: true, key: 'a' } }),
  entry(['Never listed'], { hidden: true }),
]
const words: PaletteFind = {
  kind: 'words',
  order: 10,
  items: (_context, name) => [{ label: "Search for '%1'", name, events: [] }],
}
const deskScripts = [{ id: 's', title: 'Slack Water', mainDraftId: 'd', lastUpdated: 0 }]

const { system } = testPage(
  { commands: { commands }, paletteFinds: { scripts, words } },
  { env: { platform: 'mac' } },
  { 'desk-scripts': deskScripts },
)

const found = (query: string, level?: PaletteLevel) =>
  paletteItems(system, query, level).map(({ label, matched, name = '' }) =>
    label.replace('%1', name).concat(matched ? ` (${matched})` : ''),
  )

test('a command is found by any of its names, and says by which when its own doesn’t fit', () => {
  expect(found('new act')).toEqual(['Add act (New act)', "Search for 'new act'"])
  expect(found('act')[0]).toBe('Add act')
  expect(found('  ')).toEqual(['Add act', 'Export...'])
})

test('a script is found by a few letters of its title, before what can be done with them', () => {
  expect(found('slwa')).toEqual(["Open script 'Slack Water'", "Search for 'slwa'"])
  expect(paletteItems(system, 'slwa', undefined)[0]?.indexes).toEqual([0, 1, 6, 7])
})

test('with a letter too few, commands and scripts are found where nothing has what was typed', () => {
  expect(found('exprt')).toEqual(['Export...', "Search for 'exprt'"])
  expect(found('slak')).toEqual(["Open script 'Slack Water'", "Search for 'slak'"])
})

test('what somebody has begun to write comes first, and a first name before others', () => {
  const labels = [
    ['Re-import revision...', 'Import changes from Final Draft'],
    ['Customize page layout', 'Page settings'],
    ['Pin / unpin left sidebar'],
    ['Open settings', 'Preferences'],
    ['Find...'],
  ]
  const pilot = [{ id: 's', title: 'Pilot', mainDraftId: 'd', lastUpdated: 0 }]
  const page = testPage(
    { commands: { commands: labels.map((those) => entry(those)) }, paletteFinds: { scripts } },
    { env: { platform: 'mac' } },
    { 'desk-scripts': pilot },
  )
  const first = (query: string) => paletteItems(page.system, query, undefined)[0]
  expect(first('find')?.label).toBe('Find...')
  expect(first('settings')?.label).toBe('Open settings')
  expect(first('pil')?.name).toBe('Pilot')
  expect(first('pin')?.label).toBe('Pin / unpin left sidebar')
})

test('two scripts of one name are told apart by their projects', () => {
  const pilots = ['Estuary Plays', 'The Long Shift'].map((projectName, index) => ({
    ...deskScripts[0]!,
    id: projectName,
    title: 'Pilot',
    projectName,
    lastUpdated: index,
  }))
  const page = testPage({ paletteFinds: { scripts } }, {}, { 'desk-scripts': pilots })
  const hints = paletteItems(page.system, 'pilot', undefined).map(({ hint }) => hint)
  expect(hints).toEqual(['The Long Shift', 'Estuary Plays'])
})

test('of two commands on one key the second shows it as taken', () =>
  expect(paletteItems(system, '', undefined).map(({ shortcut }) => shortcut?.greyed ?? false)).toEqual([false, true]))

test('a second list has its own entries, and scripts once', () => {
  const open = paletteItems(system, 'slack', undefined)[0]!
  const items = [
    { label: 'Act of God', events: [] },
    { label: 'Slack Water', events: open.events },
  ]
  const level = { title: 'Open script', placeholder: '', items }
  expect(found('act', level)).toEqual(['Act of God'])
  expect(found('slack', level)).toEqual(['Slack Water'])
})
