/*
 * Draws the dialog for creating a resource by hand. NewResource holds all input in one form
 * object, and CrewFields changes it through the `change` it is given. Switching the category hides
 * fields but doesn't empty them; the whole form goes out with 'create-resource', whose handler
 * picks what suits the category. The button and the Enter key send the same event under the same
 * conditions.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import {
  ButtonGroup,
  modalTitleId,
  UiCheckbox,
  UiDialogContent,
  UiDropdown,
  UiKitButton,
  UiSelect,
  UiTextarea,
  UiTextField,
} from '#page/kit'
import { contactItems, nameInMenus } from '../../contacts'
import { nameProblem } from '../texts'
import type { NewResourceForm, NewResourceInfo } from '../types'
import { DepartmentField } from './department-field'

/**
 * Everything is optional while the dialog is being filled in; name and categoryId get their
 * defaults when the event is built.
 */
type Form = Partial<NewResourceForm>
type NewContact = NonNullable<Form['newContact']>

interface PartProps {
  form: Form
  /**
   * Lays the given fields over the form. A field passed as undefined overwrites the old value,
   * which is how a choice is taken back.
   */
  change: (fields: Form) => void
}

/** Whoever works on the film can be called; they may be known already. */
const CrewFields = view<PartProps>('production/crew-fields', ({ form, change }, context) => {
  const { subscribe, translate } = context
  // Contacts belong to a project, so without a current one only the department is offered.
  const projectId = subscribe('current-project-id')
  // At most one of these two is set: assigning a contact drops the new one, and starting a new one
  // drops the assignment.
  const { contactId, newContact } = form
  const contact = contactId === undefined ? undefined : subscribe('contact', contactId)
  // Builds one input of the new contact. The other entries are copied along, since `change`
  // replaces newContact as a whole and would otherwise lose them.
  const field = (name: keyof NewContact, label: string, type = 'text') => (
    <UiTextField
      className="tw:min-w-0"
      label={label}
      type={type}
      autoComplete="off"
      autoFocus={name === 'name'}
      value={newContact?.[name]}
      onChange={(text) => change({ newContact: { ...newContact, [name]: String(text ?? '') } })}
    />
  )
  // An empty object is enough to open the contact's inputs, so presence is tested and not content.
  // Pressing the button again sets newContact to undefined and discards what was typed there.
  return (
    <>
      <DepartmentField value={form.department} onChange={(department) => change({ department })} />
      {projectId !== undefined && (
        <div className="tw:flex tw:flex-col tw:gap-2">
          <span className="tw:font-medium">{translate('resources.contact', 'Contact')}</span>
          <ButtonGroup className="tw:w-full">
            <UiDropdown
              variant="outline"
              size="default"
              className="tw:flex-1"
              label={translate('resources.assign-contact', 'Assign contact')}
              items={contactItems(context, projectId, ({ id }) => change({ contactId: id, newContact: undefined }))}
            />
            <UiKitButton
              variant="outline"
              className="tw:flex-1"
              pressed={newContact !== undefined}
              label={translate('resources.new-contact', 'New contact')}
              onClick={() => change({ newContact: newContact ? undefined : {}, contactId: undefined })}
            />
          </ButtonGroup>
          {contact && (
            <p className="tw:truncate tw:text-muted-foreground" title={nameInMenus(context, contact)}>
              {translate('resources.assigned-to', 'Assigned to %1', [nameInMenus(context, contact)])}
            </p>
          )}
          {newContact && (
            <div className="tw:grid tw:grid-cols-2 tw:gap-4">
              {field('name', translate('contacts.name', 'Name'))}
              {field('email', translate('contacts.email', 'Email'), 'email')}
              {field('description', translate('contacts.description', 'Description'))}
              {field('phoneNumber', translate('contacts.phone', 'Phone'))}
            </div>
          )}
        </div>
      )}
    </>
  )
})

/** Somebody or something that no script has named. */
export const NewResource = view<{ info: NewResourceInfo }>('production/new-resource', ({ info }, context) => {
  const { subscribe, translate } = context
  const [form, setForm] = useState<Form>({ categoryId: info.categoryId ?? '', name: '' })
  // Merges into the form as it was at this render, so of two calls in a row the second would undo
  // the first. Fields that change together, such as contactId and newContact, must go into one
  // call.
  const change = (fields: Form) => setForm({ ...form, ...fields })
  const document = subscribe('document')
  const { categoryId = '', name = '' } = form
  const categories = subscribe('resource-categories')
  // Stays undefined until a known category is chosen; the dialog then has its general title and
  // can't create anything.
  const category = categories.find(({ id }) => id === categoryId)
  // Without a category there is nothing to check the name against, so the missing category has to
  // block creation by itself below.
  const problem = document && category && nameProblem(document, translate, { category: category.id, name })
  // Kinds that aren't listed here fall back to the plain "Resource Name".
  const labels: Readonly<Record<string, string>> = {
    'tag/cast': translate('resources.character-name', 'Character name'),
    'tag/set': translate('resources.set-name', 'Set name'),
    'tag/crew': translate('resources.crew-name', 'Crew member or position'),
  }
  const { onCreated, linkTo } = info
  // Built anew on each render, so it carries the latest form. The default values of categoryId and
  // name come after the spread in order to win over undefined ones.
  const create = event('create-resource', {
    form: { ...form, categoryId, name },
    ...(linkTo !== undefined && { linkTo }),
    ...(onCreated && { onCreated }),
  })
  // The problem counts here even for an empty name, whereas the name field shows it only once
  // something has been typed.
  const disabled = !category || problem !== undefined || !subscribe('can-edit-topic?')
  return (
    <UiDialogContent
      titleId={modalTitleId}
      title={
        category
          ? translate('resources.new-of', 'New %1', [category.label])
          : translate('resources.new', 'New Resource')
      }
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        { label: translate('resources.cancel', 'Cancel'), event: event('close-modal') },
        { label: translate('resources.create', 'Create'), disabled, event: create },
      ]}
    >
      <UiSelect
        className="tw:w-full"
        aria-label={translate('resources.category', 'Category')}
        placeholder={translate('resources.category-placeholder', 'Category...')}
        value={category?.id}
        onChange={(id) => change({ categoryId: String(id) })}
        options={categories.map(({ id, label, color }) => ({ value: id, label, color }))}
      />
      <UiTextField
        autoFocus
        label={labels[category?.kind ?? ''] ?? translate('resources.name', 'Resource Name')}
        value={name}
        error={name !== '' && problem}
        onChange={(text) => change({ name: String(text ?? '') })}
        onKeyDown={({ key, nativeEvent }) => {
          // Enter doesn't pass through the button, so `disabled` has to be tested again. An Enter
          // that merely confirms an input method's composition must not create the resource.
          if (key === 'Enter' && !nativeEvent.isComposing && !disabled) context.dispatch(create)
        }}
      />
      {category?.kind === 'tag/crew' && <CrewFields form={form} change={change} />}
      {category?.kind === 'tag/set' && (
        <UiTextarea
          label={translate('resources.address', 'Address')}
          placeholder={translate('resources.address-placeholder', 'Street address, city, state, zip')}
          value={form.address}
          onChange={(address) => change({ address })}
        />
      )}
      <UiCheckbox
        label={translate('resources.link-all', 'Link with all existing strips')}
        checked={form.linkToAll}
        onChange={(linkToAll) => change({ linkToAll })}
      />
    </UiDialogContent>
  )
})
