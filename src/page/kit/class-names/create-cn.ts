/*
 * Makes merging functions from a configuration. Compiling the tables and building the engine wait
 * for the first call that needs them, and later calls share that engine.
 */
import type { CnConfig } from './config'
import { createEngine, type Engine } from './engine'
import { compileToTables } from './tables'
import { type CnFunction, wrapClsx } from './wrap-clsx'

interface Factory {
  config: CnConfig
  cacheSize?: number
}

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
  // Wrapped in functions on purpose: reading a method from `engine()` here would compile at once.
  return wrapClsx((classes) => engine().mergeString(classes), {
    seenBefore: (classes) => engine().seenBefore(classes),
    mergeUncached: (classes) => engine().mergeUncached(classes),
  })
}

/**
 * Each call has an engine of its own and passes the classes on without `wrapClsx`.
 */
function createTwMerge(factory: Factory): Engine['merge'] {
  const engine = lazyEngine(factory)
  return (...classes) => engine().merge(...classes)
}

export { createTwMerge as extendTailwindMerge }
