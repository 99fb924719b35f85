export type ClassName = string | false | null | undefined | readonly ClassName[]

export interface CnFunction {
  (...classes: readonly ClassName[]): string
  /** Whether the result for a class list is there already. */
  seenBefore: (classes: string) => boolean
  /** Merges without looking into or filling the cache. */
  mergeUncached: (classes: string) => string
}

const joined = (classes: readonly ClassName[]): string => {
  let text = ''
  for (const item of classes) {
    const part = typeof item === 'object' && item !== null ? joined(item) : item
    if (part) text += text ? ` ${part}` : part
  }
  return text
}

/** A function over one class list as one over any number of them, some absent. */
export const wrapClsx = (
  merge: (classes: string) => string,
  extras: Pick<CnFunction, 'seenBefore' | 'mergeUncached'>,
): CnFunction => Object.assign((...classes: readonly ClassName[]) => merge(joined(classes)), extras)
