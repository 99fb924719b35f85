export type { Condition } from './conditions'
export * from './workflow'
