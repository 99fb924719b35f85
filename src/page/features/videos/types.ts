import type { AppEvent, NoParams } from '#page/core'

export type FilmKey = 'first-scene' | 'beats'

interface RunningFilm {
  key: FilmKey
  /** It was seen to its end. */
  ended?: boolean
  /** Follows when it is closed. */
  next?: AppEvent | undefined
}

declare module '#page/core' {
  interface UiState {
    video?: RunningFilm
  }
  interface Modals {
    film: { key: FilmKey }
  }
  interface Events {
    'videos/start': { key: FilmKey; next?: AppEvent }
    'videos/ended': NoParams
    'videos/close': NoParams
  }
}
