/*
 * Shows one element with its pictures, its description and the paragraphs that mention it, grouped
 * by scene. The occurrences from the breakdown are gathered by paragraph, and each paragraph
 * becomes a row that can be selected, split off or removed. The selection is local to the list of
 * scenes and holds paragraph ids; it uses the same press rules as the list of elements. Whether
 * the pictures and the scenes are unfolded is kept in interface flags, so a dropped picture can
 * unfold the pictures from outside the component that draws them.
 */
import { useState } from 'react'
import type { Occurrence, Tagging } from '#domain/breakdown'
import { richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { acceptedImageTypes, cn, colorValue, FileDropArea, UiCollapsible, UiKitButton } from '#page/kit'
import { TaggingImages } from '../images'
import { sceneLabels } from '../scenes'
import { TaggingDescription } from '../tagging-text'
import { nothingSelected, pressed, type Selection } from './rows'

/**
 * The occurrences must not be empty and must all lie in one paragraph, since the row takes its
 * paragraph from the first. The selection is that of the whole list, because the look of a row
 * also depends on how many are selected.
 */
interface RowProps {
  taggingId: Id
  occurrences: readonly Occurrence[]
  color: string | undefined
  selection: Selection
  canSplit: boolean
  onPress: (how: { shift: boolean; toggle: boolean }) => void
}

/** A text with its marked runs. */
function marked(text: string, runs: readonly Occurrence[], color: string | undefined) {
  // Marks the end of what has been put out so far. The runs must be sorted by start and must not
  // overlap, or text would appear twice. For "A red pram rolls" with a run from 6 to 10, the
  // pieces are "A red ", the marked "pram" and " rolls".
  let end = 0
  const pieces = runs.flatMap((run) => {
    const before = text.slice(end, run.start)
    end = run.end
    return [
      before,
      <mark key={run.start} style={{ background: colorValue(color, 20), color: 'inherit' }}>
        {text.slice(run.start, run.end)}
      </mark>,
    ]
  })
  // The rest after the last run; without runs this is the whole text.
  return [...pieces, text.slice(end)]
}

/** A paragraph, with the words in it that stand for the thing. */
const OccurrenceRow = view<RowProps>('production/occurrence-row', (props, { subscribe, dispatch, translate }) => {
  const { taggingId, occurrences, color, selection, canSplit, onPress } = props
  const { paragraphId } = occurrences[0]!
  // While there is no such paragraph the row still renders, with empty text in place of its
  // fields.
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  const isSelected = selection.ids.has(paragraphId)
  // A paragraph can have occurrences in several fields. Each field is shown once, in the order of
  // its first occurrence, with its own runs marked, as start and end count within one field.
  const fields = [...new Set(occurrences.map(({ field }) => field))]
  // The row that was pressed last keeps its buttons in view; the others show theirs on hover, on
  // focus within the row, or on touch devices.
  const onRow =
    selection.anchor === paragraphId
      ? undefined
      : 'tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100'
  // The buttons stand beside the option and not inside it, so pressing them does not also run the
  // option's click handler and change the selection.
  return (
    <div
      className={cn(
        'tw:group tw:flex tw:items-start tw:gap-1 tw:rounded-md tw:py-1 tw:pr-1 tw:pl-3',
        isSelected && 'tw:bg-primary-wash',
      )}
    >
      <div
        role="option"
        tabIndex={0}
        aria-selected={isSelected}
        className={cn(
          'tw:written tw:min-w-0 tw:flex-1 tw:text-sm tw:leading-5',
          // The only one that is selected can be read with the pointer.
          isSelected && selection.ids.size === 1 ? 'tw:cursor-text tw:select-text' : 'tw:cursor-pointer tw:select-none',
        )}
        onClick={({ shiftKey: shift, metaKey, ctrlKey }) => onPress({ shift, toggle: metaKey || ctrlKey })}
        onKeyDown={({ key, shiftKey: shift }) => key === 'Enter' && onPress({ shift, toggle: false })}
      >
        {fields.map((field) => (
          <p key={field}>
            {marked(
              (paragraph && richTextOf(paragraph, field)?.text) ?? '',
              occurrences.filter((occurrence) => occurrence.field === field),
              color,
            )}
          </p>
        ))}
      </div>
      {subscribe('can-edit-topic?') && (
        <span className={cn('tw:flex', onRow)}>
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/arrows-split"
            tooltip={translate('breakdown.split-one', 'Split element')}
            disabled={!canSplit}
            event={event('split-tagging', { taggingId, paragraphIds: [paragraphId] })}
          />
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/x"
            tooltip={translate('breakdown.remove', 'Remove element')}
            onClick={() => dispatch(event('remove-tagging-occurrence', { taggingId, paragraphId }))}
          />
        </span>
      )}
    </div>
  )
})

/** What one reads of a thing before its places. */
const About = view<{ tagging: Tagging }>('production/tagging-about', ({ tagging }, context) => {
  const { subscribe, translate } = context
  // Has to stay equal to the key that the upload in TaggingDetail opens, or a dropped picture
  // would no longer unfold the pictures here.
  const key = ['tagging-images', tagging.id] as const
  const isOpen = subscribe('ui-flag-open?', key) === true
  return (
    <>
      <div className="tw:flex tw:items-start tw:gap-3 tw:pb-4">
        <UiKitButton
          variant="outline"
          size="sm"
          icon="phosphor/image"
          label={tagging.images?.length || undefined}
          tooltip={translate('breakdown.images', 'Images')}
          loading={subscribe('image-coming?', tagging.id)}
          pressed={isOpen}
          event={event('toggle-ui-flag', { key })}
        />
        <TaggingDescription
          taggingId={tagging.id}
          placeholder={translate('breakdown.description-here', 'Description…')}
          className="tw:min-w-0 tw:flex-1 tw:pt-1 tw:text-sm tw:leading-5"
        />
      </div>
      {isOpen && (
        <div className="tw:pb-4">
          <TaggingImages taggingId={tagging.id} />
        </div>
      )}
    </>
  )
})

/** In which scenes a thing is, with every paragraph that has words for it. */
const Scenes = view<{ tagging: Tagging }>('production/tagging-scenes', ({ tagging }, context) => {
  const { subscribe, translate } = context
  const { id: taggingId } = tagging
  // Holds paragraph ids, although the type is shared with the list of elements. It is not in the
  // app's state, so it is gone when this component unmounts.
  const [selection, select] = useState(nothingSelected)
  // Without a breakdown, or for an element that has no places in it, both lists are empty and the
  // "No scenes" text appears.
  const { occurrences = [], sceneIds = [] } = subscribe('breakdown')?.places.get(taggingId) ?? {}
  const color = subscribe('breakdown-tags').find(({ id }) => id === tagging.category)?.color
  // A Map keeps the order of insertion, so paragraphs stand in the order of their first
  // occurrence. Occurrences in p1, p2 and p1 again give p1 with two and p2 with one. Shift ranges
  // run along this same order, across the borders of scenes.
  const byParagraph = new Map<Id, Occurrence[]>()
  for (const occurrence of occurrences)
    byParagraph.set(occurrence.paragraphId, [...(byParagraph.get(occurrence.paragraphId) ?? []), occurrence])
  const paragraphIds = [...byParagraph.keys()]
  // The selection can still hold a paragraph whose occurrence has since been removed. Filtering
  // drops such ids, and it gives the split event its paragraphs in list order instead of the order
  // of the presses.
  const chosen = paragraphIds.filter((id) => selection.ids.has(id))
  // An element with a single paragraph has nothing to be parted from; this disables the button in
  // the header and the one on each row.
  const canSplit = paragraphIds.length > 1
  // The scene comes from the paragraph's analysis, not from the occurrence. A paragraph without a
  // scene, or with one that is not in sceneIds, gets no row below.
  const sceneOf = (id: Id) => subscribe('paragraph-analysis', id)?.sceneId
  const label = sceneLabels(context)
  // The flag stores the closed state, so an element whose flag was never set starts unfolded. That
  // is why the change handler writes the opposite of open.
  const closed = ['tagging-scenes-closed', taggingId] as const
  return (
    <UiCollapsible
      open={subscribe('ui-flag-open?', closed) !== true}
      onChange={(open) => context.dispatch(event('toggle-ui-flag', { key: closed, value: !open }))}
      className="tw:-ml-2"
      headerClassName="tw:min-h-8 tw:px-2"
      header={
        <>
          {translate('breakdown.scenes', 'Scenes')}
          <span className="tw:text-xs tw:text-faint-foreground">{sceneIds.length}</span>
        </>
      }
      beside={
        subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('breakdown.split', 'Split')}
            disabled={!canSplit || chosen.length === 0}
            event={event('split-tagging', { taggingId, paragraphIds: chosen })}
          />
        )
      }
    >
      {sceneIds.length === 0 && (
        <p className="tw:px-2 tw:text-muted-foreground">{translate('breakdown.no-scenes', 'No scenes')}</p>
      )}
      {sceneIds.map((sceneId) => (
        <section key={sceneId} className="tw:pb-2 tw:pl-2">
          <h4 className="tw:flex tw:items-baseline tw:gap-3 tw:py-1 tw:text-xs tw:text-muted-foreground">
            <b className="tw:min-w-5 tw:text-right tw:font-semibold tw:text-foreground">{label([sceneId])}</b>
            <span className="tw:written tw:uppercase">{subscribe('heading-text', sceneId)}</span>
          </h4>
          <div role="listbox" tabIndex={-1} aria-multiselectable className="tw:pl-5">
            {paragraphIds
              .filter((id) => sceneOf(id) === sceneId)
              .map((id) => (
                <OccurrenceRow
                  key={id}
                  taggingId={taggingId}
                  occurrences={byParagraph.get(id)!}
                  color={color}
                  selection={selection}
                  canSplit={canSplit}
                  onPress={(how) => select(pressed(selection, paragraphIds, id, how))}
                />
              ))}
          </div>
        </section>
      ))}
    </UiCollapsible>
  )
})

/** One thing with all its places in the script. Pictures can be dropped anywhere on it. */
export const TaggingDetail = view<{ tagging: Tagging }>('production/tagging-detail', ({ tagging }, context) => {
  const { subscribe, dispatch } = context
  // Unfolds the pictures before the upload starts, so they are in view while the new one is on its
  // way. Of several dropped files just the first gets here.
  const upload = (file: File) => {
    dispatch(event('open-ui-flag', { key: ['tagging-images', tagging.id] }))
    dispatch(event('upload-entity-image', { entityId: tagging.id, file }))
  }
  // Dropping is off for those who cannot edit and while a picture of this element is still coming,
  // which keeps it to one upload at a time from here.
  return (
    <FileDropArea
      accept={acceptedImageTypes}
      disabled={!subscribe('can-edit-topic?') || subscribe('image-coming?', tagging.id)}
      className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto"
      onFiles={([file]) => file && upload(file)}
    >
      <div className="tw:max-w-164 tw:px-6 tw:pt-2 tw:pb-6">
        <About tagging={tagging} />
        <Scenes tagging={tagging} />
      </div>
    </FileDropArea>
  )
})
