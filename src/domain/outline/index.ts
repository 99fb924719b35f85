import './beat'

export * from './beat-ops'
export * from './beat-place'
export * from './board'
export * from './episode'
export * from './story-elements'
