/*
 * Takes one contact through its life on a test server: made, changed, wrongly and then rightly
 * deleted. Mara does the writing, and Ada, who may only read the project, checks the result, so it
 * also shows what a reader gets. The second contact is there for two edits that meet, and to be
 * the one left at the end.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Contact, Project } from '#protocol'
import { invite } from '../testing/people'
import { testServer } from '../testing/server'

const server = testServer()

test('a contact is made once, keeps what is written of it, and is removed from its own project only', async () => {
  const mara = await server.signUp('mara@example.com')
  const ada = await server.signUp('ada@example.com')
  const [projectId, otherId, id] = [newId(), newId(), newId()]
  await mara.request('create-project', { id: projectId, name: 'Season' })
  await mara.request('create-project', { id: otherId, name: 'Other' })
  await invite(mara, { projectId }, ada, 'readonly')

  const fields = { name: ' Ines Duarte ', phoneNumber: '+351 900 000 000' }
  for (const _try of [1, 2]) await mara.request('create-project-contact', { projectId, id, ...fields })
  const { contact: boat } = await mara.request('create-project-contact', { projectId, description: 'Boat' })
  // A phone number of nothing but blanks takes the number away, so `ines` below has none.
  const changes = { email: 'ines@example.com', phoneNumber: ' ' }
  await mara.request('update-project-contact', { contactId: id, changes })
  // The contact isn't in this project. The call succeeds all the same and removes nothing.
  await mara.request('delete-project-contact', { projectId: otherId, contactId: id })
  // Two go on with what both have read.
  for (const text of ['Boat, blue', 'Fast boat'])
    await mara.request('update-project-contact', { contactId: boat.id, changes: [[['description'], text, 'Boat']] })
  // Both edits name `Boat` as what they started from, so the second mustn't undo the first, and
  // both words have to be there.
  expect((await ada.query<Contact>('contacts', boat.id)).description).toMatch(/fast.*blue/i)

  const ines = { id, project: projectId, name: 'Ines Duarte', email: 'ines@example.com' }
  expect(await ada.query<Contact>('contacts', id)).toEqual(ines)
  expect(await ada.query('project-contacts', projectId)).toEqual({ ids: [id, boat.id] })
  await mara.request('delete-project-contact', { projectId, contactId: id })
  expect((await ada.query<Project>('projects', projectId)).contactIds).toEqual([boat.id])
})
