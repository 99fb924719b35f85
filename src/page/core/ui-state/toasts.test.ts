/*
 * Sends toast-ended by hand to check which countdown may remove a toast. Only one with the toast's
 * current run does, so whatever raises that number makes earlier countdowns void.
 */
import { expect, test } from 'vitest'
import { testPage } from '../testing/page'

test('the same words are shown once, and as long as the last of them would be', () => {
  const page = testPage([])
  const toasts = () => Object.values(page.db.ui.toasts ?? {})
  for (let count = 0; count < 3; count++) page.send('add-toast', { kind: 'error', text: 'No', duration: 2000 })
  const [{ id, run } = { id: '', run: 0 }, ...others] = toasts()
  expect(others).toEqual([])
  // Three additions leave run at 2, so the countdown of run 1 has been overtaken.
  page.send('toast-ended', { id, run: run - 1 })
  expect(toasts()).toHaveLength(1)
  page.send('add-toast', { kind: 'error', text: 'No', action: { label: 'Why?' } })
  page.send('toast-ended', { id, run })
  expect(toasts()).toMatchObject([{ action: { label: 'Why?' } }])
})

test('a toast waits while somebody is at it, and then stays as long as it would from the start', () => {
  const page = testPage([])
  const toast = () => Object.values(page.db.ui.toasts ?? {})[0]
  page.send('add-toast', { text: 'Deleted', duration: 2000 })
  const { id, run } = toast()!
  page.send('toast-hovered', { id, held: true })
  // The hover has raised run to 1, so this countdown of run 0 removes nothing.
  page.send('toast-ended', { id, run })
  expect(toast()).toMatchObject({ held: true })
  page.send('toast-hovered', { id })
  expect(toast()).toMatchObject({ held: false })
  page.send('toast-ended', { id, run: toast()!.run })
  expect(toast()).toBeUndefined()
})
