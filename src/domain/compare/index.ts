export * from './change-ranges'
export * from './documents'
export * from './mark-document'
export * from './ordered-ids'
