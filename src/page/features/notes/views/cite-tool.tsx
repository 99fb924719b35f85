import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Among the tools of a text: says where its words come from. */
export const CiteTool = view('notes/cite-tool', (_props, { subscribe, translate }) => (
  <UiKitButton
    variant="quiet"
    size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
    icon="phosphor/quotes"
    tooltip={{ label: translate('sources.cite', 'Cite a source'), side: 'top' }}
    disabled={subscribe('focused-paragraph-id') === undefined || subscribe('block-selected?')}
    keepFocus
    event={event('ask-for-source')}
  />
))
