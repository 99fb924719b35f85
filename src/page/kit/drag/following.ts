export { followKeys } from './keys'
export { followPointer } from './pointer'
