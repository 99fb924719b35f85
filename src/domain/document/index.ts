export * from './rich-text'
export * from './types'
