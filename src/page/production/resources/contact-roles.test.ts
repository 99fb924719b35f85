/*
 * Checks `followRoles` on a small page with two roles and three contacts. Edits change which
 * contact a role has, and the descriptions of all contacts are compared after them.
 */
import { expect, test } from 'vitest'
import { newSchedule } from '#domain/document'
import { newEntity, setFields } from '#domain/schedule'
import { at, set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events, followRoles } from './contact-roles'
import { subscriptions } from './subscriptions'

test('a role goes with its name from one contact to another, and back; what somebody wrote about them stays', () => {
  const role = (id: string, contact?: string) =>
    newEntity(
      'production/resource',
      { content: { text: id.toUpperCase() }, category: 'c', tagType: 'tag/cast', contact },
      id,
    )
  const paragraphs = { ines: role('ines', 'anna'), quill: role('quill') }
  const document = { ...newSchedule(), paragraphs, production: { resources: ['ines', 'quill'] } }
  const contact = (id: string, description?: string) => ({ id, project: 'p', name: id, description })
  const contacts = {
    anna: contact('anna', 'Cast - Ines'),
    bela: contact('bela'),
    cleo: contact('cleo', 'Calls at night'),
  }
  // The event that changes a contact is replaced by one that writes straight into the page's
  // state, so its effect can be read at once.
  const page = testPage(
    {
      events: {
        ...events,
        'update-project-contact': ({ db }, { contactId, changes }) => ({
          dbUpdates: [set(['contacts', contactId], { ...db.contacts![contactId]!, ...changes })],
        }),
      },
      subscriptions: { ...subscriptions, document: () => at('document') },
      onDocOps: followRoles,
    },
    { document, contacts },
  )
  // In the order anna, bela, cleo, with a dash for an empty or absent description.
  const said = () => Object.values(page.db.contacts!).map((each) => each?.description || '-')
  const give = (to?: string) => page.send('test-edit', { ops: [setFields('ines', { contact: to })] })
  give('bela')
  expect(said()).toEqual(['-', 'Cast - Ines', 'Calls at night'])
  // The role leaves bela, but cleo's own text isn't overwritten.
  give('cleo')
  expect(said()).toEqual(['-', '-', 'Calls at night'])
  give('anna')
  expect(said()).toEqual(['Cast - Ines', '-', 'Calls at night'])
  page.send('test-edit', { ops: [setFields('quill', { contact: 'anna' })] })
  // Anna now has both roles; once Ines moves on, the one that remains is written there.
  give('bela')
  expect(said()).toEqual(['Cast - Quill', 'Cast - Ines', 'Calls at night'])
})
