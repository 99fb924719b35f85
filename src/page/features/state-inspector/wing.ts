/*
 * Answers the inspector's two events and supplies its state subscription and overlay. Opening only
 * toggles a flag that the overlay reads, while the download turns the state into indented JSON,
 * writing each Set as an array because JSON would otherwise show it as {}.
 */
import { anyPlace, defineEvents, defineFeature, defineSubscriptions, event, reportable } from '#page/core'
import { inspectorFlag, StateInspector } from './inspector'

export const inspector = defineFeature({
  name: 'inspector',
  events: defineEvents({
    'inspect-state': (_context, { log }) => ({
      dispatch: [event('toggle-ui-flag', { key: log ? [inspectorFlag, 'log'] : inspectorFlag })],
    }),
    'download-state': ({ db }) => ({
      saveFile: {
        name: `velmora-state-${db.topic.join('-')}.json`,
        type: 'application/json',
        content: JSON.stringify(reportable(db), (_key, value) => (value instanceof Set ? [...value] : value), 2),
      },
    }),
  }),
  subscriptions: defineSubscriptions({ 'whole-state': () => anyPlace([]) }),
  overlays: { 'state-inspector': StateInspector },
})
