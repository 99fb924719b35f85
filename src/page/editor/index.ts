import { defineFeature } from '#page/core'
import { FieldRegistry } from './fields/registry'
import * as analysis from './state/analysis'
import * as completion from './state/completion'
import * as content from './state/content'
import * as document from './state/document'
import * as elementPicker from './state/element-picker'
import * as elements from './state/elements'
import * as focus from './state/focus'
import * as geometry from './state/geometry'
import * as viewport from './state/viewport'

export { type KeyEvent, readKeyEvent } from './keys/key-event'
export { DocumentPage, type DocumentPageProps } from './page/document-page'

/** Writing: the sheet with its pages, the fields on it, and what keys and pointer do there. */
export const editor = defineFeature({
  name: 'editor',
  events: {
    ...analysis.events,
    ...completion.events,
    ...content.events,
    ...elementPicker.events,
    ...elements.events,
    ...focus.events,
    ...geometry.events,
    ...viewport.events,
  },
  subscriptions: {
    ...analysis.subscriptions,
    ...completion.subscriptions,
    ...document.subscriptions,
    ...elementPicker.subscriptions,
    ...focus.subscriptions,
    ...geometry.subscriptions,
    ...viewport.subscriptions,
  },
  effects: { ...content.effects, ...focus.effects },
  start: (system) => {
    system.components.fields = new FieldRegistry(system)
  },
  onDocOps: (system, ops) => {
    analysis.noteOps(system, ops)
    system.components.fields.documentChanged(ops)
  },
  afterEvent: (system) => {
    system.components.fields.compare()
    analysis.follow(system)
  },
})
