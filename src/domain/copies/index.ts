export * from './guard'
export * from './handout'
export * from './scope'
