import { keepNameOp, type Tagging } from '#domain/breakdown'
import { completeOps, withoutUndo } from '#domain/operations'
import { type Interceptor, localOps } from '#page/core'

/** Whoever begins to call an element something else leaves the old name to the script, which goes on saying it. */
export const keepNames: Interceptor = ({ db }, effects) => {
  const { document, ui } = db
  const renamed = localOps(effects).flatMap(([kind, params]) => {
    if (kind !== 'change-content' || params.noUndo || (params.field ?? 'content') !== 'content') return []
    const element = document?.paragraphs[params.id]
    const isBegun = ui.focusState?.paragraphId === params.id && ui.focusState.isWriting === true
    return element?.kind === 'production/tagging' && element.content?.text.trim() && !isBegun
      ? [element as unknown as Tagging]
      : []
  })
  if (renamed.length === 0) return effects
  // It takes nothing away from what the writer takes back.
  const names = withoutUndo(completeOps(db, renamed.map(keepNameOp)))
  return { ...effects, docOps: [...effects.docOps!, ...names] }
}
