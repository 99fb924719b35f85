import { expect, test } from 'vitest'
import { core, System, uiState } from '..'
import { type AppDb, event } from '../types'

test('whoever sets something up without an account gets no account by it', () => {
  const db = { topic: ['desk'], appId: 'velmorapro', env: {}, ui: {} } as unknown as AppDb
  const system = new System({ features: [core, uiState], db })
  for (const value of [true, false])
    system.process(event('set-user-setting', { path: ['leftSidebar', 'unpinned'], value }))
  expect(system.read('user-setting', ['leftSidebar', 'unpinned'])).toBe(false)
  expect(system.db.currentAccount).toBeUndefined()
})
