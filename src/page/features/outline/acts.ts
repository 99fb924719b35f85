import { keepActsOps } from '#domain/outline'
import { type Interceptor, localOps } from '#page/core'

/** Wherever scenes are moved, their acts follow. What is taken back brings its own along. */
export const keepActs: Interceptor = ({ db }, effects) => {
  const { docOps = [] } = effects
  if (localOps(effects).every(([, { noUndo }]) => noUndo)) return effects
  const ops = keepActsOps(db, docOps)
  return ops.length > 0 ? { ...effects, docOps: [...docOps, ...ops] } : effects
}
