/*
 * Draws the address input of a resource and saves what was typed or chosen through 'set-address'.
 * Text stays in local state until the field is left or a suggestion is chosen.
 */
import { useState } from 'react'
import type { Entity } from '#domain/schedule'
import { event, view } from '#page/core'
import { leaveField, UiAutocompleteInput } from '#page/kit'
import type { FoundAddress, Place } from '#protocol'

interface AddressFieldProps {
  resource: Entity<'production/resource'>
  id?: string
}

/** Where a place is. Towns of the world are suggested; what was typed counts as it stands. */
export const AddressField = view<AddressFieldProps>('production/address-field', ({ resource, id }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id: resourceId, address = '' } = resource
  // Undefined means that nothing is being typed, so the field shows the stored address; an emptied
  // field is '' and still gets saved on blur.
  const [typed, setTyped] = useState<string>()
  const save = (text: string, { lat, lng, ...place }: Partial<Place> = {}) => {
    setTyped(undefined)
    // A location needs both coordinates; a latitude of 0 is valid, hence the comparison with
    // undefined.
    const location = lat === undefined || lng === undefined ? undefined : { ...place, lat, lng }
    // The same text is still saved when it comes with a location, as that may be new. Text without
    // one goes out without `location`, which makes the handler clear the old coordinates.
    if (text.trim() !== address || location)
      dispatch(event('set-address', { resourceId, address: text, ...(location && { location }) }))
  }
  return (
    <UiAutocompleteInput
      {...(id !== undefined && { id })}
      searchId="addresses"
      label={translate('resources.address', 'Address')}
      placeholder={translate('resources.address-placeholder', 'Street address, city, state, zip')}
      disabled={!subscribe('can-edit-topic?')}
      value={typed ?? address}
      onChange={setTyped}
      onChoose={(item) => {
        // The entry for the typed words has only a description, so `place` is undefined there and
        // save falls back to its empty default.
        const { description, place } = item as FoundAddress
        save(description, place)
      }}
      labelKey="description"
      onBlur={() => typed !== undefined && save(typed)}
      onKeyDown={leaveField}
    />
  )
})
