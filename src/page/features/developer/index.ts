import { defineFeature } from '#page/core'
import { DevTools, toolsFlag } from './dev-tools'
import { events } from './events'
import * as randomTypist from './random-typist'

/** Tools for those who build the application. The built page doesn't have them. */
export const developer = defineFeature({
  name: 'developer',
  events: { ...events, ...randomTypist.events },
  overlays: { 'developer-tools': DevTools },
  commands: {
    developer: [
      {
        shortcut: { mod: true, ctrl: true, alt: true, keyCode: 186 },
        events: [['toggle-ui-flag', { key: toolsFlag }]],
        hidden: true,
      },
    ],
  },
})
