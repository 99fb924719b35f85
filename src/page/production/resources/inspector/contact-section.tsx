/*
 * Shows the contact assigned to a resource and lets an editor assign, swap, create or remove one.
 * The resource holds only the contact's id; name, email and phone number are looked up in the
 * project's contacts. One menu serves both states: with a contact it hangs beside the edit button,
 * without one it is the Assign button itself. Choices leave as events, and the view follows once
 * the resource changes.
 */
import type { Entity } from '#domain/schedule'
import { event, view } from '#page/core'
import { ButtonGroup, ContactLine, type MenuItems, UiDropdown, UiKitButton } from '#page/kit'
import { contactItems } from '../../contacts'

/** Whom to call about it. */
export const ContactSection = view<{ resource: Entity<'production/resource'> }>(
  'production/contact-section',
  ({ resource }, context) => {
    const { subscribe, translate } = context
    const { id: resourceId, tagType, contact: contactId } = resource
    const projectId = subscribe('current-project-id')
    // Only these three tag types have a contact section; for other resources, or with no project
    // open, nothing is drawn.
    if (projectId === undefined || !['tag/cast', 'tag/set', 'tag/crew'].includes(tagType)) return null
    const contacts = subscribe('project-contacts', projectId)
    // Whoever has a share in the schedule alone doesn't see whom the project knows.
    if (contactId !== undefined && !contacts) return null
    // Stays undefined both when no contact is assigned and when the assigned id is not in the
    // project's list, so the two look alike: 'Not set' with an Assign button.
    const contact = contacts?.find(({ id }) => id === contactId)
    const canEdit = subscribe('can-edit-topic?')
    // Called without an id, the event carries contactId undefined, which is how the remove item
    // below takes the contact off.
    const assign = (id?: string) => event('assign-resource-contact', { resourceId, contactId: id })
    // Creating a contact is always listed but disabled without the right to edit contacts.
    // Removing appears only when there is a contact, and the separator only when contacts follow
    // it.
    const items: MenuItems = [
      {
        label: translate('resources.create-contact', 'New Contact'),
        icon: 'phosphor/plus',
        disabled: !subscribe('may-edit-contacts?', projectId),
        event: event('new-resource-contact', { resourceId }),
      },
      contact && { label: translate('resources.remove-contact', 'Remove Contact'), event: assign() },
      ...(contacts?.length
        ? [{ separator: true }, ...contactItems(context, projectId, ({ id }) => context.dispatch(assign(id)))]
        : []),
    ]
    // Shared by both dropdowns below so that they can't drift apart. The const assertion keeps
    // 'outline' and 'sm' as literal types, which plain strings would lose.
    const picker = {
      variant: 'outline',
      size: 'sm',
      disabled: !canEdit,
      filter: translate('people.search', 'Search contacts...'),
      items,
    } as const
    // The phone link keeps only digits, +, * and # for dialling, so '+1 (555) 010-0199' becomes
    // 'tel:+15550100199', while the text shows the number as it was typed.
    return (
      <section>
        <header className="tw:flex tw:items-center tw:justify-between">
          <h3 className="tw:font-medium">{translate('resources.contact', 'Contact')}</h3>
          {contact ? (
            <ButtonGroup>
              <UiKitButton
                variant="outline"
                size="sm"
                label={translate('resources.edit-contact', 'Edit Contact')}
                event={event('open-project-contact', { contactId: contact.id })}
              />
              <UiDropdown
                {...picker}
                icon="phosphor/caret-down"
                tooltip={translate('resources.contact-actions', 'Contact actions')}
              />
            </ButtonGroup>
          ) : (
            <UiDropdown {...picker} caret={false} label={translate('resources.assign', 'Assign')} />
          )}
        </header>
        {contact ? (
          <div className="tw:flex tw:flex-wrap tw:items-center tw:gap-2 tw:pt-2">
            <ContactLine
              choice={{
                contactId: contact.id,
                name: contact.name || translate('contacts.unnamed', 'Unnamed contact'),
                email: contact.email,
              }}
            />
            {contact.phoneNumber && (
              <a
                className="tw:basis-full tw:pl-8 tw:text-primary-text tw:tabular-nums tw:hover:underline tw:phone:py-2"
                href={`tel:${contact.phoneNumber.replace(/[^\d+*#]/g, '')}`}
              >
                {contact.phoneNumber}
              </a>
            )}
          </div>
        ) : (
          <p className="tw:text-muted-foreground">{translate('resources.no-contact', 'Not set')}</p>
        )}
      </section>
    )
  },
)
