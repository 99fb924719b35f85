import { defineFeature } from '#page/core'
import { events, subscriptions } from './state'

export { ContactsPage, ContactsTitle, ContactsTools } from './contacts-page'
export { contactItems, nameInMenus } from './names'
export { RemovalButton } from './removal-button'

/** The people that a project works with, whether they have an account or not. */
export const contacts = defineFeature({ name: 'contacts', events, subscriptions })
