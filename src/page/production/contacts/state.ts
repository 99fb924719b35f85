/*
 * Defines how a project's contacts are read and changed. A fetched list tells that the contacts
 * have come, while their order and membership follow the project itself. Creating and deleting
 * leave the local state to others and only send a request; updating also changes the known contact
 * at once.
 */
import { roleAtLeast } from '#domain/roles'
import { at, defineEvents, defineSubscriptions, event, set } from '#page/core'
import { type Changes, remoteQuery } from '#protocol'
import './types'

const contactsPage = 'project/contacts'

export const subscriptions = defineSubscriptions({
  'contact-ids': (projectId) => remoteQuery('project-contacts', projectId),
  'readable-contacts': () => (subscribe) =>
    subscribe('current-script')?.production ? undefined : subscribe('current-project-id'),
  'contacts-missing?': () => (subscribe) => {
    const projectId = subscribe('readable-contacts')
    // Offline, absent contacts count as missing right away; online they do so only once their
    // fetch has failed, since until then they may still come.
    return (
      projectId !== undefined &&
      subscribe('project-contacts', projectId) === undefined &&
      (!subscribe('online?') || subscribe('fetch-state', 'project-contacts', projectId)?.failed === true)
    )
  },
  contact: (id) => at('contacts', id),
  'project-contacts': (projectId) => (subscribe) => {
    // Serves as a gate only: its ids aren't used below, but until it is there the answer stays
    // undefined rather than an incomplete list.
    const fetched = subscribe('contact-ids', projectId)
    // What colleagues add or take away changes the project, and comes with it.
    const ids = subscribe('project-by-id', projectId)?.contactIds
    // An id whose contact isn't loaded drops out: of 'ines' and 'tomas', with only 'ines' known,
    // one contact is left.
    return fetched && ids?.flatMap((id) => subscribe('contact', id) ?? [])
  },
  'may-edit-contacts?': (projectId) => (subscribe) =>
    roleAtLeast(subscribe('project-by-id', projectId)?.role, 'author'),
})

export const events = defineEvents({
  'create-project-contact': ({ translate }, { projectId, id, fields, onSuccess }) => ({
    backendRequests: [
      {
        request: ['create-project-contact', { projectId, id, ...fields }],
        onSuccess,
        errorNotice: { text: translate('contacts.not-added', 'The contact could not be added. Please try again.') },
      },
    ],
  }),
  'update-project-contact': ({ db, translate }, { contactId, changes }) => {
    const known = db.contacts?.[contactId]
    // A description carries the text it replaces as a third element, an empty one if the contact
    // isn't known here.
    const byPath = Object.entries(changes).map(([field, text]): Changes[number] =>
      // Of two names, addresses or numbers the halves make none.
      field === 'description' ? [[field], text, known?.description ?? ''] : [[field], text],
    )
    // The local change runs ahead of the backend, so a failure forces a new fetch of the contact
    // to replace it. An unknown contact is only sent, not set.
    return {
      dbUpdates: known && [set(['contacts', contactId], { ...known, ...changes })],
      backendRequests: [
        {
          request: ['update-project-contact', { contactId, changes: byPath }],
          onFailure: event('remote-query-fetch', { ...remoteQuery('contacts', contactId), force: true }),
          errorNotice: { text: translate('contacts.not-changed', 'The contact could not be changed.') },
        },
      ],
    }
  },
  'delete-project-contact': ({ translate }, { projectId, contactId, onSuccess }) => ({
    backendRequests: [
      {
        request: ['delete-project-contact', { projectId, contactId }],
        requestKey: `delete-project-contact ${contactId}`,
        onSuccess,
        errorNotice: { text: translate('contacts.not-removed', 'The contact could not be removed.') },
      },
    ],
  }),
  'open-project-contact': (_context, { contactId }) => ({
    dispatch: [event('show-settings-page', { page: contactsPage, ...(contactId && { subSection: contactId }) })],
  }),
})
