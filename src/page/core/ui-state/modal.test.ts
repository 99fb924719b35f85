import { expect, test } from 'vitest'
import { System } from '../system'
import { type AppDb, event } from '../types'
import { uiState } from '.'
import type { PromptSpec } from './modal'

test('every question has an answer', () => {
  const system = new System({ features: [uiState], db: { topic: ['desk'], ui: {} } as unknown as AppDb })
  const asked = (spec: PromptSpec) => {
    system.process(event('open-prompt', spec))
    return system.db.ui.prompt
  }
  expect(asked({ message: 'Offline', noCancel: true })?.okEvent).toEqual(['noop'])
  const choice = { noCancel: true, buttons: [{ label: 'Go on' }] }
  expect(asked(choice)).toEqual(choice)
  expect(asked({ message: 'Sure?' })).toEqual({ message: 'Sure?' })
})

test('a question that takes a dialog’s place still leads to what follows when that closes', () => {
  const system = new System({ features: [uiState], db: { topic: ['desk'], ui: {} } as unknown as AppDb })
  system.process(event('open-modal', { modalKey: 'spinner', info: { title: 'x' }, onClose: event('close-prompt') }))
  system.process(event('open-prompt', { message: 'Sure?' }))
  expect(system.db.ui.modal).toMatchObject({ modalKey: 'prompt', onClose: ['close-prompt'] })
  system.process(event('close-modal'))
  system.process(event('open-prompt', { message: 'Another one?' }))
  expect(system.db.ui.modal?.onClose).toBeUndefined()
})
