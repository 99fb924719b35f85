/*
 * Draws the dialog in which one resource is edited, each field saving on its own through an event,
 * with no common save step. The kind of the resource decides which fields appear: address and
 * moving times for sets, department and key contact for crew, quantity for extras. Typed numbers
 * are cleaned up first, and a category number is also checked against its present owner. Without
 * the right to edit, the same fields are shown disabled.
 */
import type { Id } from '#domain/ids'
import { clockText, type Entity, isKeyContact, ownerOfNumber, shownName, usualWay } from '#domain/schedule'
import { event, view } from '#page/core'
import { BlockFieldContainer } from '#page/editor'
import { KeptField, SettingsRow, UiCheckbox, UiDetailsDialog, UiDropdown, UiDurationField, UiSelect } from '#page/kit'
import { editField } from '../../schedule'
import { AddressField } from './address'
import { DepartmentField } from './department-field'

type Resource = Entity<'production/resource'>

/** How long it takes to get to a place from the others, where that isn't the usual hour. */
const MovingTimes = view<{ resource: Resource }>('production/moving-times', ({ resource }, context) => {
  const { subscribe, dispatch, translate } = context
  // movingTimes maps the id of another set to the minutes from there to this one; a missing entry
  // means the default.
  const { id: to, movingTimes = {} } = resource
  const canEdit = subscribe('can-edit-topic?')
  // The set itself and deleted sets are left out, so a time kept for a deleted set isn't listed.
  // Sorting goes by the written text, while the rows show shownName.
  const sets = subscribe('resources')
    .filter(({ id, tagType, deleted }) => tagType === 'tag/set' && !deleted && id !== to)
    .toSorted((a, b) => a.content.text.localeCompare(b.content.text))
  // Comparing with undefined keeps 0 minutes as a time of its own; a truthiness test would push
  // that set back among the defaults.
  const own = sets.filter(({ id }) => movingTimes[id] !== undefined)
  const others = sets.filter(({ id }) => movingTimes[id] === undefined)
  // The way leads from the listed set to the one being edited. Swapping the two would write the
  // time for the opposite way.
  const save = (from: Id, minutes: number | undefined) =>
    dispatch(event('set-travel-time', { way: { from, to }, minutes }))
  // The default row is there only while some set still relies on it. Once each has its own time,
  // the row goes and the add button is disabled.
  return (
    <section>
      <header className="tw:flex tw:items-center tw:justify-between">
        <h3 className="tw:font-medium">{translate('resources.moving-times', 'Moving times')}</h3>
        <UiDropdown
          icon="phosphor/plus"
          tooltip={translate('resources.add-way', 'Add set override')}
          disabled={!canEdit || others.length === 0}
          filter={translate('resources.search-sets', 'Search sets...')}
          items={others.map((set) => ({
            key: set.id,
            label: shownName(set),
            written: true,
            // An override starts out at the usual time. Once that is stored, the set moves from
            // the menu to the rows, where its duration can be changed.
            onClick: () => save(set.id, usualWay),
          }))}
        />
      </header>
      {others.length > 0 && (
        <SettingsRow
          label={translate('resources.default', 'Default')}
          description={translate('resources.default-about', 'None between sets of one place')}
        >
          {clockText(usualWay)}
        </SettingsRow>
      )}
      {own.map((set) => (
        <SettingsRow key={set.id} label={<span className="tw:written">{shownName(set)}</span>}>
          <UiDurationField
            value={movingTimes[set.id]}
            disabled={!canEdit}
            onChange={(minutes) => save(set.id, minutes)}
          />
        </SettingsRow>
      ))}
    </section>
  )
})

/** All that can be written about one resource. */
export const ResourceDetails = view<{ id: Id }>('production/resource-details', ({ id: resourceId }, context) => {
  const { subscribe, dispatch, translate } = context
  const resource = subscribe('resource', resourceId)
  const document = subscribe('document')
  // The resource or the document may be absent; everything below, down to the non-null uses of
  // `document`, counts on both.
  if (!resource || !document) return null
  const { content, category, categoryNumber, tagType, department, quantity } = resource
  const disabled = !subscribe('can-edit-topic?')
  // Turns typed input into a whole number of at least 1, or undefined. "12.7" becomes 12, while
  // "0.5", "-3", "abc" and an empty field all give undefined, which clears the stored value.
  const number = (typed: unknown): number | undefined => {
    const value = Math.trunc(Number(typed))
    return value > 0 ? value : undefined
  }
  const saveNumber = (typed: unknown) => {
    // A cleared or unusable entry is looked up as 0, since the lookup takes a number; what would
    // be saved in that case is undefined.
    const owner = ownerOfNumber(document, category, number(typed) ?? 0)
    // Saving goes ahead if nobody has the number or this resource has it already. If 7 belongs to
    // another resource of the category, nothing is written and a toast names the owner.
    if (owner === undefined || owner === resourceId) dispatch(editField(resourceId, 'categoryNumber', number(typed)))
    else
      dispatch(
        event('add-toast', {
          kind: 'warn',
          text: translate('resources.number-taken', 'Number %1 belongs to %2.', [
            Number(typed),
            shownName(subscribe('resource', owner)!),
          ]),
          duration: 5000,
        }),
      )
  }
  // The number field has categoryNumber as its key, so React mounts a new field whenever the
  // stored number changes and no earlier typing stays in it. An empty department is saved as
  // undefined rather than as an empty string. The address and moving times depend on the same kind
  // but stand apart, as the order on screen wants them on either side of the other fields.
  return (
    <UiDetailsDialog
      title={translate('resources.edit-title', 'Edit resource')}
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
    >
      <KeptField
        id="schedule-details-name"
        whenLeft
        autoFocus={!disabled}
        label={translate('resources.short-name', 'Name')}
        disabled={disabled}
        value={content.text}
        onSave={(name = '') => dispatch(event('rename-resource', { resourceId, name: String(name) }))}
      />
      <SettingsRow label={translate('resources.category', 'Category')}>
        <UiSelect
          id="schedule-details-category"
          aria-label={translate('resources.category', 'Category')}
          disabled={disabled}
          value={category}
          options={subscribe('resource-categories').map(({ id, label, color }) => ({ value: id, label, color }))}
          onChange={(categoryId) =>
            dispatch(event('change-resources-category', { resourceIds: [resourceId], categoryId: String(categoryId) }))
          }
        />
      </SettingsRow>
      <SettingsRow label={translate('dood.column-number', 'No.')} htmlFor={`schedule-details-id-${resourceId}`}>
        <KeptField
          key={categoryNumber}
          id={`schedule-details-id-${resourceId}`}
          whenLeft
          type="number"
          min={1}
          className="tw:w-24"
          disabled={disabled}
          value={categoryNumber}
          onSave={saveNumber}
        />
      </SettingsRow>
      {tagType === 'tag/set' && <AddressField resource={resource} id="schedule-details-address" />}
      {tagType === 'tag/crew' && (
        <>
          <DepartmentField
            value={department}
            disabled={disabled}
            onChange={(name) => dispatch(editField(resourceId, 'department', name || undefined))}
          />
          <UiCheckbox
            label={translate('resources.key-contact', 'Key contact on call sheets')}
            disabled={disabled}
            checked={isKeyContact(resource)}
            onChange={(isKey) => dispatch(editField(resourceId, 'keyContact', isKey))}
          />
        </>
      )}
      {tagType === 'tag/extra' && (
        <SettingsRow label={translate('resources.quantity', 'Quantity')} htmlFor="schedule-details-quantity">
          <KeptField
            id="schedule-details-quantity"
            whenLeft
            type="number"
            min={1}
            className="tw:w-24"
            disabled={disabled}
            value={quantity}
            onSave={(value) => dispatch(editField(resourceId, 'quantity', number(value)))}
          />
        </SettingsRow>
      )}
      {tagType === 'tag/set' && <MovingTimes resource={resource} />}
      <div className="tw:flex tw:flex-col tw:gap-1">
        <span className="tw:font-medium">{translate('resources.description', 'Description')}</span>
        <div className="tw:rounded-md tw:px-3 tw:py-2 tw:inset-ring tw:inset-ring-input">
          <BlockFieldContainer
            paragraphId={resourceId}
            orderPath={['document', 'production', 'resources']}
            field="description"
            keys={() => false}
            readOnly={disabled}
            placeholder={translate('resources.add-description', 'Add a description…')}
          />
        </div>
      </div>
    </UiDetailsDialog>
  )
})
