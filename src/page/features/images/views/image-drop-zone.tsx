import { event, type UiValues, view } from '#page/core'
import { textElementId } from '#page/editor'
import { UiAnchoredPopover, UiIcon, UiImageUpload } from '#page/kit'
import { useReturnToText } from '../../workspace'

/** Under a paragraph: takes the picture that is to stand there. */
export const ImageDropZone = view('images/image-drop-zone', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  useReturnToText()
  const place = subscribe('ui-value', 'image-drop') as UiValues['image-drop'] | undefined
  const { paragraphId, orderPath } = place ?? {}
  return (
    <UiAnchoredPopover
      open={place !== undefined}
      anchor={() => (paragraphId ? document.getElementById(textElementId(paragraphId)) : null)}
      aria-label={translate('image.add', 'Add Image')}
      onClose={() => dispatch(event('close-image-drop'))}
      className="tw:w-96 tw:p-2"
    >
      <UiImageUpload
        className="tw:flex tw:h-32 tw:cursor-pointer tw:flex-col tw:items-center tw:justify-center tw:gap-2 tw:rounded-md tw:border tw:border-dashed tw:border-dark-ui-off tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground"
        onFile={(file) => dispatch(event('image-add', { file, orderPath, afterId: paragraphId }))}
      >
        <span className="tw:flex tw:items-center tw:gap-2">
          <UiIcon icon="phosphor/image" />
          {translate('image.drop', 'Drop an image here')}
        </span>
        <span className="tw:text-xs tw:text-faint-foreground">{translate('image.or', 'or')}</span>
        <span className="tw:font-medium tw:text-primary-text">{translate('image.upload', 'Upload image...')}</span>
      </UiImageUpload>
    </UiAnchoredPopover>
  )
})
