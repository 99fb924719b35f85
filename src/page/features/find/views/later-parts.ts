import { lazyPart } from '#page/kit'

/** What stands below the field; it alone takes the keyboard. */
export const Results = lazyPart(async () => (await import('./results')).Results)
export const SearchOptions = lazyPart(async () => (await import('./options')).SearchOptions)
