import { event, type Subscribe, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Screenplays have pictures too, but nobody needs a button for them there. */
export const offersImages = (subscribe: Subscribe): boolean =>
  subscribe('can-edit-topic?') && (subscribe('prose-edition?') || subscribe('focus-state')?.place === 'notes')

export const ImageTool = view('images/image-tool', (_props, context) => {
  const { subscribe, translate } = context
  return (
    <UiKitButton
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon="phosphor/image"
      tooltip={{ label: translate('image.add', 'Add Image'), side: 'top' }}
      disabled={subscribe('focused-paragraph-id') === undefined}
      keepFocus
      event={event('open-image-drop', {})}
    />
  )
})
