/*
 * Shows the picture that a modal's info names, with a corner button that sends "close-modal".
 */
import { event, type Modals, view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { Picture } from './picture'

/**
 * Adds the modal and its payload to the page's types; the view's info prop is typed from this
 * entry. The alt text is optional and falls back to an empty one.
 */
declare module '#page/core' {
  interface Modals {
    'image-preview': { src: string; alt?: string }
  }
}

/** One picture over the page, as large as fits. */
export const UiImagePreview = view<{ info: Modals['image-preview'] }>(
  'kit/ui-image-preview',
  ({ info }, { translate }) => (
    <div className="tw:relative tw:flex tw:max-h-full tw:max-w-full">
      <Picture
        src={info.src}
        alt={info.alt ?? ''}
        className="tw:max-h-full tw:max-w-full tw:rounded-md tw:object-contain"
      />
      <UiKitButton
        icon="phosphor/x"
        variant="outline"
        size="sm"
        className="tw:absolute tw:top-2 tw:right-2"
        tooltip={translate('dialog.close', 'Close')}
        event={event('close-modal')}
      />
    </div>
  ),
)
