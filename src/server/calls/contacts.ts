/*
 * Lets the people of a project make, change, delete and read its contacts. Writing takes the right
 * of an author in the project and listing takes that of a reader. Texts pass through `written`
 * before they are stored, and each change is announced to the project under the contact's path.
 */
import { newId } from '#domain/ids'
import type { Changes, ContactFields, Id } from '#protocol'
import { either, freshId, id, optional, record, type Shape, textUpTo, tuple } from '#protocol/shape'
import { changes } from '#protocol/shapes/topics'
import { onProject, projectFor } from '../access'
import { call, query } from '../call'
import { applyChanges, fieldsOf } from '../changes'
import type { Context } from '../context'
import { projectChanged } from '../news'
import { invalid, notFound } from '../refusal'
import { contactView } from '../views'

const mostContacts = 5000

const fields = {
  name: optional(textUpTo(200)),
  email: optional(textUpTo(320)),
  phoneNumber: optional(textUpTo(100)),
  description: optional(textUpTo(2000)),
}

const shape = record(fields) as Shape<ContactFields>
const fieldNames = fieldsOf<ContactFields>({ name: true, email: true, phoneNumber: true, description: true })

/** Texts without blanks around them; an empty one is none. */
const written = ({ name, email, phoneNumber, description }: ContactFields): ContactFields =>
  Object.fromEntries(
    Object.entries({ name, email, phoneNumber, description })
      .filter(([, text]) => text !== undefined)
      .map(([field, text = '']) => [field, text.trim() || (field === 'name' ? '' : undefined)]),
  )

/**
 * The project to check is taken from the contact itself, as the request names only the contact.
 * The row found is handed on to `run`.
 */
const onContact = ({ store, accountId }: Context, { contactId }: { contactId: Id }) => {
  const contact = store.find('contacts', contactId)
  if (!contact) throw notFound()
  projectFor(store, accountId, contact.project, 'author')
  return contact
}

export const contactCalls = [
  call('create-project-contact', {
    params: record({ id: optional(freshId), projectId: id, ...fields }),
    right: onProject('author'),
    run(context, { id: contactId = newId(), projectId, ...given }) {
      const { store } = context
      const known = store.find('contacts', contactId)
      // An id sent again for the same project finds its contact and leaves it as it is. One that
      // belongs to another project is answered as not found.
      if (known && known.project !== projectId) throw notFound()
      if (!known) {
        if (store.column('contacts', 'id', 'project = ?', projectId).length >= mostContacts)
          throw invalid('There are too many contacts.')
        // The empty name comes before the spread, so it holds only if none was given: with just a
        // description, the contact is stored with `name` as an empty text.
        store.insert('contacts', { id: contactId, project: projectId, name: '', ...written(given) })
      }
      projectChanged(context, projectId, ['contacts', contactId])
      return { contact: store.find('contacts', contactId)! }
    },
  }),
  call('update-project-contact', {
    params: record({ contactId: id, changes: either(changes, shape) }),
    right: onContact,
    // The id and the project are split off, so the changes are applied to the written fields alone
    // and can't move a contact elsewhere.
    run(context, { contactId, changes }, { id: _id, project, ...known }) {
      // Plain fields are brought into the form of changes by path: `{ email: 'a' }` becomes
      // `[[['email'], 'a']]`. A list is taken as it is and may also carry the text that an edit
      // started from.
      const byPath: Changes = Array.isArray(changes)
        ? changes
        : Object.entries(changes).map(([field, text]) => [[field], text])
      const changed = applyChanges<ContactFields>(known, byPath, fieldNames, shape)
      // The texts are trimmed after the changes are applied, so a merged text is tidied as well.
      context.store.update('contacts', contactId, written(changed))
      projectChanged(context, project, ['contacts', contactId])
    },
  }),
  call('delete-project-contact', {
    params: record({ projectId: id, contactId: id }),
    right: onProject('author'),
    run(context, { projectId, contactId }) {
      // Both conditions must hold, so a right in one project can't delete another's contact. If
      // nothing matches, the call still ends well, as it does when repeated.
      context.store.remove('contacts', 'id = ? AND project = ?', contactId, projectId)
      projectChanged(context, projectId, ['contacts', contactId])
    },
  }),
]

export const contactQueries = [
  query('project-contacts', tuple(id), (context, projectId) => {
    projectFor(context.store, context.accountId, projectId, 'readonly')
    // Sorted by `rowid`, which gives a steady order that doesn't shift when a contact is renamed.
    const contacts = context.store.list('contacts', 'project = ? ORDER BY rowid', projectId)
    context.includeRead(...contacts.map((contact) => [['contacts', contact.id], contact] as [string[], unknown]))
    return { ids: contacts.map((contact) => contact.id) }
  }),
  query('contacts', tuple(id), (context, contactId) => {
    const contact = contactView(context.viewer, contactId)
    if (!contact) throw notFound()
    return contact
  }),
]
