export * from './change-ranges'
