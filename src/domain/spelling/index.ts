export * from './languages'
export * from './misspellings'
export * from './suggestions'
