import { defineFeature } from '#page/core'
import { ChooseEditor } from './paragraph/choose-editor'
import { events } from './paragraph/events'
import './types'

/** One paragraph in other words: they wait beside it until somebody takes them. */
export const paragraphEdits = defineFeature({
  name: 'paragraph-edits',
  events,
  modals: { 'choose-editor': ChooseEditor },
})
