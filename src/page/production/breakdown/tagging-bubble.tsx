import { event, view } from '#page/core'
import { KeptField, UiAnchoredPopover, UiKitButton, UiSelect, UiShortcutKeys } from '#page/kit'

/** What a tagged word stands for, beside it. */
export const TaggingBubble = view('production/tagging-bubble', (_props, { subscribe, dispatch, translate }) => {
  const { taggingId, paragraphId } = subscribe('open-tagging') ?? {}
  const tagging = taggingId === undefined ? undefined : subscribe('tagging-by-id', taggingId)
  if (!tagging || paragraphId === undefined) return null
  const canEdit = subscribe('can-edit-topic?')
  const places = subscribe('breakdown')?.places.get(tagging.id)
  const paragraphs = new Set(places?.occurrences.map((occurrence) => occurrence.paragraphId))
  const anchor = () =>
    document.querySelector(`[data-paragraph-id="${CSS.escape(paragraphId)}"] [data-id="${CSS.escape(tagging.id)}"]`)
  return (
    <UiAnchoredPopover
      open
      keepFocus
      anchor={anchor}
      aria-label={tagging.content.text}
      closeEvent={event('close-tagging-bubble')}
      className="tw:w-94 tw:p-3"
    >
      <div className="tw:flex tw:items-center tw:gap-1">
        <KeptField
          whenLeft
          className="tw:written tw:flex-1"
          value={tagging.content.text}
          placeholder={translate('breakdown.edit-title', 'Edit tagging title…')}
          aria-label={translate('breakdown.edit-title', 'Edit tagging title…')}
          disabled={!canEdit}
          onSave={(name = '') => dispatch(event('rename-tagging', { taggingId: tagging.id, name: String(name) }))}
        />
        <UiKitButton
          variant="quiet"
          icon="phosphor/trash"
          tooltip={translate('breakdown.remove', 'Remove tagging')}
          disabled={!canEdit}
          event={event('remove-tagging', { taggingId: tagging.id, paragraphId })}
        />
        <UiKitButton
          variant="quiet"
          icon="phosphor/table"
          tooltip={translate('breakdown.in-manager', 'Show in taggings manager')}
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
          placeholder={translate('breakdown.choose', 'Choose a tag')}
          aria-label={translate('breakdown.choose', 'Choose a tag')}
          disabled={!canEdit}
          value={tagging.category}
          options={subscribe('offered-breakdown-tags').map(({ id, label, color }) => ({ value: id, label, color }))}
          onChange={(categoryId) =>
            categoryId && dispatch(event('change-tagging-category', { taggingIds: [tagging.id], categoryId }))
          }
        />
        <UiKitButton
          variant="outline"
          label={
            <>
              {translate('breakdown.done', 'Done')}
              <UiShortcutKeys shortcut={{ key: 'Escape' }} />
            </>
          }
          event={event('close-tagging-bubble')}
        />
      </div>
    </UiAnchoredPopover>
  )
})
