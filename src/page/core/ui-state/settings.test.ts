import { expect, test } from 'vitest'
import { core, System, saveSetting, setting, uiState } from '..'
import type { AppDb } from '../types'

test('whoever sets something up without an account gets no account by it', () => {
  const db = { topic: ['desk'], appId: 'velmorapro', env: {}, ui: {} } as unknown as AppDb
  const system = new System({ features: [core, uiState], db })
  for (const value of [true, false]) system.process(saveSetting(setting('leftSidebar', 'unpinned'), value))
  expect(system.read('user-setting', setting('leftSidebar', 'unpinned'))).toBe(false)
  expect(system.db.currentAccount).toBeUndefined()
})
