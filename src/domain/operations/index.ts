export * from './path-ops'
export * from './types'
