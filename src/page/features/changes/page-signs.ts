export { isAsIssued } from '#domain/layout'
