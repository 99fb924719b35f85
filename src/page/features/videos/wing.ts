import { defineEvents, defineFeature, dissoc, event, set } from '#page/core'
import { FilmDialog } from './dialog'
import { filmOf } from './films'

export const films = defineFeature({
  name: 'films',
  events: defineEvents({
    'videos/start': ({ db, translate }, { key, next }) => {
      const { id, title } = filmOf(key, translate)
      return {
        analytics: [['videos--started', { key }]],
        // The program has a window of its own for it, which the server fills.
        ...(db.env.desktop && db.env.connected
          ? { nativeBridge: [['show-video', { id, title }]], dispatch: next ? [next] : [] }
          : {
              dbUpdates: [set(['ui', 'video'], { key, next })],
              dispatch: [event('open-modal', { modalKey: 'film', info: { key }, onClose: event('videos/close') })],
            }),
      }
    },
    'videos/ended': () => ({ dbUpdates: [set(['ui', 'video', 'ended'], true)], dispatch: [event('close-modal')] }),
    'videos/close': ({ db }) => {
      const { key, ended = false, next } = db.ui.video ?? {}
      return {
        dbUpdates: [dissoc(['ui'], 'video')],
        analytics: [['videos--closed', { key, ended, closed: !ended }]],
        dispatch: next ? [next] : [],
      }
    },
  }),
  modals: { film: FilmDialog },
})
