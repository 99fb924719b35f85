export * from './languages'
export * from './misspellings'
