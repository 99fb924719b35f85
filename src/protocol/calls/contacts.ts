import type { Call, Read } from '../call'
import type { Contact } from '../records'
import type { Id } from '../terms'

export type ContactFields = Partial<Omit<Contact, 'id' | 'project'>>

/** The people of a project: every member reads them, authors change them. */
export interface ContactCalls {
  'create-project-contact': Call<{ id?: Id; projectId: Id } & ContactFields, { contact: Contact }>
  /** An empty text takes the field away. */
  'update-project-contact': Call<{ contactId: Id; changes: ContactFields }>
  'delete-project-contact': Call<{ projectId: Id; contactId: Id }>
}

export interface ContactQueries {
  'project-contacts': Read<[projectId: Id], { ids: Id[] }>
  contacts: Read<[id: Id], Contact>
}
