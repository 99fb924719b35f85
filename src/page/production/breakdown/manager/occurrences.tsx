/*
 * Shows one tagging with its name, its description and the paragraphs it occurs in, grouped by
 * scene. Occurrences are first gathered by paragraph, so that a paragraph gets one row with
 * several marked runs. The detail view owns the selection of paragraphs, and a row just reports
 * how it was pressed. Splitting, removing, renaming and describing go out as events, and what they
 * change comes back through the subscriptions.
 */
import { useState } from 'react'
import type { Occurrence } from '#domain/breakdown'
import { richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, colorValue, KeptField, KeptText, UiKitButton } from '#page/kit'
import { nothingSelected, pressed } from './rows'

/**
 * `occurrences` belong to one paragraph and must not be empty, since the row takes its paragraph
 * and field from the first.
 */
interface RowProps {
  taggingId: Id
  occurrences: readonly Occurrence[]
  color: string | undefined
  selected: boolean
  canSplit: boolean
  onPress: (how: { shift: boolean; toggle: boolean }) => void
}

/** A paragraph, with the words in it that stand for the thing. */
const OccurrenceRow = view<RowProps>('production/occurrence-row', (props, { subscribe, dispatch, translate }) => {
  const { taggingId, occurrences, color, selected, canSplit, onPress } = props
  // The cast relies on the detail view, which makes a list together with its first occurrence. The
  // field of that one is used for the whole row.
  const [{ paragraphId, field }] = occurrences as [Occurrence]
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  // A paragraph that is missing, or has no rich text in this field, gives an empty string, and the
  // slices below stay empty.
  const text = (paragraph && richTextOf(paragraph, field)?.text) ?? ''
  const canEdit = subscribe('can-edit-topic?')
  // The end of the last marked run, up to which the text is already in `pieces`. The rest after it
  // is added in the button below.
  let end = 0
  // In "The red car stops" a run from 4 to 11 gives "The " and the marked "red car", and " stops"
  // is left for the end. The runs must come in ascending order without overlap, or words would be
  // shown twice.
  const pieces = occurrences.flatMap((run) => {
    const before = text.slice(end, run.start)
    end = run.end
    return [
      before,
      <mark key={run.start} style={{ background: colorValue(color, 20), color: 'inherit' }}>
        {text.slice(run.start, run.end)}
      </mark>,
    ]
  })
  return (
    <div
      className={cn(
        'tw:group tw:flex tw:items-start tw:gap-1 tw:rounded-md tw:px-3 tw:py-1',
        selected && 'tw:bg-primary-wash',
      )}
    >
      <button
        type="button"
        aria-pressed={selected}
        className="tw:written tw:min-w-0 tw:flex-1 tw:text-left"
        onClick={({ shiftKey: shift, metaKey, ctrlKey }) => onPress({ shift, toggle: metaKey || ctrlKey })}
      >
        {pieces}
        {text.slice(end)}
      </button>
      {canEdit && (
        <span className="tw:flex tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100">
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/git-branch"
            tooltip={translate('breakdown.split-one', 'Split tagging')}
            disabled={!canSplit}
            onClick={() => dispatch(event('split-tagging', { taggingId, paragraphIds: [paragraphId] }))}
          />
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/x"
            tooltip={translate('breakdown.remove', 'Remove tagging')}
            onClick={() => dispatch(event('remove-tagging-occurrence', { taggingId, paragraphId }))}
          />
        </span>
      )}
    </div>
  )
})

/** One thing with all its places in the script. */
export const TaggingDetail = view<{ taggingId: Id }>('production/tagging-detail', ({ taggingId }, context) => {
  const { subscribe, dispatch, translate } = context
  // Holds paragraph ids, not tagging ids, and lives as long as this view does.
  const [selection, select] = useState(nothingSelected)
  const tagging = subscribe('tagging-by-id', taggingId)
  const places = subscribe('breakdown')?.places.get(taggingId)
  const color = subscribe('breakdown-tags').find(({ id }) => id === tagging?.category)?.color
  // Stands after the subscriptions, which is why the line above still has to allow for a missing
  // tagging.
  if (!tagging || !places) return null
  // A map keeps its keys in the order they were first set, so the paragraphs follow the order of
  // their first occurrences.
  const byParagraph = new Map<Id, Occurrence[]>()
  for (const occurrence of places.occurrences)
    byParagraph.set(occurrence.paragraphId, [...(byParagraph.get(occurrence.paragraphId) ?? []), occurrence])
  // This order is also given to `pressed`, so it is what a range with Shift goes by.
  const paragraphIds = [...byParagraph.keys()]
  // Leaves out selected paragraphs in which the tagging no longer occurs, and puts the others in
  // the order of the list, however they were selected.
  const chosen = paragraphIds.filter((id) => selection.ids.has(id))
  // With a single paragraph there is nothing to split off from, so both the button above the list
  // and those in the rows are disabled.
  const canSplit = paragraphIds.length > 1
  // A paragraph without a scene gives `undefined`, which equals none of the scene ids, so it
  // appears under no heading.
  const sceneOf = (id: Id) => subscribe('paragraph-analysis', id)?.sceneId
  const description = translate('breakdown.description', 'Description')
  const title = translate('breakdown.edit-title', 'Edit tagging title…')
  return (
    <div className="tw:grid tw:max-w-160 tw:gap-2 tw:px-6 tw:pb-6">
      <KeptField
        whenLeft
        className="tw:written"
        aria-label={title}
        placeholder={title}
        disabled={!subscribe('can-edit-topic?')}
        value={tagging.content.text}
        onSave={(name = '') => dispatch(event('rename-tagging', { taggingId, name: String(name) }))}
      />
      <KeptText
        className="tw:written"
        aria-label={description}
        placeholder={description}
        disabled={!subscribe('can-edit-topic?')}
        value={tagging.description?.text}
        onSave={(text) => dispatch(event('describe-tagging', { taggingId, text }))}
      />
      <header className="tw:flex tw:h-12 tw:items-center tw:gap-2">
        <h3 className="tw:font-medium">{translate('breakdown.scenes', 'Scenes')}</h3>
        <span className="tw:flex-1 tw:text-xs tw:text-faint-foreground">{places.sceneIds.length}</span>
        {subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('breakdown.split', 'Split')}
            disabled={!canSplit || chosen.length === 0}
            onClick={() => dispatch(event('split-tagging', { taggingId, paragraphIds: chosen }))}
          />
        )}
      </header>
      {places.sceneIds.map((sceneId) => (
        <section key={sceneId} className="tw:pb-4">
          <h4 className="tw:written tw:flex tw:gap-3 tw:py-1 tw:text-xs tw:text-muted-foreground">
            <b className="tw:w-5 tw:text-right tw:text-foreground">{subscribe('scene-number-text', sceneId)}</b>
            {subscribe('heading-text', sceneId)}
          </h4>
          <div className="tw:pl-5">
            {paragraphIds
              .filter((id) => sceneOf(id) === sceneId)
              .map((id) => (
                <OccurrenceRow
                  key={id}
                  taggingId={taggingId}
                  occurrences={byParagraph.get(id)!}
                  color={color}
                  selected={selection.ids.has(id)}
                  canSplit={canSplit}
                  onPress={(how) => select(pressed(selection, paragraphIds, id, how))}
                />
              ))}
          </div>
        </section>
      ))}
    </div>
  )
})
