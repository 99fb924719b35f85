/*
 * Shows the picture of the title page with a way to remove it, or a box to upload one. Choosing a
 * file sends `add-title-image`; the box then follows the request under the shared `requestKey`
 * until the picture appears in the draft settings.
 */
import { event, view } from '#page/core'
import { LoadingDots, UiImageUpload, UiScriptImage } from '#page/kit'
import { requestKey } from './title-image'

/** The picture above the title, or the place for one. */
export const TitleImage = view('settings/title-image', (_props, { subscribe, translate }) => {
  const { image } = subscribe('draft-settings').titlePage ?? {}
  const loading = subscribe('request-state', requestKey)?.loading
  // A stored picture comes before the state of the request. Removing it sets the field to
  // undefined, which brings the upload box back.
  if (image)
    return (
      <UiScriptImage
        {...image}
        className="tw:size-32"
        imageClassName="tw:size-full tw:object-contain"
        removeEvent={event('change-draft-settings', { changes: [[['titlePage', 'image'], undefined]] })}
      />
    )
  // The event starts out empty, and its handler does nothing until it carries a file.
  return (
    <UiImageUpload
      fileEvent={event('add-title-image', {})}
      busy={loading === true}
      className="tw:grid tw:size-32 tw:cursor-pointer tw:place-content-center tw:gap-1 tw:rounded-md tw:border tw:border-dashed tw:border-dark-ui-off tw:px-2 tw:text-center tw:text-xs tw:text-faint-foreground tw:transition-colors tw:hover:border-input"
    >
      {loading ? (
        <LoadingDots size={16} />
      ) : (
        <>
          <span>{translate('title-page.add-image', 'Click to add image...')}</span>
          <span>{translate('title-page.image-size', '256 x 256 recommended')}</span>
        </>
      )}
    </UiImageUpload>
  )
})
