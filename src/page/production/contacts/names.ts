/*
 * Names contacts for menus and turns a project's contacts into entries to choose from. The name
 * falls back to the email and then to a translated placeholder, so no entry is blank.
 */
import type { Id } from '#domain/ids'
import type { ViewContext } from '#page/core'
import type { MenuItem } from '#page/kit'
import type { Contact } from '#protocol'

export const nameInMenus = ({ translate }: Pick<ViewContext, 'translate'>, { name, email }: Contact): string =>
  name || email || translate('contacts.unnamed', 'Unnamed contact')

/** The project's contacts to choose from. */
export function contactItems(context: ViewContext, projectId: Id, choose: (contact: Contact) => void): MenuItem[] {
  const contacts = context.subscribe('project-contacts', projectId) ?? []
  // Contacts that haven't arrived yet were turned into an empty list, so they show this same
  // disabled entry.
  if (contacts.length === 0) return [{ label: context.translate('people.none', 'No contacts'), disabled: true }]
  return contacts.map((contact) => ({
    key: contact.id,
    label: nameInMenus(context, contact),
    description: [contact.email, contact.phoneNumber].filter(Boolean).join(' - ') || undefined,
    onClick: () => choose(contact),
  }))
}
