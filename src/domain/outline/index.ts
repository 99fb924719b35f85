import './beat'

export * from './beat-ops'
export * from './beat-place'
export * from './board'
export * from './episode'
export * from './rename-cues'
export * from './story-elements'
