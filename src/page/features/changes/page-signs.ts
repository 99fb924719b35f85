export { pageSign } from '#domain/layout'
