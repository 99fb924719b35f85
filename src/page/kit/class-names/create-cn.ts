import type { CnConfig } from './config'
import { createEngine, type Engine } from './engine'
import { compileToTables } from './tables'

export type ClassName = string | false | null | undefined | readonly ClassName[]

interface Factory {
  config: CnConfig
  cacheSize?: number
}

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

/** Compiles when it is first needed. */
const lazyEngine = ({ config, cacheSize }: Factory): (() => Engine) => {
  let engine: Engine | undefined
  return () => {
    if (!engine) {
      const { tables, validatorImpls, prefix } = compileToTables(config)
      engine = createEngine(tables, validatorImpls, { cacheSize, prefix })
    }
    return engine
  }
}

export function createCn(factory: Factory): CnFunction {
  const engine = lazyEngine(factory)
  return wrapClsx((classes) => engine().mergeString(classes), {
    seenBefore: (classes) => engine().seenBefore(classes),
    mergeUncached: (classes) => engine().mergeUncached(classes),
  })
}

export function createTwMerge(factory: Factory): Engine['merge'] {
  const engine = lazyEngine(factory)
  return (...classes) => engine().merge(...classes)
}

export { createTwMerge as extendTailwindMerge }
