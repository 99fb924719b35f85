/*
 * Runs the skills feature and its guides together in a test page, then checks state and stored
 * settings after sending events. `open` builds a fresh page for each test that needs one, so
 * nothing learned in one carries over. The last two tests need no page: one checks the lesson
 * texts and categories, the other the choice of a corner.
 */
import { expect, test } from 'vitest'
import { event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { categories, skillById } from './content'
import { freeCorner } from './guide/places'
import { skillCenter } from './index'
import { guides } from './wing'

/**
 * The guides are handed to the page directly, so nothing has to be loaded on demand, and the panel
 * stays out.
 */
const { wing: _later, sidebarTabs: _panel, ...house } = skillCenter

/** A page in which everything happens that a lesson waits for. */
function open() {
  const values = { 'focus-mode?': false, 'workspace-view': 'script' } as const
  // There has to be an account: without one `noteSkills` marks nothing.
  const page = testPage([house, guides], { currentAccount: { id: 'ida', userSettings: {} } }, values)
  const guide = () => page.db.ui.skillCenter?.guide
  const learned = () => Object.keys(page.db.currentAccount?.userSettings?.skills ?? {})
  return Object.assign(page, { guide, learned })
}

test('a guide goes on with what somebody does, whatever belongs to it, and ends as learned', () => {
  const { send, guide, learned } = open()
  send('start-skill', { id: 'sprint-timer-and-goals' })
  // Not what the first step waits for, so the guide stays at step 0.
  send('change-element', { paragraphId: 'p', kind: 'action' })
  expect(guide()).toMatchObject({ step: 0, visible: true })
  send('start-sprint', { words: 250 })
  expect(guide()).toMatchObject({ step: 1 })
  send('stop-sprint')
  expect(guide()).toMatchObject({ visible: false })
  // Not an exact list, because `change-element` above also marks `changing-paragraph-type` as
  // learned.
  expect(learned()).toContain('sprint-timer-and-goals')
})

test('one press that is several events leads on by one step', () => {
  const { run, send, guide } = open()
  send('start-skill', { id: 'open-different-document' })
  expect(guide()).toMatchObject({ step: 0 })
  const toDesk = event('switch-topic', { topic: ['desk', 'back'] })
  run(toDesk, toDesk)
  expect(guide()).toMatchObject({ step: 1, visible: true })
})

test('whoever does it without a guide has learned it, once', () => {
  const { run, send, heard, learned } = open()
  // Only the board view counts as a deed, so `treatment` teaches nothing.
  run(event('open-palette', {}), event('show-view', { view: 'treatment' }))
  expect(learned()).toEqual(['one-shortcut'])
  send('open-palette', {})
  expect(heard('skill-mark-completed')).toHaveLength(1)
})

test('no step has more than 25 words, and every skill has its place', () => {
  const words = (text: string) => text.split(/\s+/).length
  for (const { id, intro = [], steps } of Object.values(skillById))
    for (const parts of [intro, ...steps.map((step) => step.parts)]) {
      // The second entry of each tuple is the wording. Shortcuts and button labels do not count
      // towards the limit.
      const texts = parts.flatMap((part) => ('info' in part ? part.info[1] : 'type' in part ? part.type[1] : []))
      expect(words(texts.join(' ')), `${id}: ${texts.join(' ')}`).toBeLessThanOrEqual(25)
    }
  // The set counts a skill once even if several categories list it.
  expect(new Set(categories.flatMap(({ skills }) => skills)).size).toBe(Object.keys(skillById).length)
})

test('the card leaves its corner only for what lies there, and covers the least where all are taken', () => {
  const at = (left: number, top: number, weight = 1) => ({
    box: { left, top, right: left + 100, bottom: top + 20 },
    weight,
  })
  // In this window the card at the lower right spans 1040 to 1424 across and 628 to 828 down, plus
  // 8 pixels of margin.
  const corner = (...busy: ReturnType<typeof at>[]) => freeCorner('bottom-right', busy, [384, 200], [1440, 900])
  expect(corner(at(500, 500))).toBe('bottom-right')
  expect(corner(at(1200, 800))).toBe('top-right')
  expect(corner(at(1200, 800), at(1200, 100))).toBe('bottom-left')
  // One box in each corner; the lower left weighs 1, the least of 3, 2, 1 and 2.
  const everywhere = [at(1200, 800, 3), at(1200, 100, 2), at(100, 800), at(100, 100, 2)]
  expect(corner(...everywhere)).toBe('bottom-left')
  // In so small a window the box touches the card in all four corners, and a tie keeps the present
  // one.
  expect(freeCorner('top-left', [at(0, 150)], [384, 200], [400, 300])).toBe('top-left')
})
