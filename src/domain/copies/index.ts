export * from './guard'
export * from './scope'
