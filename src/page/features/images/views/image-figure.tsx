import { Suspense } from 'react'
import { emptyRichText, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { imageLines } from '#domain/layout'
import { event, view } from '#page/core'
import { lazyPart, Picture, scriptImageUrl, UiKitButton } from '#page/kit'

export interface ImageFigureProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean
  isStatic?: boolean
}

const UnreadyImage = lazyPart(async () => (await import('./unready-image')).UnreadyImage)

const FilmButton = lazyPart(async () => (await import('./film-button')).FilmButton)

/** The picture of a paragraph, as high as the layout counts it; its description stands below. */
export const ImageFigure = view<ImageFigureProps>('images/image-figure', (props, context) => {
  const { paragraphId, orderPath, readOnly, isStatic } = props
  const { subscribe, translate, env } = context
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  const { imageKey, imageSize, filmKey, content = emptyRichText } = paragraph ?? {}
  const scriptId = subscribe('current-script-id')
  if (!paragraph || !imageKey || !imageSize || !scriptId)
    return (
      <Suspense>
        <UnreadyImage {...props} />
      </Suspense>
    )
  const urlOf = (key: string) => scriptImageUrl(env.clientConfig?.filesUrl, scriptId, key)
  const url = urlOf(imageKey)
  const noteId = subscribe('paragraph-kind', orderPath[2] ?? '') === 'document/note' && orderPath[2]
  const look = { className: 'tw:h-full tw:max-w-none', style: { aspectRatio: `${imageSize[0]} / ${imageSize[1]}` } }
  return (
    <figure
      contentEditable={false}
      className="no-sel tw:group/image tw:relative tw:w-fit"
      style={{ height: `calc(${imageLines(paragraph, subscribe('document-format'))} * var(--line))` }}
    >
      {filmKey ? (
        <video src={urlOf(filmKey)} poster={url} aria-label={content.text} controls loop playsInline {...look} />
      ) : (
        <Picture src={url} alt={content.text} draggable={false} {...look} />
      )}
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
          {!readOnly && noteId && subscribe('ai-offers?', 'videos') && (
            <Suspense>
              <FilmButton paragraphId={paragraphId} noteId={noteId} />
            </Suspense>
          )}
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
