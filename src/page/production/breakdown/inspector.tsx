/*
 * Shows one tagging with its colour, name, actions and description, and takes an image dropped on
 * it. The id leads to the tagging through a subscription, and the child views get the same id and
 * not the object. A dropped file goes through `upload`, which announces it and then sends it off.
 * The `image-coming?` state for this id closes the drop area and puts the image button into its
 * loading state.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { acceptedImageTypes, ColorSwatch, FileDropArea, UiKitButton } from '#page/kit'
import { TaggingActions } from './tagging-actions'
import { describeEvent, TaggingDescription, TaggingName } from './tagging-text'

/** One thing, at the foot of the side bar. */
export const TaggingInspector = view<{ taggingId: Id }>('production/tagging-inspector', ({ taggingId }, context) => {
  const { subscribe, dispatch, translate } = context
  const tagging = subscribe('tagging-by-id', taggingId)
  // With no tagging under this id nothing is drawn, and the lines below can read its fields
  // without a check.
  if (!tagging) return null
  const canEdit = subscribe('can-edit-topic?')
  // While this holds, a second drop is refused and the button hides its number, so one upload per
  // tagging runs from here at a time.
  const isComing = subscribe('image-coming?', taggingId)
  // A count of 0 gives the button no label at all: two images show "2", none shows the bare icon.
  const images = tagging.images?.length ?? 0
  // Gets one file per drop, because `onFiles` passes on the first and ignores the rest: three
  // files dropped together make one upload. An empty list makes none. The toast is sent before the
  // upload, so the message doesn't wait for it.
  const upload = (file: File) => {
    const text = translate('breakdown.uploading', 'Uploading image…')
    dispatch(event('add-toast', { kind: 'info', text, duration: 2000 }))
    dispatch(event('upload-entity-image', { entityId: taggingId, file }))
  }
  // A category that is not among the tags leaves the swatch without a colour, and the rest still
  // shows. The close button sends `inspect-tagging` with no id in it, which stands for inspecting
  // nothing.
  return (
    <section
      aria-label={translate('breakdown.inspector', 'Breakdown element')}
      className="tw:flex tw:max-h-[40%] tw:min-h-[30%] tw:shrink-0 tw:flex-col tw:border-t tw:border-border"
    >
      <FileDropArea
        accept={acceptedImageTypes}
        disabled={!canEdit || isComing}
        className="tw:flex tw:min-h-0 tw:flex-1 tw:flex-col tw:pt-2 tw:pr-3 tw:pl-12"
        onFiles={([file]) => file && upload(file)}
      >
        {(isOver) => (
          <>
            <header className="tw:flex tw:min-h-8 tw:items-center">
              <ColorSwatch
                color={subscribe('breakdown-tags').find(({ id }) => id === tagging.category)?.color}
                className="tw:mr-3 tw:-ml-5"
              />
              <TaggingName
                taggingId={taggingId}
                next={describeEvent(taggingId)}
                className="tw:text-base tw:font-bold"
              />
              <UiKitButton
                variant="quiet"
                size="sm"
                icon="phosphor/image"
                tooltip={translate('breakdown.open-images', 'Open images')}
                label={images > 0 && !isComing ? images : undefined}
                pressed={isOver || undefined}
                loading={isComing}
                event={event('open-modal', { modalKey: 'card-images', info: { paragraphId: taggingId } })}
              />
              <TaggingActions id="breakdown-tagging-actions" taggingId={taggingId} />
              <UiKitButton
                variant="quiet"
                size="sm"
                icon="phosphor/x"
                tooltip={translate('breakdown.close-inspector', 'Close element')}
                event={event('inspect-tagging', {})}
              />
            </header>
            <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pb-3">
              <h3 className="tw:text-xs tw:leading-7 tw:font-medium tw:text-faint-foreground">
                {translate('breakdown.description', 'Description')}
              </h3>
              <TaggingDescription
                taggingId={taggingId}
                placeholder={translate('breakdown.add-description', 'Add a description…')}
                className="tw:text-sm tw:leading-5"
              />
            </div>
          </>
        )}
      </FileDropArea>
    </section>
  )
})
