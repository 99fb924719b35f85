/*
 * Translates a fault found in a batch of edit operations into a refusal with a toast, and lets the
 * batch pass by returning undefined.
 */
import { scopeFault } from '#domain/copies'
import { type EditRule, event } from '#page/core'

/** A copy that holds only a part of the script must fit into the whole again. */
export const keepScope: EditRule = ({ db, translate }, ops) => {
  const scope = db.ui.draft?.branchScope
  // The chain stops at the first missing value, so a draft without a scope is never checked.
  const fault = scope && db.document && scopeFault(db.document, ops, scope)
  if (!fault) return undefined
  // This refusal is only shown, for 5000 ms; the other two show for 2000 ms and are reported as
  // well.
  if (fault === 'beat-order') {
    const text = translate('branch.beats', "You can't add, remove, or rearrange beats or acts in this branch.")
    return { dispatch: [event('add-toast', { kind: 'warn', text, duration: 5000 })] }
  }
  if (fault === 'outside-beat') {
    const text = translate('branch.focused', 'Action forbidden in beat-focused branch')
    return {
      dispatch: [event('add-toast', { kind: 'error', text, duration: 2000 })],
      reportError: { kind: ':beat-focused-branch-forbidden', data: { scope, ops }, level: 'warning' },
    }
  }
  // Every fault not handled above ends here, so a new kind would get this text unless it has its
  // own branch.
  const text = translate('branch.no-beats', "Can't change beats in this branch")
  return {
    dispatch: [event('add-toast', { kind: 'error', text, duration: 2000 })],
    reportError: { kind: ':beats-affected-in-excerpt-without-outline', data: { ops }, level: 'warning' },
  }
}
