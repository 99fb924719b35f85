import { event, type Subscribe, view } from '#page/core'
import { UiKitButton } from '#page/kit'

export const offersFootnotes = (subscribe: Subscribe): boolean =>
  subscribe('prose-edition?') && subscribe('can-edit-topic?') && subscribe('focus-state')?.place !== 'notes'

export const FootnoteTool = view('footnotes/footnote-tool', (_props, context) => {
  const { subscribe, translate } = context
  return (
    <UiKitButton
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon="phosphor/asterisk"
      tooltip={{ label: translate('format.footnote', 'Insert footnote'), side: 'top' }}
      disabled={subscribe('focus-state')?.place !== 'document' || subscribe('block-selected?')}
      keepFocus
      event={event('insert-footnote')}
    />
  )
})
