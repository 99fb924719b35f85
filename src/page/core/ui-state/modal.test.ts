/*
 * Sends modal events to a test page and reads ui.prompt and ui.modal afterwards. The cases cover
 * the answer given to a question that has none, the onClose handed on to a question that replaces
 * a dialog, the dialog kept under below, and a typed name merged with a changed one.
 */
import { expect, test } from 'vitest'
import { testPage } from '../testing/page'
import { event } from '../types'
import { answeredName, type PromptSpec } from './modal'

test('every question has an answer', () => {
  const page = testPage([])
  const asked = (spec: PromptSpec) => {
    page.send('open-prompt', spec)
    return page.db.ui.prompt
  }
  expect(asked({ message: 'Offline', noCancel: true })?.okEvent).toEqual(['noop'])
  const choice = { noCancel: true, buttons: [{ label: 'Go on' }] }
  expect(asked(choice)).toEqual(choice)
  expect(asked({ message: 'Sure?' })).toEqual({ message: 'Sure?' })
})

test('a question that takes a dialog’s place still leads to what follows when that closes', () => {
  const page = testPage([])
  page.send('open-modal', { modalKey: 'spinner', info: { title: 'x' }, onClose: event('close-prompt') })
  page.send('open-prompt', { message: 'Sure?' })
  expect(page.db.ui.modal).toMatchObject({ modalKey: 'prompt', onClose: ['close-prompt'] })
  page.send('close-modal')
  // Closing only sets open to false, so the old onClose is still in the state; it isn't handed on
  // because that modal is no longer open.
  page.send('open-prompt', { message: 'Another one?' })
  expect(page.db.ui.modal?.onClose).toBeUndefined()
})

test('a question above a dialog leaves it there', () => {
  const page = testPage([])
  page.send('open-modal', { modalKey: 'spinner', info: { title: 'x' }, onClose: event('close-prompt') })
  const { modal } = page.db.ui
  page.send('open-prompt', { message: 'Sure?', above: true })
  expect(page.db.ui.modal).toEqual({ open: true, modalKey: 'prompt', below: modal })
  page.send('run-prompt-events', { events: [] })
  expect(page.db.ui.modal).toEqual(modal)
})

test('whoever is asked for a name keeps what others make of it meanwhile', () => {
  const page = testPage([])
  const key = 'loader-message'
  page.send('open-prompt', { input: { valueKey: key, default: 'Sea Road' } })
  expect(answeredName(page.db, key, 'Salt Road')).toBe('Salt Road')
  // The question began with Sea Road, so the writer's change is the added 2, and it is carried
  // over to Salt Road.
  page.send('set-ui-value', { key, value: 'Sea Road 2 ' })
  expect(answeredName(page.db, key, 'Salt Road')).toBe('Salt Road 2')
})
