/*
 * Lays out the review from shared state: the bar at once, a loader until the review exists, then
 * the rows with the panels around them.
 */
import { view } from '#page/core'
import { cn, UiLoader } from '#page/kit'
import { ConfirmPanel } from './confirm-panel'
import './merge.css'
import { PhoneSteps } from './phone-steps'
import { ReviewBar } from './review-bar'
import { ReviewPanel } from './review-panel'
import { ReviewRows } from './review-rows'

/** A copy on its way home: what it changed, and what becomes of each change. */
export const MergeScreen = view('merge/merge-screen', (_props, { subscribe }) => {
  // The panels read the review without a fallback, so they must not mount before it is there.
  const isThere = subscribe('merge-review') !== undefined
  const isNarrow = subscribe('narrow-screen?')
  // Wide screens list the changes permanently; narrow ones need the flag. A preview hides the list
  // in both cases.
  const isListed = !isNarrow || subscribe('ui-flag-open?', 'merge-list') === true
  return (
    <div id="container" className={cn('merge-screen', isNarrow && 'merge-narrow')}>
      <ReviewBar />
      <div className="merge-body">
        {isThere && isListed && !subscribe('merge-preview') && <ReviewPanel />}
        {isThere ? <ReviewRows /> : <UiLoader />}
      </div>
      {isThere && isNarrow && !subscribe('merge-preview') && <PhoneSteps />}
      {subscribe('ui-flag-open?', 'merge-confirm') && isThere && <ConfirmPanel />}
    </div>
  )
})
