import type { Translate } from '#page/core'
import type { FilmKey } from './types'

/** Each lies as `films/….webm` beside the page. `record.mjs` makes them. */
const films: Record<FilmKey, { id: string; title: readonly [key: string, text: string] }> = {
  'first-scene': { id: '100000001', title: ['videos.first-scene', 'Understanding Document Basics'] },
  beats: { id: '100000002', title: ['videos.beats', 'How to Use Blocks'] },
}

export const filmOf = (key: FilmKey, translate: Translate) => ({
  id: films[key].id,
  title: translate(...films[key].title),
})
