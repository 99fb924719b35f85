/*
 * Runs listScripts over four scripts, one of them archived, and checks order, total and
 * filteredOut. Each row changes only the settings it is about; the rest come from the defaults in
 * the test body.
 */
import { beforeAll, expect, test } from 'vitest'
import { loadSearch } from '#page/kit'
import type { Script } from '#protocol'
import { listScripts } from './script-list'
import type { DeskSection, ListSettings } from './types'

// Vitest waits for a promise returned here before it runs the first case.
beforeAll(loadSearch)

/**
 * The title doubles as id, so titles must differ: the search picks its scripts by id.
 */
const script = (title: string, fields: Partial<Script> = {}): Script =>
  ({ id: title, title, createdBy: 'ida', lastUpdated: 0, settings: {}, ...fields }) as Script

const scripts = [
  script('Slack Water', { lastUpdated: 3, settings: { episode: 10 } }),
  script('Bell Weather', { lastUpdated: 9, createdBy: 'sam', settings: { episode: 9 } }),
  script('The Long Shift', { lastUpdated: 1, settings: { seriesBible: true } }),
  script('Half a House', { lastUpdated: 5, archived: true }),
]

// The number is what the tab or search hides, without the archived script: 'my' shows two, so 4 -
// 1 - 2 = 1. In the archive tab nothing is taken off for it: 4 - 1 = 3.
test.each<[string, Partial<ListSettings>, string[], number, DeskSection?]>([
  ['the last edited first', {}, ['Bell Weather', 'Slack Water', 'The Long Shift'], 0],
  ['only what the account made', { tab: 'my' }, ['Slack Water', 'The Long Shift'], 1],
  ['only what others made', { tab: 'others' }, ['Bell Weather'], 2],
  ['only the archive', { tab: 'archived' }, ['Half a House'], 3],
  ['typing errors still find it', { search: 'slck watr' }, ['Slack Water'], 2],
  ['by title', { sort: 'title' }, ['Bell Weather', 'Slack Water', 'The Long Shift'], 0],
  [
    'a project’s bible before its episodes, ten after nine',
    { sort: 'episode' },
    ['The Long Shift', 'Bell Weather', 'Slack Water'],
    0,
    'projects',
  ],
])('%s', (_, settings, titles, filteredOut, section = 'documents') => {
  const list = listScripts(scripts, section, 'ida', { tab: 'all', sort: 'last-updated', view: 'list', ...settings })
  expect(list.scripts.map(({ title }) => title)).toEqual(titles)
  expect([list.total, list.filteredOut]).toEqual([4, filteredOut])
})
