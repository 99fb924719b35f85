import { expect, test } from 'vitest'
import { System } from '../system'
import type { AppDb } from '../types'
import { uiState } from '.'

test('the same words are shown once, and as long as the last of them would be', () => {
  const system = new System({ features: [uiState], db: { topic: ['desk'], ui: {} } as unknown as AppDb })
  const toasts = () => Object.values(system.db.ui.toasts ?? {})
  for (let count = 0; count < 3; count++) system.process(['add-toast', { kind: 'error', text: 'No', duration: 2000 }])
  const [{ id, run } = { id: '', run: 0 }, ...others] = toasts()
  expect(others).toEqual([])
  system.process(['toast-ended', { id, run: run - 1 }])
  expect(toasts()).toHaveLength(1)
  system.process(['add-toast', { kind: 'error', text: 'No', action: { label: 'Why?' } }])
  system.process(['toast-ended', { id, run }])
  expect(toasts()).toMatchObject([{ action: { label: 'Why?' } }])
})
