import type { Id } from '#domain/ids'
import type { AppEvent } from '#page/core'
import type { Contact, ContactFields } from '#protocol'

declare module '#page/core' {
  interface UiValues {
    'contact-search': string
  }
  interface Subscriptions {
    'contact-ids': (projectId: Id) => { ids: readonly Id[] } | undefined
    /** In the project's order; nothing until they are there. */
    'project-contacts': (projectId: Id) => readonly Contact[] | undefined
    /** Of the open schedule: whoever has a share in it alone never sees them. */
    'readable-contacts': () => Id | undefined
    /** They aren't here, and aren't on their way. */
    'contacts-missing?': () => boolean
    contact: (id: Id) => Contact | undefined
    'may-edit-contacts?': (projectId: Id) => boolean
  }
  interface Events {
    'create-project-contact': { projectId: Id; id: Id; fields?: ContactFields; onSuccess?: AppEvent }
    /** An empty text takes the field away. */
    'update-project-contact': { contactId: Id; changes: ContactFields }
    'delete-project-contact': { projectId: Id; contactId: Id; onSuccess?: AppEvent }
    /** Shows it in the settings; without one, the list. */
    'open-project-contact': { contactId?: Id }
  }
}
