/*
 * Shows a popover beside a tagged word, with the tagging's name, its category and the ways to
 * remove it or find it elsewhere. It opens from the 'open-tagging' state, which holds the tagging,
 * the paragraph and the offset that was pressed. From these it picks the nearest occurrence and
 * anchors itself to the words there. Closing, renaming and changing the category go out as events
 * or through TaggingName.
 */
import type { Occurrence } from '#domain/breakdown'
import { event, view } from '#page/core'
import { textElement, textRange } from '#page/editor'
import { RichTextBox, UiAnchoredPopover, UiKitButton, UiSelect } from '#page/kit'
import { TaggingName } from './tagging-text'

/** Others may write before the words, and the text is drawn anew when the caret leaves it. */
const wordsAnchor = ({ paragraphId, field, start, end }: Occurrence) => {
  // Looked up at each call and not kept, because an element from an earlier drawing may no longer
  // be in the page.
  const text = () => textElement(paragraphId, field)
  return {
    contextElement: text(),
    // Measures the words at the time of asking, so the popover can follow text that has moved.
    getBoundingClientRect: () => {
      const element = text()
      // If the element or the range is not there, an empty rectangle is given, since the caller
      // needs a rectangle in any case.
      return (element && textRange(element, start, end)?.getBoundingClientRect()) ?? new DOMRect()
    },
  }
}

/** What a tagged word stands for, beside it. */
export const TaggingBubble = view('production/tagging-bubble', (_props, { subscribe, dispatch, translate }) => {
  // Without a paragraph the state is meant for the inspector, and the bubble stays away.
  const { taggingId, paragraphId, offset = 0 } = subscribe('open-tagging') ?? {}
  const tagging = taggingId === undefined ? undefined : subscribe('tagging-by-id', taggingId)
  if (!tagging || paragraphId === undefined) return null
  const canEdit = subscribe('can-edit-topic?')
  const places = subscribe('breakdown')?.places.get(tagging.id)
  const occurrences = places?.occurrences ?? []
  // Counts paragraphs and not occurrences: a word that stands twice in one paragraph and once in
  // another appears 2 times.
  const paragraphs = new Set(occurrences.map((occurrence) => occurrence.paragraphId))
  // The distance from the pressed offset to the words, 0 inside them and at both edges. For words
  // from 10 to 15, offset 7 gives 3, offset 12 gives 0 and offset 18 gives 3.
  const away = ({ start, end }: Occurrence) => (offset < start ? start - offset : Math.max(0, offset - end))
  // One paragraph can hold the same element more than once, so the nearest is taken. The sort is
  // stable: at equal distance the occurrence that came first in the list wins.
  const [pressed] = occurrences
    .filter((occurrence) => occurrence.paragraphId === paragraphId)
    .toSorted((a, b) => away(a) - away(b))
  // The words may have gone from this paragraph while the state still names it. Then there is
  // nothing to stand beside, and the bubble is not drawn.
  if (!pressed) return null
  return (
    <UiAnchoredPopover
      open
      keepFocus
      anchor={wordsAnchor(pressed)}
      // The list beside the page is where one looks for the word.
      collisionBoundary={textElement(paragraphId, pressed.field)?.closest('.page') ?? 'clipping-ancestors'}
      aria-label={tagging.content.text}
      closeEvent={event('close-tagging-bubble')}
      className="tw:w-94 tw:p-3"
    >
      <div className="tw:flex tw:items-center tw:gap-1">
        <RichTextBox>
          <TaggingName taggingId={tagging.id} next={event('close-tagging-bubble')} />
        </RichTextBox>
        <UiKitButton
          variant="quiet"
          icon="phosphor/trash"
          tooltip={translate('breakdown.remove', 'Remove element')}
          disabled={!canEdit}
          event={event('remove-tagging', { taggingId: tagging.id, paragraphId })}
        />
        <UiKitButton
          variant="quiet"
          icon="phosphor/table"
          tooltip={translate('breakdown.in-manager', 'Show in elements manager')}
          event={event('open-elements-manager', { categoryId: tagging.category, taggingId: tagging.id })}
        />
      </div>
      {paragraphs.size > 1 && (
        <p className="tw:pt-2 tw:text-xs tw:text-muted-foreground">
          {translate('breakdown.appears', 'Appears %1 times', [paragraphs.size])}
        </p>
      )}
      <div className="tw:flex tw:items-center tw:gap-1 tw:pt-2">
        <UiSelect
          className="tw:flex-1"
          placeholder={translate('breakdown.choose', 'Choose a category')}
          aria-label={translate('breakdown.choose', 'Choose a category')}
          disabled={!canEdit}
          value={tagging.category}
          options={subscribe('offered-breakdown-tags').map(({ id, label, color }) => ({ value: id, label, color }))}
          onChange={(categoryId) =>
            categoryId && dispatch(event('change-tagging-category', { taggingIds: [tagging.id], categoryId }))
          }
        />
        <UiKitButton
          variant="outline"
          label={translate('breakdown.done', 'Done')}
          shortcut={{ key: 'Escape' }}
          event={event('close-tagging-bubble')}
        />
      </div>
    </UiAnchoredPopover>
  )
})
