/*
 * Handles the events that set up, extend, edit and shorten a script's revision order, and draws
 * the page that sends them. Apart from the first setup, a handler reads the present order, builds
 * a new one beside it and hands that to 'update-script-settings' as the whole value at
 * 'revisionOrder'. The views keep no copy of the order: they draw 'revision-entries' and answer
 * with events.
 */
import { useState } from 'react'
import { revisionColors } from '#domain/document'
import { defaultRevisionOrder, firstFreeRevisionColor, type RevisionEntry, type RevisionOrder } from '#domain/history'
import { type Id, newId } from '#domain/ids'
import { defineEvents, type EffectsMap, type EventContext, type NoParams, view } from '#page/core'
import { colorLabel, UiColorDot, UiIcon, UiKitButton, UiTextField } from '#page/kit'

/**
 * Module augmentation merges these names into the Events of '#page/core'. Names and params here
 * have to stay in step with the handlers below and with what the views dispatch.
 */
declare module '#page/core' {
  interface Events {
    /** White pages first, then one revision for each colour; more can be added behind the last one. */
    'begin-revision-order': NoParams
    'add-revision-entry': NoParams
    'update-revision-entry': { entryId: Id; changes: Partial<Pick<RevisionEntry, 'color' | 'label'>> }
    'remove-revision-entry': { entryId: Id }
  }
}

/**
 * The result replaces the stored order as a whole, so a Change has to carry over the parts that it
 * leaves alone. It returns a new object and doesn't alter the one it is given.
 */
type Change = (order: RevisionOrder) => RevisionOrder

/** The order belongs to the script, so it is the same for all of its drafts. */
const changing =
  (change: (context: EventContext) => Change) =>
  (context: EventContext): EffectsMap | undefined => {
    // Without an open draft the empty object leaves scriptId undefined instead of throwing, and
    // the handler then has no effects. The same happens where the script has no order yet.
    const { scriptId } = context.db.ui.draft ?? {}
    const order = context.read('revision-order')
    return scriptId && order
      ? {
          dispatch: [['update-script-settings', { scriptId, changes: [[['revisionOrder'], change(context)(order)]] }]],
        }
      : undefined
  }

/**
 * Serves for adding and for replacing, since an entry with the same id is overwritten. It leaves
 * the sequence alone: whoever adds an entry must also append its id to `order`.
 */
const withEntry = (revisionOrder: RevisionOrder, entry: RevisionEntry): RevisionOrder => ({
  ...revisionOrder,
  entries: { ...revisionOrder.entries, [entry.id]: entry },
})

/**
 * The sequence is `start` followed by `order`, so both are joined, filtered and split again. With
 * start a and order [b, c], removing a gives start b and order [c], while removing b keeps start a
 * and gives order [c].
 */
function withoutEntry({ start, order, entries }: RevisionOrder, id: Id): RevisionOrder {
  // Takes the entry out by copying the others, which leaves the order that was read as it is.
  const { [id]: _removed, ...others } = entries
  const [first = start, ...rest] = [start, ...order].filter((own) => own !== id)
  return { start: first, order: rest, entries: others }
}

export const events = defineEvents({
  'begin-revision-order': ({ db }) => {
    // Doesn't go through `changing`, which gives up while there is no order to read, and that is
    // the very state this event starts from.
    const { scriptId } = db.ui.draft ?? {}
    return scriptId
      ? {
          dispatch: [['update-script-settings', { scriptId, changes: [[['revisionOrder'], defaultRevisionOrder()]] }]],
        }
      : undefined
  },
  'add-revision-entry': changing(() => (revisionOrder) => {
    const used = Object.values(revisionOrder.entries).map(({ color }) => color)
    // Once no color is free they come round again: with 8 colors and 10 entries the index is 10 %
    // 8 = 2, the third color. The remainder keeps the index inside the list.
    const color = firstFreeRevisionColor([], ...used) ?? revisionColors[used.length % revisionColors.length]!
    // One id serves as the key in `entries` and as the place in `order`; the two have to agree for
    // the entry to be found.
    const id = newId()
    const added = withEntry(revisionOrder, { id, color, label: colorLabel(color) })
    return { ...added, order: [...revisionOrder.order, id] }
  }),
  'update-revision-entry': (context, { entryId, changes }) =>
    changing(() => (revisionOrder) => {
      // An unknown or locked entry gives back the order unchanged, so the lock holds here too and
      // not just in the disabled fields.
      const entry = revisionOrder.entries[entryId]
      return entry && !entry.locked ? withEntry(revisionOrder, { ...entry, ...changes }) : revisionOrder
    })(context),
  'remove-revision-entry': (context, { entryId }) =>
    changing(() => (revisionOrder) => withoutEntry(revisionOrder, entryId))(context),
})

const Row = view<{ entry: RevisionEntry }>('editor.components.settings/revision-order-row', ({ entry }, context) => {
  const { dispatch, translate } = context
  const { id: entryId, color = 'gray', label, locked } = entry
  // Set by the first click on remove and cleared on blur; the event goes out only when a click
  // finds it set.
  const [isAsked, setAsked] = useState(false)
  const change = (changes: Partial<RevisionEntry>) => dispatch(['update-revision-entry', { entryId, changes }])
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
      <UiTextField
        className="tw:flex-1"
        aria-label={translate('revisions.label', 'Revision label')}
        value={label}
        disabled={locked}
        onChange={(text) => change({ label: String(text ?? '') })}
        onKeyDown={({ key, currentTarget }) => {
          // Enter just leaves the field. The text itself goes out through onChange.
          if (key === 'Enter') currentTarget.blur()
        }}
      />
      {!locked && (
        <UiKitButton
          variant={isAsked ? 'destructive' : 'quiet'}
          size="sm"
          {...(isAsked
            ? { label: translate('history.unname-question', 'Confirm removal?') }
            : { icon: 'phosphor/trash', tooltip: translate('revisions.remove', 'Remove') })}
          onBlur={() => setAsked(false)}
          onClick={() => (isAsked ? dispatch(['remove-revision-entry', { entryId }]) : setAsked(true))}
        />
      )}
    </li>
  )
})

/** Which revisions the script is to have, one after the other. */
export const RevisionOrderPage = view('editor.components.settings/revision-order', (_props, context) => {
  const { subscribe, translate } = context
  const entries = subscribe('revision-entries')
  // 'revision-entries' yields an empty list where the script has no order, so this is also the
  // state before the first setup.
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
          event={['begin-revision-order']}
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
        event={['add-revision-entry']}
        className="tw:mt-2"
      />
    </>
  )
})
