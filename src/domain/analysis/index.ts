export * from './analysis-index'
export * from './slugline-colors'
