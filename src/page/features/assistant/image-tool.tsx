import { event, type Subscribe, setting, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { offersImages } from '../images'

/** Notes collect what things look like. */
export const offersAiImages = (subscribe: Subscribe): boolean =>
  !subscribe('prose-edition?') &&
  subscribe('ai-offers?', 'pictures') &&
  subscribe('user-setting', setting('imageGeneration')) !== false &&
  offersImages(subscribe)

export const AiImageTool = view('assistant/image-tool', (_props, { subscribe, translate }) => {
  const paragraphId = subscribe('focused-paragraph-id')
  const isComing = subscribe('ai-busy?', `image ${paragraphId}`)
  return (
    <UiKitButton
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon="phosphor/sparkle"
      tooltip={{ label: translate('assistant.image', 'AI Image'), side: 'top' }}
      disabled={paragraphId === undefined || isComing}
      loading={isComing}
      keepFocus
      event={
        paragraphId === undefined
          ? undefined
          : event('ask-assistant', {
              key: `image ${paragraphId}`,
              wish: ['generate-paragraph-image', { paragraphId }],
              longest: 130_000,
            })
      }
    />
  )
})
