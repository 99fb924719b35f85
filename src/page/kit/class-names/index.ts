import { createEngine } from './engine'
import tables from './kit-tables'
import { wrapClsx } from './wrap-clsx'

export type { ClassName } from './wrap-clsx'

const engine = createEngine(tables, new Map(), { cacheSize: 4000, prefix: tables.prefix })

/** One class list out of several; a later class takes the place of an earlier one that sets the same. */
export const cn = wrapClsx(engine.mergeString, engine)
