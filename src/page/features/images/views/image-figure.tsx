import { Suspense } from 'react'
import { emptyRichText, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { imageLines } from '#domain/layout'
import { event, view } from '#page/core'
import { lazyPart, Picture, scriptImageUrl, UiKitButton } from '#page/kit'

export interface ImageFigureProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean | undefined
  isStatic?: boolean | undefined
}

const UnreadyImage = lazyPart(async () => (await import('./unready-image')).UnreadyImage)

/** What stands in a note can move. */
const VideoButton = view<{ paragraphId: Id; noteId: Id | undefined }>('images/video-button', (props, context) => {
  const { paragraphId, noteId } = props
  const { subscribe, translate } = context
  if (!subscribe('ai-available?') || subscribe('paragraph-kind', noteId ?? '') !== 'document/note') return null
  const isDescribed = Boolean(subscribe('paragraph-text', paragraphId)?.text.trim())
  const isComing = subscribe('ai-busy?', `video ${paragraphId}`)
  return (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/video-camera"
      tooltip={
        isDescribed
          ? translate('image.video', 'Generate video')
          : translate('image.describe', 'Add a description to generate a video')
      }
      disabled={!isDescribed || isComing}
      loading={isComing}
      event={event('generate-video', { paragraphId, noteId })}
    />
  )
})

/** The picture of a paragraph, as high as the layout counts it; its description stands below. */
export const ImageFigure = view<ImageFigureProps>('images/image-figure', (props, context) => {
  const { paragraphId, orderPath, readOnly, isStatic } = props
  const { subscribe, translate, env } = context
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  const { imageKey, imageSize, content = emptyRichText } = paragraph ?? {}
  const scriptId = subscribe('current-script-id')
  if (!paragraph || !imageKey || !imageSize || !scriptId)
    return (
      <Suspense>
        <UnreadyImage {...props} />
      </Suspense>
    )
  const url = scriptImageUrl(env.clientConfig?.filesUrl, scriptId, imageKey)
  return (
    <figure
      contentEditable={false}
      className="no-sel tw:group/image tw:relative tw:w-fit"
      style={{ height: `calc(${imageLines(paragraph, subscribe('document-format'))} * var(--line))` }}
    >
      <Picture
        src={url}
        alt={content.text}
        draggable={false}
        className="tw:h-full tw:max-w-none"
        style={{ aspectRatio: `${imageSize[0]} / ${imageSize[1]}` }}
      />
      {!isStatic && (
        // A press here must not move the caret.
        <fieldset
          className="tw:absolute tw:top-1 tw:right-1 tw:flex tw:rounded-md tw:bg-popover tw:font-ui tw:opacity-0 tw:shadow-small tw:transition-opacity tw:group-hover/image:opacity-100 tw:focus-within:opacity-100 tw:touch:opacity-100"
          onMouseDown={(event) => {
            event.preventDefault()
            event.stopPropagation()
          }}
        >
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/arrows-out"
            tooltip={translate('image.view', 'View full image')}
            event={event('open-modal', { modalKey: 'image-preview', info: { src: url, alt: content.text } })}
          />
          {!readOnly && <VideoButton paragraphId={paragraphId} noteId={orderPath[2]} />}
          {!readOnly && (
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/trash"
              tooltip={translate('image.remove', 'Remove image')}
              event={event('delete-paragraph', { paragraphId, orderPath, backwards: true })}
            />
          )}
        </fieldset>
      )}
    </figure>
  )
})
