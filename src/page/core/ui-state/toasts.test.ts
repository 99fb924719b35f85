import { expect, test } from 'vitest'
import { System } from '../system'
import { type AppDb, event } from '../types'
import { uiState } from '.'

test('the same words are shown once, and as long as the last of them would be', () => {
  const system = new System({ features: [uiState], db: { topic: ['desk'], ui: {} } as unknown as AppDb })
  const toasts = () => Object.values(system.db.ui.toasts ?? {})
  for (let count = 0; count < 3; count++)
    system.process(event('add-toast', { kind: 'error', text: 'No', duration: 2000 }))
  const [{ id, run } = { id: '', run: 0 }, ...others] = toasts()
  expect(others).toEqual([])
  system.process(event('toast-ended', { id, run: run - 1 }))
  expect(toasts()).toHaveLength(1)
  system.process(event('add-toast', { kind: 'error', text: 'No', action: { label: 'Why?' } }))
  system.process(event('toast-ended', { id, run }))
  expect(toasts()).toMatchObject([{ action: { label: 'Why?' } }])
})

test('a toast waits while somebody is at it, and then stays as long as it would from the start', () => {
  const system = new System({ features: [uiState], db: { topic: ['desk'], ui: {} } as unknown as AppDb })
  const toast = () => Object.values(system.db.ui.toasts ?? {})[0]
  system.process(event('add-toast', { text: 'Deleted', duration: 2000 }))
  const { id, run } = toast()!
  system.process(event('toast-hovered', { id, held: true }))
  system.process(event('toast-ended', { id, run }))
  expect(toast()).toMatchObject({ held: true })
  system.process(event('toast-hovered', { id }))
  expect(toast()).toMatchObject({ held: false })
  system.process(event('toast-ended', { id, run: toast()!.run }))
  expect(toast()).toBeUndefined()
})
