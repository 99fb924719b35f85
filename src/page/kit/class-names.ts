export type ClassName = string | false | null | undefined

export const cn = (...classes: readonly ClassName[]): string => classes.filter(Boolean).join(' ')
