/*
 * Checks on a test page that 'project-contacts' stays undefined until the fetched list is there,
 * even when the project and a contact are already known, and that ids without a loaded contact are
 * left out.
 */
import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { subscriptions } from './state'

test('nobody takes a project for one without contacts before they have come, whatever else is known of it', () => {
  const page = testPage(
    { subscriptions },
    { contacts: { ines: { id: 'ines', name: 'Ines' } } },
    { 'project-by-id': { contactIds: ['ines', 'tomas'] }, 'current-project-id': 'p', 'online?': false },
  )
  expect([page.read('project-contacts', 'p'), page.read('contacts-missing?')]).toEqual([undefined, true])
  page.change({ path: ['projectContacts', 'p'], set: { ids: ['ines'] } })
  expect(page.read('project-contacts', 'p')?.map(({ name }) => name)).toEqual(['Ines'])
  expect(page.read('contacts-missing?')).toBe(false)
})
