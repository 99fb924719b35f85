export * from './anchors'
export * from './reactions'
export * from './threads'
