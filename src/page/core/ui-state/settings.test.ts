/*
 * Saves a setting twice with nobody signed in: the last value must be read back, and no
 * currentAccount may appear.
 */
import { expect, test } from 'vitest'
import { saveSetting, setting } from '..'
import { testPage } from '../testing/page'

test('whoever sets something up without an account gets no account by it', () => {
  const page = testPage([])
  for (const value of [true, false]) page.run(saveSetting(setting('leftSidebar', 'unpinned'), value))
  expect(page.read('user-setting', setting('leftSidebar', 'unpinned'))).toBe(false)
  expect(page.db.currentAccount).toBeUndefined()
})
