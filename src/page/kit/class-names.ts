/**
 * Joins nested class lists into one string, skipping what is falsy.
 */
export type ClassName = string | false | null | undefined | readonly ClassName[]

export const cn = (...classes: readonly ClassName[]): string => classes.flat(3).filter(Boolean).join(' ')
