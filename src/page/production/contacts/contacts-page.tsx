/*
 * Shows the contacts of a project in the settings, either as a table with a search or as the
 * fields of a single one. Which of them appears depends on the subsection of the settings: if it
 * names a contact of this project, that one is open. The title, the tools and the page each ask
 * the same hook, so they agree on it. Opening a contact and going back to the list are the same
 * event, with or without an id. Changes, additions and removals are sent as events, and the views
 * follow their subscriptions.
 */
import type { Id } from '#domain/ids'
import { newId } from '#domain/ids'
import { event, useViewContext, view } from '#page/core'
import {
  cn,
  fuzzySearch,
  KeptField,
  type SearchKey,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
  UiKitButton,
  UiLoader,
  UiPressable,
  UiSearchField,
} from '#page/kit'
import type { Contact, ContactFields } from '#protocol'
import { RemovalButton } from './removal-button'

/**
 * The same four fields that a row shows, so a hit can be seen in the table.
 */
const searched: readonly SearchKey<Contact>[] = ['name', 'email', 'description', 'phoneNumber']

const ContactRow = view<{ contact: Contact }>('production/contact-row', ({ contact }, { translate }) => {
  const { id: contactId, name, description, email, phoneNumber } = contact
  // An empty text counts as missing here: without a name the email stands in, and without both the
  // row still has something to click.
  const title = name || email || translate('contacts.untitled', 'Untitled contact')
  // The row is the positioned ancestor of the button in its first cell, whose ::after is stretched
  // over it. Without "relative" that area would spread beyond the row.
  return (
    <TableRow className="tw:relative">
      <TableCell className="tw:max-w-0 tw:truncate tw:font-medium">
        <UiPressable
          className="tw:after:absolute tw:after:inset-0"
          event={event('open-project-contact', { contactId })}
        >
          {title}
        </UiPressable>
      </TableCell>
      {[description, email, phoneNumber].map((text, index) => (
        <TableCell key={index} className="tw:max-w-0 tw:truncate">
          {text}
        </TableCell>
      ))}
    </TableRow>
  )
})

const ContactTable = view<{ projectId: Id }>('production/contact-table', ({ projectId }, { subscribe, translate }) => {
  const contacts = subscribe('project-contacts', projectId)
  // The search field writes to the same key, which includes the project, so each project has its
  // own query. Spaces alone count as no query.
  const query = String(subscribe('ui-value', ['contact-search', projectId]) ?? '').trim()
  // Undefined means that the contacts haven't arrived. An empty list has arrived and gets a hint
  // instead.
  if (!contacts) return <UiLoader />
  // Without a query the search is skipped, and the contacts keep the order in which they came.
  const shown = query === '' ? contacts : fuzzySearch(query, searched, contacts).map(({ item }) => item)
  // The first case has to be asked first, since without contacts nothing is shown either. With
  // five contacts and no hit the second hint appears, and with a hit the value is false.
  const hint =
    contacts.length === 0
      ? translate('people.none', 'No contacts')
      : shown.length === 0 && translate('contacts.no-match', 'No matching contacts')
  // The search field stays above the hint, so that a query without hits can be changed.
  return (
    <>
      <UiSearchField
        id="contacts-search"
        valueKey={['contact-search', projectId]}
        placeholder={translate('people.search', 'Search contacts...')}
      />
      {hint ? (
        <p className="tw:text-muted-foreground">{hint}</p>
      ) : (
        <Table>
          <TableHeader>
            <TableRow>
              <TableHead className="tw:w-1/4">{translate('contacts.name', 'Name')}</TableHead>
              <TableHead className="tw:w-1/4">{translate('contacts.description', 'Description')}</TableHead>
              <TableHead className="tw:w-1/4">{translate('contacts.email', 'Email')}</TableHead>
              <TableHead className="tw:w-1/4">{translate('contacts.phone', 'Phone')}</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {shown.map((contact) => (
              <ContactRow key={contact.id} contact={contact} />
            ))}
          </TableBody>
        </Table>
      )}
    </>
  )
})

const ContactDetails = view<{ contact: Contact }>('production/contact-details', ({ contact }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id: contactId, project: projectId } = contact
  const canEdit = subscribe('may-edit-contacts?', projectId)
  // Sends just the field that was left, under its own name, so the others aren't written again. A
  // cleared field is saved as an empty text. The name gets the focus only if it is empty and may
  // be edited, as with a contact that was just added.
  const field = (name: keyof ContactFields, label: string, className?: string) => (
    <KeptField
      whenLeft
      label={label}
      className={cn('tw:min-w-0', className)}
      type={name === 'email' ? 'email' : 'text'}
      autoComplete="off"
      autoFocus={name === 'name' && canEdit && contact.name === ''}
      disabled={!canEdit}
      value={contact[name]}
      onSave={(text = '') =>
        dispatch(event('update-project-contact', { contactId, changes: { [name]: String(text) } }))
      }
    />
  )
  // After the removal the list is opened, because the contact shown here is gone. The request is
  // looked up with the contact's id, so the removal of another one doesn't make this button show
  // as loading.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <div className="tw:grid tw:grid-cols-2 tw:gap-4 tw:phone:grid-cols-1">
        {field('name', translate('contacts.name', 'Name'))}
        {field('email', translate('contacts.email', 'Email'))}
        {field('description', translate('contacts.description', 'Description'))}
        {field('phoneNumber', translate('contacts.phone', 'Phone'))}
      </div>
      <RemovalButton
        className="tw:self-end"
        disabled={!canEdit}
        loading={subscribe('request-state', `delete-project-contact ${contactId}`)?.loading}
        label={translate('contacts.delete', 'Delete')}
        event={event('delete-project-contact', {
          projectId,
          contactId,
          onSuccess: event('open-project-contact', {}),
        })}
      />
    </div>
  )
})

/** The one that the settings show, if they show one. */
function useOpenContact(): Contact | undefined {
  const { subscribe } = useViewContext()
  const projectId = subscribe('settings-project-id')
  const contact = subscribe('contact', subscribe('settings-state')?.subSection ?? '')
  // The subsection may still name a contact of another project after a switch. That one counts as
  // not open, and the list is shown.
  return contact?.project === projectId ? contact : undefined
}

export const ContactsTitle = view('production/contacts-title', (_props, { translate }) => {
  const contact = useOpenContact()
  if (!contact) return translate('settings.page.project/contacts', 'Contacts')
  return (
    <span className="tw:flex tw:items-center tw:gap-1">
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/caret-left"
        tooltip={translate('contacts.all', 'All contacts')}
        event={event('open-project-contact', {})}
      />
      {contact.name || translate('contacts.untitled', 'Untitled contact')}
    </span>
  )
})

export const ContactsTools = view('production/contacts-tools', (_props, { subscribe, dispatch, translate }) => {
  const projectId = subscribe('settings-project-id')
  // The hook comes first in the condition, so that it runs at every rendering. Adding is offered
  // only beside the list, and only once the list is there.
  if (useOpenContact() || projectId === undefined || !subscribe('project-contacts', projectId)) return null
  return (
    <UiKitButton
      size="sm"
      icon="phosphor/plus"
      label={translate('contacts.add', 'Add new')}
      disabled={!subscribe('may-edit-contacts?', projectId)}
      loading={subscribe('request-state', 'create-project-contact')?.loading}
      onClick={() => {
        // The id is made here and not awaited from the server, so that the event for success can
        // already name the contact to open.
        const id = newId()
        const onSuccess = event('open-project-contact', { contactId: id })
        dispatch(event('create-project-contact', { projectId, id, onSuccess }))
      }}
    />
  )
})

/** Whom a project works with: all of them, or one with its fields. */
export const ContactsPage = view('production/contacts-page', (_props, { subscribe }) => {
  const projectId = subscribe('settings-project-id')
  const contact = useOpenContact()
  if (projectId === undefined) return null
  // The key makes React build the fields anew for another contact, so nothing half typed is
  // carried over from the last one.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      {contact ? <ContactDetails key={contact.id} contact={contact} /> : <ContactTable projectId={projectId} />}
    </div>
  )
})
