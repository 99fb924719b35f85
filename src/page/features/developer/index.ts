import { defineFeature, event } from '#page/core'
import { everywhere } from '../commands'
import { DevTools, toolsFlag } from './dev-tools'
import { effects, events } from './events'
import * as randomTypist from './random-typist'
import * as sampleData from './sample-data'

/** Tools for those who build the application. The built page doesn't have them. */
export const developer = defineFeature({
  name: 'developer',
  events: { ...events, ...randomTypist.events, ...sampleData.events },
  effects,
  overlays: { 'developer-tools': DevTools },
  commands: {
    developer: everywhere([
      {
        shortcut: { mod: true, ctrl: true, alt: true, keyCode: 186 },
        events: [event('toggle-ui-flag', { key: toolsFlag })],
        hidden: true,
      },
      {
        shortcut: { mod: true, ctrl: true, alt: true, keyCode: 83 },
        events: [event('inspect-state', {})],
        hidden: true,
      },
      { shortcut: { mod: true, ctrl: true, alt: true, keyCode: 65 }, events: [event('download-state')], hidden: true },
    ]),
  },
})
