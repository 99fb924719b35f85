/*
 * Draws the pictures of one tagging in a row that scrolls sideways, and the same row inside a wide
 * dialog. The row is given just an id and reads the pictures, the right to edit and the upload
 * state through subscriptions. Changes go out as events that carry this id, so nothing has to be
 * kept here between two renderings.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, modalTitleId, UiDialogContent, UiImageUpload, UiScriptImage } from '#page/kit'

/** The pictures of a thing beside each other; more can be dropped there. */
export const TaggingImages = view<{ taggingId: Id }>('production/tagging-images', ({ taggingId }, context) => {
  const { subscribe, translate } = context
  const scriptId = subscribe('current-script-id')
  // A missing paragraph, or one without `images`, reads as an empty list, so the code below can
  // map and count without a check.
  const { images = [], imageKey } = subscribe('paragraph-by-id', taggingId) ?? {}
  // Without this right the pictures get no events for choosing a main one or for removal, and the
  // upload field is disabled. It then appears just while there are no pictures, to show the hint.
  const canEdit = subscribe('can-edit-topic?')
  const hint = canEdit
    ? translate('breakdown.drop-images', 'Drop images here to upload')
    : translate('breakdown.no-images', 'No images yet')
  // The main mark needs at least two pictures: a single one is not marked even if its key equals
  // `imageKey`.
  return (
    <div className="tw:flex tw:min-h-64 tw:gap-2 tw:overflow-x-auto">
      {scriptId &&
        images.map((key) => (
          <UiScriptImage
            key={key}
            scriptId={scriptId}
            imageKey={key}
            className="tw:w-auto tw:shrink-0"
            imageClassName="tw:h-64 tw:w-auto"
            main={images.length > 1 && key === imageKey}
            {...(canEdit && {
              mainEvent: event('set-main-image', { entityId: taggingId, imageId: key }),
              removeEvent: event('remove-image', { entityId: taggingId, imageId: key }),
            })}
          />
        ))}
      {(canEdit || images.length === 0) && (
        <UiImageUpload
          aria-label={hint}
          disabled={!canEdit}
          busy={subscribe('image-coming?', taggingId)}
          className={cn(
            'tw:grid tw:h-64 tw:shrink-0 tw:place-items-center tw:rounded-md tw:border tw:border-dashed tw:border-input tw:px-6 tw:text-muted-foreground',
            images.length === 0 && 'tw:flex-1',
          )}
          draggingClassName="tw:border-primary tw:bg-primary-wash"
          fileEvent={event('upload-entity-image', { entityId: taggingId })}
        >
          {hint}
        </UiImageUpload>
      )}
    </div>
  )
})

/**
 * The id comes as `paragraphId` in the modal's `info`, the shape that the inspector's image button
 * sends.
 */
export const CardImages = view<{ info: { paragraphId: Id } }>('production/card-images', ({ info }, context) => {
  const { subscribe, translate } = context
  return (
    <UiDialogContent
      width="wide"
      titleId={modalTitleId}
      title={<span className="tw:written">{subscribe('tagging-by-id', info.paragraphId)?.content.text}</span>}
      buttons={[{ label: translate('breakdown.done', 'Done'), event: event('close-modal') }]}
    >
      <TaggingImages taggingId={info.paragraphId} />
    </UiDialogContent>
  )
})
