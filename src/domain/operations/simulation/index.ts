export { manners, simulate } from './simulate'
