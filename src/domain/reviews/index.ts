export * from './reviewed-document'
