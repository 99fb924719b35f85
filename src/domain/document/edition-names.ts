import type { Edition } from './types'

/** What the application is called in each edition. */
export const editionNames: Readonly<Record<Edition, string>> = { velmorapro: 'Velmora', quorvel: 'Quorvel' }
