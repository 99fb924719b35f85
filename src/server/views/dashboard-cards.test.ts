/*
 * Checks which contents of dashboard.json are accepted and what is logged about those that aren't.
 * The cases share one temporary folder and overwrite the same file in turn, which works because
 * dashboardCards reads it anew on each call.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { dashboardCards } from './dashboard-cards'

const folder = mkdtempSync(join(tmpdir(), 'velmora-cards-'))
afterAll(() => rmSync(folder, { recursive: true }))

const block = (url: string) => ({ id: 'x', title: 'News', cards: [{ kind: 'featured', title: 'Table read', url }] })

test.each([
  ['an address of the web', JSON.stringify(block('https://example.org/a')), 1],
  ['a page of this server', JSON.stringify(block('/information')), 1],
  ['a program in place of an address', JSON.stringify(block('javascript:alert(1)')), undefined],
  ['another server without its kind', JSON.stringify(block('//example.org')), undefined],
  ['a file that was cut off', '{"id":', undefined],
])('%s', (_, content, count) => {
  writeFileSync(join(folder, 'dashboard.json'), content)
  // A refused file gives undefined, not a count of 0, so one bad address costs the whole block.
  expect(dashboardCards(folder)?.cards.length).toBe(count)
})

test.each([
  ['{\n  "id": "x",\n  "title": "News"\n  "cards": []\n}', 'line 4'],
  ['{\n  "id": "x",', 'line 2'],
  [JSON.stringify(block('example.org')), 'cards.0.url: an address'],
])('the mistake in %s is told with its place', (content, place) => {
  // Nothing here restores the spy between cases, so only its last call is looked at.
  const told = vi.spyOn(console, 'warn').mockReturnValue()
  writeFileSync(join(folder, 'dashboard.json'), content)
  dashboardCards(folder)
  expect(told.mock.lastCall?.[0]).toContain(place)
})
