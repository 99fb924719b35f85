import type { AppEvent, NoParams } from '#page/core'
import type { FilmKey } from './films'

export interface FilmShown {
  key: FilmKey
  title: string
  /** Where it goes on, in seconds. */
  from?: number
}

interface Film extends FilmShown {
  /** It started by itself, and closing it asks first. */
  recommended?: true
  /** Follows when it is closed. */
  next?: AppEvent
}

declare module '#page/core' {
  interface UiState {
    /** `ended`: it was seen to its end. */
    video?: Film & { ended?: boolean }
  }
  interface Modals {
    film: FilmShown
  }
  interface Events {
    'videos/start': Film
    'videos/reached': { time: number }
    'videos/go-on': NoParams
    'videos/ended': NoParams
    'videos/request-close': NoParams
    'videos/close': NoParams
  }
}
