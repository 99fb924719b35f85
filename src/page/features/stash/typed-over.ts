import { paragraphById, paragraphPlainText, parseSceneHeading } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { type Interceptor, localOps } from '#page/core'

/**
 * Whoever writes a heading over the line of an omitted scene begins a new one. What was omitted waits on in the stash,
 * with its number.
 */
export const beginScenes: Interceptor = ({ db }, effects) => {
  const ops = localOps(effects)
  const isOmittedLine = ([kind, params]: ParagraphOp) =>
    kind === 'change-content' && paragraphById(db, params.id)?.kind === 'scene' && paragraphById(db, params.id)?.omitted
  if (!ops.some(isOmittedLine)) return effects
  const after = applyOps(db, ops)
  const written = new Set(ops.filter(isOmittedLine).flatMap(([, params]) => ('id' in params && params.id) || []))
  const begun = [...written].flatMap((id): ParagraphOp[] => {
    const line = paragraphById(after, id)
    if (!line?.omitted || !parseSceneHeading(paragraphPlainText(line)).prefix) return []
    const { omitted, omittedItemId, sceneNumber } = line
    const old = omittedItemId === undefined ? { omitted } : { omitted, omittedItemId, sceneNumber }
    return [['set-fields', { id, old, new: Object.fromEntries(Object.keys(old).map((field) => [field, undefined])) }]]
  })
  return begun.length > 0 ? { ...effects, docOps: [...effects.docOps!, ...begun] } : effects
}
