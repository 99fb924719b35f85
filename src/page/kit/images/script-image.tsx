/*
 * Draws a picture of a script with its actions over the top right corner. The address is made from
 * the configured files URL, the script and the image key, and `Picture` puts a placeholder there
 * when loading fails. The star that marks the main picture and the bar of buttons share the
 * corner: the bar comes later in the markup, so it lies over the star once hovering or focus makes
 * it visible.
 */
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import type { Events } from '../action'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { Picture } from './picture'
import { scriptImageUrl } from './script-image-url'

export interface UiScriptImageProps {
  scriptId: Id
  imageKey: string
  /** The picture that stands for its element. */
  main?: boolean
  /**
   * Its button is drawn only when this is given. With `main` the button looks pressed, and still
   * sends the event.
   */
  mainEvent?: Events
  /**
   * Without this and `mainEvent` the bar isn't drawn at all.
   */
  removeEvent?: Events
  /**
   * Left out, it is empty, which tells screen readers that the picture is decoration.
   */
  alt?: string
  className?: string
  /**
   * For the picture or its placeholder, while `className` goes to the figure around it.
   */
  imageClassName?: string
}

/** A stored picture; what can be done with it appears over its corner. */
export const UiScriptImage = view<UiScriptImageProps>('kit/ui-script-image', (props, context) => {
  const { scriptId, imageKey, main = false, mainEvent, removeEvent, alt = '', className, imageClassName } = props
  const { translate, env } = context
  return (
    <figure className={cn('tw:group/image tw:relative tw:w-full', className)}>
      <Picture
        src={scriptImageUrl(env.clientConfig?.filesUrl, scriptId, imageKey)}
        alt={alt}
        loading="lazy"
        className={cn('tw:block tw:w-full tw:rounded-md', imageClassName)}
      />
      {main && (
        <span className="tw:absolute tw:top-1 tw:right-1 tw:grid tw:size-7 tw:place-items-center tw:text-mark">
          <UiIcon icon="phosphor/star" filled label={translate('image.main', 'Main image')} />
        </span>
      )}
      {(mainEvent || removeEvent) && (
        <div className="tw:absolute tw:top-1 tw:right-1 tw:flex tw:rounded-md tw:bg-popover tw:opacity-0 tw:shadow-small tw:transition-opacity tw:group-hover/image:opacity-100 tw:focus-within:opacity-100 tw:touch:opacity-100">
          {mainEvent && (
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/star"
              filledIcon={main}
              pressed={main}
              tooltip={translate('image.make-main', 'Use as main image')}
              event={mainEvent}
              stopPropagation
            />
          )}
          {removeEvent && (
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/trash"
              tooltip={translate('image.remove', 'Remove image')}
              event={removeEvent}
              stopPropagation
            />
          )}
        </div>
      )}
    </figure>
  )
})
