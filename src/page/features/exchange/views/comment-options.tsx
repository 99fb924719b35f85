/*
 * Offers the comment tags and an entry for untagged comments as checkboxes, and sends the whole
 * choice back to the export options at each change.
 */
import { event, view } from '#page/core'
import { UiCheckbox } from '#page/kit'

/** Which of the open comments are written: those with one of the chosen tags, or all. */
export const CommentOptions = view('exchange/comment-options', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { ids = new Set<string>(), untagged = false } = subscribe('export-options').tags ?? {}
  // The current ids and untagged go along with every change, so altering one keeps the other;
  // changes is spread last and wins.
  const change = (changes: { ids?: Set<string>; untagged?: boolean }) =>
    dispatch(event('change-export-options', { tags: { ids: new Set(ids), untagged, ...changes } }))
  // Builds a new set: with a and b chosen, switching a off gives b.
  const toggled = (id: string, on: boolean) => new Set(on ? [...ids, id] : [...ids].filter((other) => other !== id))
  return (
    <fieldset className="tw:flex tw:flex-col tw:gap-2">
      <legend className="tw:pb-2 tw:font-medium">{translate('export.filter-by-tag', 'Filter by tag')}</legend>
      {subscribe('comment-tags').map(({ id, name }) => (
        <UiCheckbox key={id} label={name} checked={ids.has(id)} onChange={(on) => change({ ids: toggled(id, on) })} />
      ))}
      <UiCheckbox
        label={translate('comments.untagged', 'Untagged')}
        checked={untagged}
        onChange={(on) => change({ untagged: on })}
      />
    </fieldset>
  )
})
