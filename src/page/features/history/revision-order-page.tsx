/*
 * Draws the script's revision order as a list of editable rows, or a hint with a start button
 * while there is none. Nothing here writes to the script: rows and buttons dispatch events, and
 * the list follows from what 'revision-entries' yields afterwards. The one piece of state declared
 * here is a row's open question about its removal.
 */
import { useState } from 'react'
import { revisionColors } from '#domain/document'
import type { RevisionEntry } from '#domain/history'
import { event, view } from '#page/core'
import { KeptField, UiColorDot, UiIcon, UiKitButton } from '#page/kit'

/**
 * A locked entry keeps its row but gets a lock icon, disabled fields and no remove button.
 */
const Row = view<{ entry: RevisionEntry }>('history/row', ({ entry }, context) => {
  const { dispatch, translate } = context
  // The gray is for display alone: an entry without a color isn't given one until somebody picks
  // it.
  const { id: entryId, color = 'gray', label, locked } = entry
  // Removal takes two clicks: the first sets this and turns the trash icon into a question, the
  // second dispatches the event. Losing focus takes the question back, so a later click starts
  // again from the first step.
  const [isAsked, setAsked] = useState(false)
  // Carries the edited field alone, such as { color: next }, so a new color can't overwrite a
  // label.
  const change = (changes: Partial<RevisionEntry>) => dispatch(event('update-revision-entry', { entryId, changes }))
  return (
    <li className="tw:flex tw:min-h-10 tw:items-center tw:gap-3">
      <UiIcon icon={locked ? 'phosphor/lock-simple' : 'phosphor/file-text'} className="tw:text-icon" />
      <UiColorDot
        aria-label={translate('revision.color', 'Revision color')}
        color={color}
        colors={revisionColors}
        showNone={false}
        disabled={locked === true}
        onChange={(next) => next && change({ color: next })}
      />
      <KeptField
        className="tw:flex-1"
        aria-label={translate('revisions.label', 'Revision label')}
        value={label}
        disabled={locked}
        onSave={(text = '') => change({ label: String(text) })}
      />
      {!locked && (
        <UiKitButton
          variant={isAsked ? 'destructive' : 'quiet'}
          size="sm"
          {...(isAsked
            ? { label: translate('history.unname-question', 'Confirm removal?') }
            : { icon: 'phosphor/trash', tooltip: translate('revisions.remove', 'Remove') })}
          onBlur={() => setAsked(false)}
          onClick={() => (isAsked ? dispatch(event('remove-revision-entry', { entryId })) : setAsked(true))}
        />
      )}
    </li>
  )
})

/** Which revisions the script is to have, one after the other. */
export const RevisionOrderPage = view('history/revision-order-page', (_props, context) => {
  const { subscribe, translate } = context
  const entries = subscribe('revision-entries')
  // An order that nobody has set up arrives as an empty list, not as undefined, so the length
  // tells enough.
  if (entries.length === 0)
    return (
      <div className="tw:flex tw:items-center tw:justify-between tw:gap-4">
        <p className="tw:text-muted-foreground tw:text-pretty">
          {translate(
            'revisions.none',
            'Decide in which colors your revisions follow each other, and what they are called.',
          )}
        </p>
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('revisions.begin', 'Set up revision order')}
          event={event('begin-revision-order')}
        />
      </div>
    )
  return (
    <>
      <ol>
        {entries.map((entry) => (
          <Row key={entry.id} entry={entry} />
        ))}
      </ol>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/plus"
        label={translate('revisions.add', 'Add revision')}
        event={event('add-revision-entry')}
        className="tw:mt-2"
      />
    </>
  )
})
