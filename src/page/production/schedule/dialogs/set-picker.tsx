/*
 * Lets somebody search for the set of a strip or scene, choose it, or create one by typing a new
 * name. The list is made from the resources whose tag type is that of a set. Choosing and creating
 * each send an event with the entityId, and closing sends one that clears the flag of the popover.
 * No choice is kept here, so the button changes only when the caller passes another setId.
 */
import { useId } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { ColorSwatch, UiKitButton, UiPickList, UiPopoverToggle } from '#page/kit'

interface SetPickerProps {
  /** A strip, or a whole scene. */
  entityId: Id
  setId: Id | undefined
  disabled: boolean
}

/** Where it is shot. */
export const SetPicker = view<SetPickerProps>('production/set-picker', (props, context) => {
  const { entityId, setId, disabled } = props
  const { subscribe, dispatch, translate } = context
  // The toggle and the close event have to use this same key. The part from useId keeps one picker
  // from opening another.
  const flagKey = ['schedule-set', useId()]
  const labelId = useId()
  const tags = new Map(subscribe('breakdown-tags').map((tag) => [tag.id, tag]))
  const resources = [...(subscribe('schedule-index')?.scenes.resources.byId.values() ?? [])]
  // Leaves out deleted sets and those whose category is hidden; a category without a tag counts as
  // shown, and its swatch is gray. Names are compared in lower case, so capitals don't change the
  // order.
  const sets = resources
    .filter(({ tagType, deleted, category }) => tagType === 'tag/set' && !deleted && !tags.get(category)?.hidden)
    .map(({ id, category }) => ({ id, name: subscribe('set-name', id), color: tags.get(category)?.color }))
    .toSorted((a, b) => a.name.toLowerCase().localeCompare(b.name.toLowerCase()))
  // Searches the filtered list, so a set that is deleted or hidden shows as "No set" even though
  // setId still names it.
  const shown = sets.find(({ id }) => id === setId)
  // Serves the button and the entries of the list, so a set looks the same in both, with the same
  // words for one without a name.
  const line = (name: string, color: string | undefined) => (
    <span className="tw:flex tw:items-center tw:gap-2">
      <ColorSwatch color={color ?? 'gray'} />
      <span className="tw:written tw:truncate">{name || translate('schedule.unnamed', 'Unnamed resource')}</span>
    </span>
  )
  return (
    <div className="tw:col-span-2 tw:grid tw:gap-1.5">
      <span id={labelId} className="tw:text-sm tw:font-medium">
        {translate('schedule.column-set', 'Set')}
      </span>
      <UiPopoverToggle
        flagKey={flagKey}
        disabled={disabled}
        framed={false}
        align="start"
        aria-label={translate('schedule.column-set', 'Set')}
        trigger={
          <UiKitButton
            id="schedule-details-set"
            variant="outline"
            caret
            disabled={disabled}
            aria-labelledby={`${labelId} schedule-details-set`}
            className="tw:w-full tw:justify-between"
            label={shown ? line(shown.name, shown.color) : translate('schedule.no-set', 'No set')}
          />
        }
      >
        <UiPickList
          items={sets}
          labelKey="name"
          placeholder={translate('schedule.search-sets', 'Search sets...')}
          empty={translate('schedule.no-matching-sets', 'No matching sets.')}
          isChosen={({ id }) => id === setId}
          renderItem={({ name, color }) => line(name, color)}
          kindName={translate('schedule.set-kind', 'set')}
          creatable
          onCreate={({ label }) => dispatch(event('create-main-set', { entityId, name: label }))}
          onSelect={({ id: resourceId }) => dispatch(event('set-strip-set', { entityId, resourceId }))}
          onClose={() => dispatch(event('close-ui-flag', { key: flagKey }))}
        />
      </UiPopoverToggle>
    </div>
  )
})
