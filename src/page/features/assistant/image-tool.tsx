import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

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
