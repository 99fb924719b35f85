export * from './anchors'
export * from './reactions'
