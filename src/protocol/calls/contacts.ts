import type { Call, Read } from '../call'
import type { Contact } from '../records'
import type { Changes, Id } from '../terms'

export type ContactFields = Partial<Omit<Contact, 'id' | 'project'>>

/** The people of a project: every member reads them, authors change them. */
export interface ContactCalls {
  'create-project-contact': Call<{ id?: Id; projectId: Id } & ContactFields, { contact: Contact }>
  /** An empty text takes the field away. By path a change can say what it was made of, for those who write there at once. */
  'update-project-contact': Call<{ contactId: Id; changes: Changes | ContactFields }>
  'delete-project-contact': Call<{ projectId: Id; contactId: Id }>
}

export interface ContactQueries {
  'project-contacts': Read<[projectId: Id], { ids: Id[] }>
  contacts: Read<[id: Id], Contact>
}
