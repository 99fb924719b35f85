export * from './beat-ops'
export * from './beat-place'
export * from './board'
