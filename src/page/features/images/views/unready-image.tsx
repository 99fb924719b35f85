import { useEffect, useState } from 'react'
import { imageLines } from '#domain/layout'
import { event, view } from '#page/core'
import { LoadingDots, UiIcon, UiImageUpload, UiKitButton } from '#page/kit'
import type { ImageFigureProps } from './image-figure'

/** In place of a picture that never arrived. */
const MissingImage = view<ImageFigureProps>('images/missing-image', (props, context) => {
  const { paragraphId, orderPath, readOnly, isStatic } = props
  const { subscribe, dispatch, translate } = context
  const { imageSource } = subscribe('paragraph-by-id', paragraphId) ?? {}
  const again = subscribe('coming-picture', paragraphId)?.again
  if (subscribe('ui-value', 'image-retried') === paragraphId) return <LoadingDots size={16} />
  return (
    <div className="tw:flex tw:h-full tw:items-center tw:gap-2 tw:font-ui tw:text-sm tw:text-muted-foreground">
      <UiIcon icon="phosphor/warning" className="tw:text-warn" />
      {translate('image.missing', 'Upload failed')}
      {(again ?? imageSource) && !readOnly && !isStatic && (
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('image.retry', 'Click here to try again')}
          event={again ?? event('retry-image-upload', { paragraphId, orderPath })}
        />
      )}
      {!readOnly && !isStatic && (
        <UiImageUpload
          className="tw:cursor-pointer tw:font-medium tw:text-primary-text"
          onFile={(file) => dispatch(event('image-add', { file, orderPath, replace: paragraphId }))}
        >
          {translate('image.choose', 'Click here to choose an image')}
        </UiImageUpload>
      )}
    </div>
  )
})

/** For how long the picture of somebody else may be on its way. */
const longestUpload = 60_000

/** On its way to the server: whoever has put it here sees it already. */
const ComingImage = view<ImageFigureProps>('images/coming-image', (props, { subscribe }) => {
  const { paragraphId } = props
  const file = subscribe('coming-picture', paragraphId)?.file
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  const [url, setUrl] = useState<string>()
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    if (!file) {
      const timer = setTimeout(() => setLate(true), longestUpload)
      return () => clearTimeout(timer)
    }
    const own = URL.createObjectURL(file)
    setUrl(own)
    return () => URL.revokeObjectURL(own)
  }, [file])
  if (!paragraph?.imageSize || isLate) return <MissingImage {...props} />
  return (
    <figure
      contentEditable={false}
      className="no-sel tw:relative tw:w-fit tw:bg-light-ui-off"
      style={{
        height: `calc(${imageLines(paragraph, subscribe('document-format'))} * var(--line))`,
        aspectRatio: paragraph.imageSize.join(' / '),
      }}
    >
      {url && <img src={url} alt="" draggable={false} className="tw:h-full tw:max-w-none tw:opacity-50" />}
      <span className="tw:absolute tw:top-1 tw:left-1">
        <LoadingDots size={16} />
      </span>
    </figure>
  )
})

/** In place of a picture that the server doesn't have, or not yet. */
export const UnreadyImage = view<ImageFigureProps>('images/unready-image', (props, { subscribe }) => {
  const { imageKey, imageSize } = subscribe('paragraph-by-id', props.paragraphId) ?? {}
  const isComing = !imageKey && imageSize && !subscribe('coming-picture', props.paragraphId)?.again
  return isComing ? <ComingImage {...props} /> : <MissingImage {...props} />
})
