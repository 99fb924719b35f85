import { defineFeature } from '#page/core'
import { lazyPart } from '#page/kit'
import { events } from './events'
import { subscriptions } from './subscriptions'
import './types'

const HighlightCharactersDialog = lazyPart(async () => (await import('./dialog')).HighlightCharactersDialog)

/** The lines of chosen characters stand out, each in their colour, on the sheet as in a PDF. */
export const characterColors = defineFeature({
  name: 'character-colors',
  events,
  subscriptions,
  modals: { 'highlight-characters': () => <HighlightCharactersDialog /> },
})
