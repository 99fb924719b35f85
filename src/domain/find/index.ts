export * from './follow-edits'
export * from './matcher'
export * from './replace'
export * from './search'
