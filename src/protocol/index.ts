export * from './transit'
