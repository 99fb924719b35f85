import { type AppDb, type AppEvent, defineEvents, defineFeature, dissoc, event, set } from '#page/core'
import { FilmDialog } from './dialog'
import { filmId } from './films'

const show = ({ ui: { video } }: AppDb): AppEvent[] =>
  video ? [event('open-modal', { modalKey: 'film', info: video, onClose: event('videos/request-close') })] : []

export const player = defineFeature({
  name: 'player',
  events: defineEvents({
    'videos/start': ({ db }, film) => ({
      analytics: [['videos--started', { key: film.key }]],
      // The program has a window of its own for it, which the server fills.
      ...(db.env.desktop && db.env.connected
        ? {
            nativeBridge: [['show-video', { id: filmId(film.key, db.appId), title: film.title }]],
            dispatch: film.next ? [film.next] : [],
          }
        : { dbUpdates: [set(['ui', 'video'], film)], dispatch: [event('videos/go-on')] }),
    }),
    'videos/go-on': ({ db }) => ({ dispatch: show(db) }),
    'videos/reached': ({ db }, { time }) => db.ui.video && { dbUpdates: [set(['ui', 'video', 'from'], time)] },
    'videos/ended': () => ({ dbUpdates: [set(['ui', 'video', 'ended'], true)], dispatch: [event('close-modal')] }),
    'videos/request-close': ({ db, translate }) => ({
      dispatch: [
        db.ui.video?.recommended && !db.ui.video.ended
          ? event('open-prompt', {
              message: translate('videos.recommended', 'We highly recommend watching this video'),
              info: translate(
                'videos.recommended-info',
                'Our distraction-free interface makes it easy to miss advanced features!',
              ),
              okLabel: translate('videos.continue', 'Continue watching'),
              okEvent: event('videos/go-on'),
              cancelLabel: translate('videos.close', 'Close video'),
              cancelEvent: event('videos/close'),
            })
          : event('videos/close'),
      ],
    }),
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
