/*
 * Draws the button that takes a change back, in revert mode and at the paragraph where a change
 * begins. Both presses send the same 'revert-change' event: its handler decides whether to ask or
 * to revert, and 'revert-asked' only switches the look and the label here.
 */
import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { cn, UiIcon } from '#page/kit'

/** Takes one change back; the second press does it. */
export const RevertButton = view<ParagraphPartProps>('changes/revert-button', ({ paragraphId }, context) => {
  const { subscribe, dispatch, translate } = context
  if (!subscribe('revert-mode?') || !subscribe('begins-change?', paragraphId)) return null
  const isAsked = subscribe('revert-asked') === paragraphId
  return (
    <button
      type="button"
      aria-label={translate('revert.revert', 'Revert')}
      className={cn(
        'revert-button',
        isAsked && 'revert-asked',
        subscribe('current-change?', paragraphId) && 'revert-here',
      )}
      onClick={() => dispatch(event('revert-change', { paragraphId }))}
    >
      <UiIcon icon="phosphor/arrow-u-up-left" />
      {isAsked && translate('revert.sure', 'Sure?')}
    </button>
  )
})
