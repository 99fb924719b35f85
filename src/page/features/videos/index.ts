import { defineFeature } from '#page/core'
import './types'

export { type FilmKey, filmId, films } from './films'

/** Short films about the application, which the server brings along. */
export const videos = defineFeature({
  name: 'videos',
  wing: {
    doors: ['videos/start'],
    load: async () => [(await import('./wing')).player],
    french: async () => [(await import('./fr-wing')).fr],
  },
})
